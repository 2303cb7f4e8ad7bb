/*
 * Draws a name tag: a bubble picture stretched to the width of the name, with the name in white on
 * it. setUserName measures and shortens the name and sizes the label, setTeacher chooses the
 * picture, and both ask for a repaint.
 */
#include "labels/userlabel.h"

#include <QPainter>
#include <qdrawutil.h>

namespace {

constexpr int TagHeight = 37;
constexpr int WidestTag = 180;
constexpr int WidestName = 156;
// The widest name and this room make up the widest tag: 156 + 24 = 180.
constexpr int RoomBesideName = 24;
constexpr QPoint NamePlace(12, 20);
/** What the picture keeps when it is stretched: the corners and the tip. */
constexpr QMargins Edges(18, 4, 4, 12);

} // namespace

UserLabel::UserLabel(QWidget *parent)
    : QLabel(parent)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // The font must be set before any name is measured, since setUserName relies on its metrics.
    QFont small = font();
    small.setPixelSize(10);
    setFont(small);
    resize(WidestTag, TagHeight);
}

void UserLabel::setUserName(const QString &name)
{
    const int width = fontMetrics().horizontalAdvance(name);
    const bool fits = width <= WidestName;
    m_name = fits ? name : fontMetrics().elidedText(name, Qt::ElideRight, WidestName, Qt::TextShowMnemonic);
    // A name 100 pixels wide gives a tag of 124; one of 200 is cut to 156 with an ellipsis and
    // gets the full 180.
    resize(fits ? width + RoomBesideName : WidestTag, TagHeight);
    update();
}

void UserLabel::setTeacher(bool teacher)
{
    m_isTeacher = teacher;
    update();
}

void UserLabel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const QPixmap bubble(m_isTeacher ? QStringLiteral(":/images/teacher.png") : QStringLiteral(":/images/student.png"));
    // Source and target have the same margins, so the corners and the tip keep their size and only
    // the parts between them stretch.
    qDrawBorderPixmap(&painter, rect(), Edges, bubble, bubble.rect(), Edges, QTileRules(Qt::StretchTile));
    painter.setPen(Qt::white);
    painter.drawText(NamePlace, m_name);
}
