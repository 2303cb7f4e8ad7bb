/*
 * Draws a small box with a text size in it and lets the user pick another from a list laid over
 * the popup. Two ways lead to choose(): a click on a list row, and sureWritePadSelect() after the
 * mark has been moved by next and back. There the list is hidden, the new index stored and the
 * signal sent. The mark is kept apart from the chosen index, and as long as it is 0 or more the
 * box shows the marked size in a blue frame.
 */
#include "ZelBasicWidgets/fontsizewidget.h"

#include <QListWidget>
#include <QMouseEvent>
#include <QPainter>

// The list is a child of the popup, not of this box, which would clip it to 124 × 28 pixels. Rows
// are added in the order of the sizes, so a row number is also an index into m_sizes.
FontSizeWidget::FontSizeWidget(QWidget *popup, const QVector<int> &sizes, bool dark)
    : QWidget(popup)
    , m_popup(popup)
    , m_list(new QListWidget(popup))
    , m_sizes(sizes)
    , m_dark(dark)
{
    setFixedSize(124, 28);
    setCursor(Qt::PointingHandCursor);
    m_list->setFocusPolicy(Qt::NoFocus); // the keyboard stays with the board
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->setStyleSheet(dark ? "QListWidget{background:#2F2F2F;color:#FFFFFF;border:none;font-size:12px;}"
                                 "QListWidget::item{height:21px;}QListWidget::item:selected{background:#6D6D6D;}"
                               : "QListWidget{background:#FFFFFF;color:#3A3A3A;border:none;font-size:12px;}"
                                 "QListWidget::item{height:21px;}QListWidget::item:selected{background:#DADADA;}");
    // Hidden explicitly, or it would appear together with the popup.
    m_list->hide();
    connect(m_list, &QListWidget::itemClicked, this, [this] { choose(m_list->currentRow()); });
    for (int size : sizes)
        m_list->addItem(QString::number(size));
}

/** The popup owns the list, and may have ended it. */
FontSizeWidget::~FontSizeWidget()
{
    delete m_list;
}

void FontSizeWidget::hideFontSelectPopup()
{
    m_list->hide();
}

void FontSizeWidget::nextWritePadSelect()
{
    // From -1 the first step marks index 0. With 5 sizes the mark stops at 4, and with no sizes it
    // stays at -1.
    if (m_marked + 1 < m_sizes.size())
        mark(m_marked + 1);
}

void FontSizeWidget::backWritePadSelect()
{
    // Neither 0 nor -1 is lowered, so stepping back never removes the mark.
    if (m_marked > 0)
        mark(m_marked - 1);
}

void FontSizeWidget::sureWritePadSelect()
{
    if (m_marked >= 0)
        choose(m_marked);
}

// Sends no signal, so a host can set the index without being told of its own change.
void FontSizeWidget::setCurrenIndex(int index)
{
    m_index = index;
    update();
}

void FontSizeWidget::resetWritePadSelect()
{
    mark(-1);
}

void FontSizeWidget::paintEvent(QPaintEvent *)
{
    const bool marked = m_marked >= 0;
    const QColor ink = m_dark ? Qt::white : QColor(0x3A, 0x3A, 0x3A);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(marked ? QColor(0x00, 0x97, 0xF0) : QColor(0x80, 0x80, 0x80));
    // Half a pixel inwards puts the thin line on pixel centres: the frame runs from 0.5 to 123.5
    // across.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    painter.setPen(ink);
    // value() gives 0 for an index outside the sizes, and then no number is drawn.
    if (const int size = m_sizes.value(marked ? m_marked : m_index))
        painter.drawText(rect().adjusted(10, 0, -24, 0), Qt::AlignVCenter | Qt::AlignLeft, QString::number(size));
    painter.setPen(QPen(ink, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygon(QVector<QPoint>{{104, 12}, {108, 16}, {112, 12}}));
}

void FontSizeWidget::mousePressEvent(QMouseEvent *event)
{
    event->accept(); // so that the release comes here as well
}

void FontSizeWidget::mouseReleaseEvent(QMouseEvent *event)
{
    // Letting go outside the box leaves the list closed.
    if (event->button() == Qt::LeftButton && rect().contains(event->pos()))
        showList();
}

// The index is stored before the signal goes out, so a slot that calls getCurrentIndex() already
// gets the new one. The mark is left as it is.
void FontSizeWidget::choose(int index)
{
    hideFontSelectPopup();
    setCurrenIndex(index);
    emit sigClickIndex(index);
}

void FontSizeWidget::mark(int index)
{
    m_marked = index;
    update();
}

void FontSizeWidget::showList()
{
    constexpr int Edge = 6;
    // Measured at each opening, because the popup may have been resized: one of 200 × 300 gives a
    // list of 188 × 288.
    m_list->setGeometry(m_popup->rect().adjusted(Edge, Edge, -Edge, -Edge));
    // Selecting a row from code does not raise itemClicked, so opening the list chooses nothing.
    m_list->setCurrentRow(m_index);
    m_list->raise();
    m_list->show();
}
