#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsView;

/**
 * Plays received records on a board: each goes to the scene's history, and page records turn the view's page.
 * Lives on the GUI thread as a child of the view, and needs nothing but the view.
 */
class ZELPAINTER_EXPORT BoardPlayer : public QObject
{
    Q_OBJECT

public:
    /** The parent is the board's view. */
    explicit BoardPlayer(QObject *parent);

public slots:
    void onClear();
    void onCopyFinished();
    void onPlay(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    void onLoadingContent(QByteArray ba);

private:
    void playPageTurn(quint64 sourceUid, const QByteArray &record, bool isRealTimeData);
    void turnPage(double page, quint64 sourceUid, bool isRealTimeData);

    ZelGraphicsView *const m_view;
};
