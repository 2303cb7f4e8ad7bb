/*
 * Draws a slider with a few steps and turns presses, drags and keys into a chosen step. A press
 * remembers the old step, moves change the current one, and the release reports it through
 * selectFinish; being hidden in between restores the old one. The writing pad has a mark of its
 * own, which becomes the current step only when it is confirmed.
 */
#include "sliderbarwidget.h"

#include <QAction>
#include <QMouseEvent>
#include <QPainter>
#include <QSvgRenderer>

#include <algorithm>

SliderBarWidget::SliderBarWidget(QWidget *parent, bool dark)
    : QWidget(parent)
    , m_imageFolder(dark ? ":/images/blackboard/slider" : ":/images/homework/slider")
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_AcceptTouchEvents);
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint);
    setMouseTracking(true);
    setCursor(Qt::PointingHandCursor);
    setStyleSheet("QWidget{background:transparent;border:none;padding:0px;margin:0px;}");
    setContentsMargins(0, 0, 0, 0);
    setFixedSize(124, 16);

    // The step is a pointer to a virtual method of the interface, so the keys run the overrides
    // below.
    const auto addKey = [this](const char *keys, void (FontSizeInterface::*step)()) {
        auto *action = new QAction(this);
        action->setShortcut(QKeySequence(keys));
        connect(action, &QAction::triggered, this, [this, step] { (this->*step)(); });
        addAction(action);
    };
    addKey("Ctrl+K", &FontSizeInterface::nextWritePadSelect);
    addKey("Ctrl+Alt+T", &FontSizeInterface::sureWritePadSelect);
}

SliderBarWidget::~SliderBarWidget() = default;

// Fewer than two steps are refused, because updateState and paintEvent divide by m_count - 1. The
// current step and the mark are not adjusted to the new count.
void SliderBarWidget::setCount(int count)
{
    if (count < 2)
        return;
    m_count = count;
    update();
}

// Neither checks the range nor emits selectFinish; the caller passes a step from 0 to m_count - 1.
void SliderBarWidget::setCurrenIndex(int index)
{
    // What is under the pointer is not taken from the user. Let go without a choice, the slider shows this one.
    (m_pressed ? m_indexBeforePress : m_currentIndex) = index;
    update();
}

void SliderBarWidget::nextWritePadSelect()
{
    if (m_writePadSelect + 1 >= m_count)
        return;
    ++m_writePadSelect;
    update();
}

void SliderBarWidget::backWritePadSelect()
{
    if (m_writePadSelect <= 0)
        return;
    --m_writePadSelect;
    update();
}

void SliderBarWidget::sureWritePadSelect()
{
    // The upper bound matters when setCount has lowered the count below the mark.
    if (m_writePadSelect < 0 || m_writePadSelect >= m_count)
        return;
    setCurrenIndex(m_writePadSelect);
    emit selectFinish(m_currentIndex);
}

void SliderBarWidget::resetWritePadSelect()
{
    m_writePadSelect = -1;
    update();
}

bool SliderBarWidget::event(QEvent *event)
{
    // A lambda, so that the cast happens only in the cases where the event is a mouse event.
    const auto position = [event] { return static_cast<QMouseEvent *>(event)->pos(); };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    // Qt sends the second press of a quick pair as a double click. Without this case it would be
    // lost.
    case QEvent::MouseButtonDblClick:
        press(position());
        break;
    case QEvent::MouseMove:
        // Mouse tracking also delivers moves without a button, and those must not change the step.
        if (m_pressed)
            updateState(position());
        break;
    case QEvent::MouseButtonRelease:
        release();
        break;
    case QEvent::Hide:
        // No release will come: the choice was not made.
        if (m_pressed)
            m_currentIndex = m_indexBeforePress;
        m_pressed = false;
        break;
    default:
        break;
    }
    // The base hands out the paint events, so it has to get what was handled above as well.
    return QWidget::event(event);
}

void SliderBarWidget::press(QPoint position)
{
    m_pressed = true;
    // Must come before updateState, which overwrites the current step.
    m_indexBeforePress = m_currentIndex;
    updateState(position);
}

void SliderBarWidget::release()
{
    if (!m_pressed)
        return;
    // Cleared before the signal, so that a slot that calls setCurrenIndex changes the step that is
    // shown. The handle then jumps from the pointer to its step.
    m_pressed = false;
    update();
    emit selectFinish(m_currentIndex);
}

void SliderBarWidget::updateState(QPoint position)
{
    m_mousePos = position;
    // With a width of 124 and three steps, step is 58 and half is 29. Up to x = 33 the pointer is
    // at step 0, from 34 to 87 at step 1 and from 88 at step 2.
    const int step = (width() - 8) / (m_count - 1);
    const int half = (step + 1) / 2;
    // Beyond an end it is that end.
    int index = 0;
    while (index < m_count - 1 && position.x() > step * (index + 1) - half + (index == 0 ? 4 : 0))
        ++index;
    m_currentIndex = index;
    update();
}

void SliderBarWidget::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const auto draw = [&](const char *image, int x, int size) {
        QSvgRenderer(m_imageFolder + image).render(&painter, QRectF(x - size / 2, (height() - size) / 2, size, size));
    };

    const QRect track(4, 0, width() - 8, height());
    // Here the steps are spread over the track less 8, so with a width of 124 and three steps they
    // are 54 apart and their centres lie at 8, 62 and 116.
    const int step = (track.width() - 8) / (m_count - 1);
    // While pressed, the handle follows the pointer, held between 8 and 115 at that width;
    // otherwise it sits on its step.
    const int fillEnd =
        m_pressed ? qBound(track.left() + 4, m_mousePos.x(), track.right() - 4) : step * m_currentIndex + 8;
    const double ratio = devicePixelRatioF();
    // Made in device pixels so that it stays sharp on a scaled screen, which is why the fill is
    // multiplied by the ratio, too.
    QImage picture(track.size() * ratio, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter trackPainter(&picture);
    QSvgRenderer(m_imageFolder + "/background.svg").render(&trackPainter);
    trackPainter.setCompositionMode(QPainter::CompositionMode_SourceAtop); // colours the track only
    trackPainter.fillRect(QRectF(0, 0, fillEnd * ratio, picture.height()), QColor(0xB0, 0xB0, 0xB0));
    trackPainter.end();
    painter.drawImage(track, picture);

    for (int i = 0; i < m_count; ++i)
        draw(i > m_currentIndex ? "/item.svg" : "/item_active.svg", step * i + 8, 12);
    // Drawn after the steps so that the handle covers the one it stands on. The writing pad's mark
    // lies on top of both.
    draw("/select.svg", fillEnd, 16);
    if (m_writePadSelect >= 0)
        draw("/item_padSelect.svg", step * m_writePadSelect + 8, 12);
}
