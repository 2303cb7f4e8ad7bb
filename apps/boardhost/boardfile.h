#pragma once

#include <QObject>
#include <QString>

class QWidget;
class Slides;
namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * The file of a window's board: writes it, and knows whether all that is on the board is in it. The window's title has
 * a star while it is not.
 */
class BoardFile : public QObject
{
    Q_OBJECT

public:
    /** The board is kept for the next start under the number, and its file with it. 0: it is not kept. */
    BoardFile(ZelPainterBase::ZelPainter *board, Slides *slides, int keptAs, QWidget *window);

    /** They ask for a place where there is none yet. False when nothing was written. */
    bool save();
    bool saveAs();
    /** What has gone is in no file, and what is drawn next has nothing to do with it. */
    void forget();
    /** The board has read a document. */
    void takeOpened();
    /** For whatever is made of the board, beside its file. */
    QString proposedPath(const QString &ending) const;
    /** The document's name, with its ending, as others know it, too. */
    QString name() const;

    /** Asks what to do with work that is in no file. False when the window has to stay. */
    bool mayClose();
    void setUnsaved(bool unsaved);

signals:
    void nameChanged();

private:
    bool write(const QString &path);
    void setName(const QString &name);
    void setPath(const QString &path);
    QString path() const;
    QString settingFor(const char *what) const;

    ZelPainterBase::ZelPainter *const m_board;
    /** Null for a board without slides. Each slide has a file of its own. */
    Slides *const m_slides;
    QWidget *const m_window;
    const int m_keptAs;
    /** Until the board of the last start is here, or has a file. */
    bool m_isRestoring;
};
