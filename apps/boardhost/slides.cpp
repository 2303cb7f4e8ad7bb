#include "slides.h"

#include "ZelUtils/zelcolor.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QAction>
#include <QEvent>
#include <QEventLoop>
#include <QPainter>

#include <algorithm>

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
    connect(board, &ZelPainterBase::ZelPainter::loadCachePptMoleDataFinish, this,
            [this] { emit loaded(m_unsaved.contains(m_current)); });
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
    const QList<int> unsaved = this->unsaved();
    m_unsaved = QSet<int>(unsaved.begin(), unsaved.end());
    m_current = slide;
    m_board->clearLocalContent();
    static_cast<ZelGraphicsView *>(m_board)->getScene()->clearSkin();
    const BoardDocument document = m_documents.value(slide, m_blank);
    takeDocument(m_board, document);
    static_cast<ZelGraphicsView *>(m_board)->setFileName(document.path);
    m_board->setSceneName(nameOf(slide));
    m_board->loadPptCacheMoleData(nameOf(slide));
    update();
    emit changed();
}

void Slides::showAtOnce(int slide)
{
    if (slide == m_current)
        return;
    QEventLoop wait;
    bool isLoaded = false;
    const auto connection = connect(this, &Slides::loaded, &wait, [&] {
        isLoaded = true;
        wait.quit();
    });
    show(slide);
    if (!isLoaded)
        wait.exec(QEventLoop::ExcludeUserInputEvents);
    disconnect(connection);
}

QList<int> Slides::unsaved() const
{
    QSet<int> slides = m_unsaved;
    slides.remove(m_current);
    if (window()->isWindowModified() && !m_board->isEmpty())
        slides.insert(m_current);
    QList<int> sorted = slides.values();
    std::sort(sorted.begin(), sorted.end());
    return sorted;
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
