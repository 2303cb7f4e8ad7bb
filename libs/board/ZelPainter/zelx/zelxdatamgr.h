#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsView;
class ZelXShape;

/** Loads, saves, autosaves and pastes the documents of a board. The scene owns it. */
class ZELPAINTER_EXPORT ZelXDataMgr : public QObject
{
    Q_OBJECT

public:
    ZelXDataMgr(QObject *parent, ZelGraphicsView *view);

    bool isLoading() const { return false; }
    bool canClose() const { return true; }
    void stopTaskPool();
    /** The asynchronous writer must not meet a shape that is about to be deleted. */
    void removeShape(ZelXShape *shape);
    void clearShapes();
    void autosaveWbf(bool async);
    void loadAutosavedWbf();
    void deleteAutoSavedWbf();

signals:
    void beginLoadWbf();
    void endLoadWbf();
    void signalClearBoard();

public slots:
    void slotCopy();
    void slotPaste();
    void slotSelectAll();
    void slotClear();
    void slotDelete();
    void clearWidget();
};
