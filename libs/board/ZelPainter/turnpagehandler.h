#pragma once

#include "zelpainterglobal.h"

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>
#include <QRectF>

class QTimer;
class ZelGraphicsScene;
class ZelGraphicsView;

/**
 * The board as a column of equal pages of which the view shows one. Knows page size, count and position, turns pages
 * in short steps or at once, and lets the other boards of a class follow. Made and owned by the view.
 */
class ZELPAINTER_EXPORT TurnPageHandler : public QObject
{
    Q_OBJECT

public:
    TurnPageHandler(ZelGraphicsView *view, ZelGraphicsScene *scene);
    ~TurnPageHandler() override;

    /** Only while the board is empty. */
    void changeTotalPageNum(int width, int height, int count);
    /** Always; mind the order of the arguments. */
    void reviseTotalPageCount(int count, int width, int height);
    void changePreviewTotalPageNum(int count);

    int getPageCount() const { return m_pageCount; }
    int getPageWidth() const { return m_pageWidth; }
    int getPageHeight() const { return m_pageHeight; }
    /** To a thousandth: small steps add up to whole pages again. */
    static double rounded(double page);
    /** A fraction while a turn is animated. */
    double getCurrentPage() const { return m_currentPage; }
    /** The page that a running turn ends on, otherwise the current one. */
    double getCurrentTargetPageIndex() const;
    QRectF getCurrentPageRect() const;

    /** The local user may not turn pages. */
    bool isTurnPageDisabled() const;
    void turnToPage(double page, bool send, bool animate);

signals:
    /** The board is about to move. */
    void pageLeft();
    void currentPageChanged(double page);
    void pageCountChanged(int count);

public slots:
    void stepTurnPageOnTimeout();
    void goFirstPage();
    void goLastPage();
    /** The next whole page, from wherever wheel and lines have left the board. The same backwards. */
    void goNextPage();
    void goPrevPage();
    void goCenterPage();

private:
    void setLayout(int count, int width, int height);
    QRectF pageRect(double page) const;
    bool setTargetPage(double page);
    bool isTurning() const;
    void startSteps(double step);
    void arrive();
    void sendTurn();
    void showTip();
    /** Whether the page keys act now. The preview of a document always lets them. */
    bool mayNavigate(int neededPages) const;

    QPointer<ZelGraphicsScene> m_scene;
    ZelGraphicsView *m_view;
    int m_pageCount = 1;
    int m_pageWidth = 0;
    int m_pageHeight = 0;
    double m_currentPage = 0.0;
    QTimer *m_stepTimer = nullptr;
    double m_step = 0.0;
    QElapsedTimer m_sinceStep;
    double m_targetPage = 0.0;
    QString m_tip;
};
