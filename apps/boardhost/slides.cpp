/*
 * Turns one board into several slides by exchanging its document. On leaving a slide, show() notes
 * the board's document and whether it is unsaved, then empties the board, gives it the name of the
 * new slide and has that slide's history played. Until the last history has been played, m_loading
 * is above zero and the board's own mark of change isn't relied on. The widget itself lies under
 * the transparent board and paints the number.
 */
#include "slides.h"

#include "ZelUtils/zelcolor.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QAction>
#include <QEvent>
#include <QEventLoop>
#include <QPainter>

#include <algorithm>

static ZelGraphicsScene *sceneOf(ZelPainterBase::ZelPainter *board)
{
    return static_cast<ZelGraphicsView *>(board)->getScene();
}

QString Slides::nameOf(int slide)
{
    return QStringLiteral("slide-%1").arg(slide);
}

Slides::Slides(ZelPainterBase::ZelPainter *board)
    : QWidget(board->parentWidget())
    , m_board(board)
    , m_blank(documentOf(board))
{
    static_cast<ZelGraphicsView *>(board)->setCoursewareCached(true);
    board->setCustomStyleSheet(QStringLiteral("{background:transparent;}"));
    board->installEventFilter(this);
    // The board's own keys turn its pages, of which it has one.
    for (QAction *action : board->actions()) {
        if (action->shortcut() == Qt::Key_PageUp || action->shortcut() == Qt::Key_PageDown)
            board->removeAction(action);
    }
    stackUnder(board);
}

void Slides::show(int slide)
{
    if (slide < 1 || slide > Count || slide == m_current)
        return;
    // The document and the unsaved state belong to the slide that is being left, so both are taken
    // before m_current changes and the board is emptied.
    m_documents.insert(m_current, documentOf(m_board));
    const QList<int> unsaved = this->unsaved();
    m_unsaved = QSet<int>(unsaved.begin(), unsaved.end());
    m_current = slide;
    m_board->clearLocalContent();
    sceneOf(m_board)->clearSkin();
    // A slide that was never left has no document yet and starts with the blank one.
    restoreDocument(m_board, m_documents.value(slide, m_blank));
    ++m_loading;
    m_board->setSceneName(nameOf(slide));
    m_board->loadPptCacheMoleData(nameOf(slide));
    update();
    emit changed();
    sceneOf(m_board)->getBoardPlayer()->afterHistory([this] {
        // Asked before the count goes down, because at zero isUnsavedNow() would read the mark of
        // the window. Turning quickly from 1 to 2 to 3 makes the count 2: the first call leaves 1
        // and returns, the second reports slide 3 as loaded.
        const bool isUnsaved = isUnsavedNow();
        if (--m_loading > 0)
            return;
        m_board->setIsDataChanged(isUnsaved); // for the board all that was played is new
        emit loaded(isUnsaved);
    });
}

void Slides::finishLoading()
{
    QEventLoop wait;
    connect(this, &Slides::loaded, &wait, &QEventLoop::quit);
    // With nothing left to play, loaded() would not come and the loop would not end.
    if (m_loading > 0)
        wait.exec(QEventLoop::ExcludeUserInputEvents);
}

QList<int> Slides::unsaved() const
{
    // The note about the current slide dates from an earlier turn, so its present state replaces
    // it.
    QSet<int> slides = m_unsaved;
    slides.remove(m_current);
    if (isUnsavedNow())
        slides.insert(m_current);
    QList<int> sorted = slides.values();
    std::sort(sorted.begin(), sorted.end());
    return sorted;
}

/** What is played is no change, and the window still tells of the slide before. */
bool Slides::isUnsavedNow() const
{
    // A large background has no picture yet while it is decoded.
    if (m_loading == 0)
        return window()->isWindowModified() && (!m_board->isEmpty() || sceneOf(m_board)->getSkin());
    return m_unsaved.contains(m_current) || sceneOf(m_board)->isAwaitingAnyEcho();
}

bool Slides::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::Move)
        setGeometry(m_board->geometry());
    return QWidget::eventFilter(watched, event);
}

void Slides::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), ZelColor::BlackboardGrey);
    QFont large = font();
    // A font needs a pixel size above zero, even while the widget has no height.
    large.setPixelSize(qMax(height() / 2, 1));
    painter.setFont(large);
    painter.setPen(ZelColor::BlackboardGrey.lighter(140));
    painter.drawText(rect(), Qt::AlignCenter, QString::number(m_current));
}
