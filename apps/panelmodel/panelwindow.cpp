/*
 * Paints a scaled-down picture of the panel's screen under one line of text that sums up its
 * state. The window keeps no copy of what it shows: a change signalled by the model schedules a
 * repaint, and paintEvent() then reads activity, settings and line from the model again.
 */
#include "panelwindow.h"

#include <QPainter>
#include <QPainterPath>
#include <QScreen>

namespace {
constexpr int Width = 480;
constexpr int TextHeight = 28;
} // namespace

PanelWindow::PanelWindow()
    : QWidget(nullptr, Qt::Tool | Qt::WindowStaysOnTopHint | Qt::WindowDoesNotAcceptFocus)
{
    setWindowTitle(tr("Panel"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_QuitOnClose, false);
    const QSize screenSize = screen()->size();
    // The picture has the proportions of the real screen: on 1920 x 1080 it is 480 * 1080 / 1920 =
    // 270 high, and the window 298. Multiplying first matters, as 1080 / 1920 alone is 0 in
    // integers.
    setFixedSize(Width, TextHeight + Width * screenSize.height() / screenSize.width());
    connect(&m_panel, &PanelModel::changed, this, QOverload<>::of(&QWidget::update));
}

void PanelWindow::closeEvent(QCloseEvent *)
{
    m_panel.cable().unplug();
}

QString PanelWindow::description() const
{
    const auto activity = [this] {
        switch (m_panel.activity()) {
        case PanelModel::Waiting:
            return tr("waiting");
        case PanelModel::Ready:
            return tr("ready");
        case PanelModel::Drawing:
            return tr("drawing");
        case PanelModel::Erasing:
            return tr("erasing");
        case PanelModel::Cleared:
            return tr("cleared");
        }
        return QString();
    };
    const PanelModel::Settings &settings = m_panel.settings();
    QStringList words{activity()};
    if (settings.penWidth > 0)
        words << tr("pen %1").arg(settings.penWidth);
    if (settings.frameRate > 0)
        words << tr("%1 frames a second").arg(settings.frameRate);
    return words.join(", ");
}

void PanelWindow::paintEvent(QPaintEvent *)
{
    const PanelModel::Settings &settings = m_panel.settings();
    QPainter painter(this);
    painter.drawText(QRect(8, 0, width() - 16, TextHeight), Qt::AlignVCenter, description());
    painter.translate(0, TextHeight);
    painter.fillRect(rect(), QColor(0x3A, 0x3E, 0x48));
    if (settings.screen.isEmpty())
        return;

    painter.setRenderHint(QPainter::Antialiasing);
    // The width sets the scale for both directions, so nothing is distorted. The return above
    // keeps an empty screen from becoming a divisor.
    painter.scale(qreal(width()) / settings.screen.width(), qreal(width()) / settings.screen.width());
    painter.fillRect(settings.board, QColor(0x2F, 0x2F, 0x2F));
    painter.save();
    QPainterPath free;
    free.addRect(settings.keptFree);
    QPainterPath paper;
    paper.addRect(settings.board);
    // Keeps the line out of the place to keep free. restore() lifts this clip before that place is
    // hatched.
    painter.setClipPath(paper - free);
    painter.setPen(QPen(settings.colour, settings.penWidth, settings.isDashed ? Qt::DashLine : Qt::SolidLine,
                        Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(m_panel.line());
    painter.restore();
    // Mapped while the scale still holds; after the reset the rectangle would be in the panel's
    // units.
    const QRectF keptFree = painter.transform().mapRect(QRectF(settings.keptFree));
    painter.resetTransform(); // the hatching is not to scale
    painter.fillRect(keptFree, QBrush(QColor(0xF3, 0x3B, 0x1F), Qt::BDiagPattern));
}
