#include "slides.h"

#include "ZelUtils/zelcolor.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QAction>
#include <QEvent>
#include <QPainter>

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
    m_documents.insert(m_current, documentOf(m_board));
    m_current = slide;
    m_board->clearLocalContent();
    static_cast<ZelGraphicsView *>(m_board)->getScene()->clearSkin();
    takeDocument(m_board, m_documents.value(slide, m_blank));
    m_board->setSceneName(nameOf(slide));
    m_board->loadPptCacheMoleData(nameOf(slide));
    update();
    emit changed();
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
    large.setPixelSize(qMax(height() / 2, 1));
    painter.setFont(large);
    painter.setPen(ZelColor::BlackboardGrey.lighter(140));
    painter.drawText(rect(), Qt::AlignCenter, QString::number(m_current));
}
