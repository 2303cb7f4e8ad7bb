/*
 * Shows name tags at given points of a widget, one label for each key. A label is made when its
 * key is first shown and reused afterwards; showing it sets text and colour, keeps it inside the
 * widget and hands it to the IdleHider, which hideNickName() also goes through.
 */
#include "ZelBaseSupport/ZelNicknameMngr.h"

#include "labels/idlehider.h"
#include "zelpainterlog.h"

#include <QPainter>
#include <QPainterPath>

namespace {

constexpr int IdleTime = 1000;
constexpr int MostLetters = 24;
constexpr int Radius = 8;

/** A rectangle whose upper left corner points at the place; the others are round. */
QPainterPath tagShape(const QRectF &area)
{
    // The square corner overlaps the rounded rectangle; with the default odd-even rule the overlap
    // would be a hole.
    QPainterPath shape;
    shape.setFillRule(Qt::WindingFill);
    shape.addRoundedRect(area, Radius, Radius);
    shape.addRect(QRectF(area.topLeft(), QSizeF(Radius, Radius)));
    return shape;
}

} // namespace

NicknameLabel::NicknameLabel(QWidget *parent)
    : QLabel(parent)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setContentsMargins(0, 0, 0, 0);
    QFont small = font();
    small.setPixelSize(12);
    setFont(small);
    // The height is settled here once; setText() changes only the width.
    resize(2 * Radius, fontMetrics().height() + 5);
}

void NicknameLabel::setText(const QString &name)
{
    m_name = name.size() > MostLetters ? name.left(MostLetters) + QStringLiteral("...") : name;
    const int width = fontMetrics().horizontalAdvance(m_name) + 2 * Radius;
    qCInfo(logBoard) << "nickNameLabel width" << width << "text" << m_name;
    resize(width, height());
    update();
}

void NicknameLabel::setTeacher(bool teacher)
{
    m_isTeacher = teacher;
    update();
}

void NicknameLabel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(tagShape(rect()), m_isTeacher ? QColor(72, 72, 72, 204) : QColor(66, 92, 84, 204));
    painter.setPen(QColor(226, 226, 226));
    painter.drawText(rect().adjusted(Radius, 2, -Radius, -3), Qt::AlignCenter, m_name);
}

ZelNicknameMngr::ZelNicknameMngr(QWidget *parent)
    : QObject(parent)
    , m_parentWidget(parent)
    , m_idle(new IdleHider(IdleTime, IdleTime, this))
{}

ZelNicknameMngr::~ZelNicknameMngr()
{
    // The labels are also children of the parent widget. If that has deleted them already, the
    // pointers are null and delete does nothing.
    for (const QPointer<NicknameLabel> &label : qAsConst(m_labels))
        delete label;
}

void ZelNicknameMngr::showNickName(const ZelXUuid &key, bool teacher, const QString &name, const QPoint &point)
{
    if (!m_parentWidget)
        return;
    QPointer<NicknameLabel> &label = m_labels[key];
    if (!label)
        label = new NicknameLabel(m_parentWidget);
    label->setText(name);
    label->setTeacher(teacher);
    // Needs the label's new width, so it has to follow setText(). In a parent 300 wide, a label of
    // 80 asked for at 260 goes to 220; one wider than the parent starts at 0.
    const QSize room = m_parentWidget->size() - label->size();
    label->move(qMax(qMin(point.x(), room.width()), 0), qMax(qMin(point.y(), room.height()), 0));
    m_idle->show(label);
}

void ZelNicknameMngr::hideNickName(const ZelXUuid &key)
{
    // value() adds no entry for an unknown key, unlike the [] used for showing.
    if (const QPointer<NicknameLabel> label = m_labels.value(key))
        m_idle->hide(label);
}
