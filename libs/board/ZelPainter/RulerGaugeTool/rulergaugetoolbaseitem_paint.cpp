/*
 * Draws the text label and the tick scales of the measuring tools, and turns lengths and angles
 * into label text. The label has two ways in: showLabel puts a local text up at once, while
 * updateShownLabel takes m_labelText only when no other participant's text is being held. Both
 * write m_shownLabel, which paintLabel draws. For scales, paintScale chooses the length, colour
 * and number of a tick and leaves all placing to two callbacks, so the loop itself knows no
 * direction.
 */
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

#include "ZelCoreEngine/coreengine.h"

#include <QDateTime>
#include <QFontMetricsF>
#include <QPainter>

#include <cmath>

QFont RulerGaugeToolBaseItem::scaleFont()
{
    QFont font("Arial");
    font.setPixelSize(12);
    return font;
}

// The label

/** The text of whoever wrote last, but another participant's stays for a while. */
void RulerGaugeToolBaseItem::updateShownLabel()
{
    constexpr int HoldMsec = 2000;
    const qint64 now = ZelEngine::CoreEngine::instance()->serverDateTime().toMSecsSinceEpoch();
    // With a text shown at 10000 ms, one from a different participant is turned away up to 12000
    // and accepted after that. An empty label holds nobody up.
    const bool isHeld = !m_shownLabel.isEmpty() && m_shownLabelUid != m_sourceUid && now - m_shownLabelTime <= HoldMsec;
    if (isHeld)
        return;
    m_shownLabel = m_labelText;
    m_shownLabelUid = m_sourceUid;
    m_shownLabelTime = now;
    update();
}

void RulerGaugeToolBaseItem::clearLabel()
{
    showLabel(QString());
}

// Skips the holding time of updateShownLabel, and sends nothing by itself.
void RulerGaugeToolBaseItem::showLabel(const QString &text)
{
    m_shownLabel = text;
    m_labelText = text;
    update();
}

void RulerGaugeToolBaseItem::paintLabel(QPainter *painter, const QRectF &rect)
{
    if (m_shownLabel.isEmpty())
        return;
    painter->save();
    QFont font = painter->font();
    font.setPixelSize(20);
    painter->setFont(font);
    painter->setPen(labelColor());
    painter->drawText(rect, m_shownLabel, QTextOption());
    painter->restore();
}

/** To the nearest degree and counter-clockwise, from -179 to 180, as people read angles. */
QString RulerGaugeToolBaseItem::angleText() const
{
    // Qt rotates clockwise and fmod keeps the sign, hence the added turn: a rotation of -30
    // becomes 330 and reads 30°, while 90 reads -90°.
    const int clockwise = (qRound(std::fmod(rotation(), 360)) + 360) % 360;
    return QString::number(clockwise < 180 ? -clockwise : 360 - clockwise) + QStringLiteral("°");
}

QString RulerGaugeToolBaseItem::lengthText(double length) const
{
    return QStringLiteral("%1cm").arg(QString::number(length / m_pixelsPerCm, 'f', 1));
}

// Scales

QPen RulerGaugeToolBaseItem::tickPen(const QPainter *painter)
{
    // The root of the determinant is the scale at any rotation. A cosmetic pen is measured in
    // device pixels, so scale 1.5 gives 2 pixels and 0.4 still gives 1.
    const double scale = std::sqrt(qAbs(painter->deviceTransform().determinant()));
    QPen pen(painter->pen().color(), qMax(1, qRound(scale)), Qt::SolidLine, Qt::FlatCap);
    pen.setCosmetic(true);
    return pen;
}

void RulerGaugeToolBaseItem::drawTick(QPainter *painter, QPointF from, QPointF to)
{
    // Judged after the tool's rotation. The tolerance lets a tick that rounding leaves a hair off
    // the axis still count as straight.
    const QLineF line = painter->deviceTransform().map(QLineF(from, to));
    constexpr double Straight = 0.01;
    const bool isSlanted = qAbs(line.dx()) > Straight && qAbs(line.dy()) > Straight;
    const bool wasSmooth = painter->testRenderHint(QPainter::Antialiasing);
    painter->setPen(tickPen(painter));
    painter->setRenderHint(QPainter::Antialiasing, isSlanted);
    painter->drawLine(from, to);
    painter->setRenderHint(QPainter::Antialiasing, wasSmooth);
}

void RulerGaugeToolBaseItem::paintScale(QPainter *painter, int count, const PlaceTick &placeTick,
                                        const WriteNumber &writeNumber) const
{
    const int everyFifthCm = 5 * m_mmPerCm;
    const QFontMetricsF metrics(scaleFont());
    const bool hasRoom = m_pixelsPerCm - 5.0 >= metrics.horizontalAdvance("00");
    painter->save();
    painter->setFont(scaleFont());
    for (int i = 0; i <= count; ++i) {
        const bool isCm = i % m_mmPerCm == 0;
        const QLineF tick = placeTick(i, isCm                     ? m_cmTickLength
                                         : i % m_mmPerHalfCm == 0 ? m_halfCmTickLength
                                                                  : m_mmTickLength);
        // Needed for each tick: drawTick takes its colour from the painter's pen, where the last
        // number may have left the accent colour.
        painter->setPen(tickColor());
        drawTick(painter, tick.p1(), tick.p2());
        if (!isCm || (!hasRoom && i % everyFifthCm != 0))
            continue;
        const QString number = QString::number(i / m_mmPerCm);
        painter->setPen(i % everyFifthCm == 0 ? accentColor() : tickColor());
        writeNumber(number, tick,
                    {metrics.horizontalAdvance(number), metrics.tightBoundingRect(number).height() + 5.0});
    }
    painter->restore();
}
