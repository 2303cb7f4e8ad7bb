/*
 * Builds a small popup with one row for the front and one for the back, and turns a click into a
 * signal before it closes. The dark and the white version share all code and differ in the Look
 * that they pass to the protected constructor. A flag follows the pointer through enter, leave and
 * hide events, so that the owner can ask whether the mouse is inside.
 */
#include "itemmodifylayer.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QPushButton>

#include <algorithm>

namespace {

QPushButton *makeButton(QWidget *panel, const char *name)
{
    auto *button = new QPushButton(panel);
    // The image rules of the style sheet find the two pictures by this name.
    button->setObjectName(name);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    return button;
}

/** A picture and its text; both do the same. */
template <typename Slot>
void addRow(ItemModifyLayer *popup, QWidget *panel, const char *pictureName, const char *textName, const QString &text,
            Slot slot)
{
    constexpr int Edge = 12;
    auto *row = new QHBoxLayout;
    row->setSpacing(0);
    QPushButton *picture = makeButton(panel, pictureName);
    picture->setFixedSize(16, 16);
    QPushButton *label = makeButton(panel, textName);
    // The text takes all the width that is left. The fixed parts are 17 + 16 + 5 + 12 = 50, so a
    // popup of 104 leaves at most 54 for it.
    label->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    label->setMinimumHeight(16);
    label->setMaximumHeight(16);
    label->setText(text);
    row->addSpacing(Edge + 5);
    row->addWidget(picture);
    row->addSpacing(5);
    row->addWidget(label);
    row->addSpacing(Edge);
    // The cast holds only because the constructor gives the panel a QVBoxLayout before it adds
    // rows.
    static_cast<QVBoxLayout *>(panel->layout())->addLayout(row);
    // Picture and text are separate buttons, so each needs the connection for the whole row to
    // react.
    for (const QPushButton *button : {picture, label})
        QObject::connect(button, &QPushButton::clicked, popup, slot);
}

} // namespace

ItemModifyLayer::ItemModifyLayer(QWidget *parent)
    : ItemModifyLayer(parent, {"ItemModifyLayer",
                               "background:rgba(47, 47, 47, 0.95);border:1px solid rgba(255, 255, 255, 0.08);",
                               "#B0B0B0", ":/images/blackboard"})
{}

ItemModifyLayer::ItemModifyLayer(QWidget *parent, const Look &look)
    : ItemModifyLayerInterface(parent)
{
    setObjectName(look.name);
    setWindowFlags(Qt::BypassWindowManagerHint);
    // The values fill the places in order: panel colours, text colour, picture folder. The first
    // has to end in a semicolon, as the radius follows it directly.
    setStyleSheet(QStringLiteral("QWidget#widget{%1border-radius:6px;}"
                                 "QPushButton{background:transparent;border:none;font-size:12px;font-weight:400;"
                                 "color:%2;text-align:left;}"
                                 "QPushButton#picTop{image:url(%3/fmlayertop.svg);}"
                                 "QPushButton#picBottom{image:url(%3/fmlayerbottom.svg);}")
                      .arg(look.panel, look.textColor, look.images));

    auto *panel = new QWidget(this);
    // Must stay the same as in the QWidget#widget rule, or the panel loses its background and
    // border.
    panel->setObjectName("widget");
    auto *outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(panel);
    auto *rows = new QVBoxLayout(panel);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    addRow(this, panel, "picTop", "btnTop", qtTrId("ID_BrubgTofront"), &ItemModifyLayer::onClickBtnTop);
    addRow(this, panel, "picBottom", "btnBottom", qtTrId("ID_SendToback"), &ItemModifyLayer::onClickBtnBottom);

    constexpr QSize Smallest(104, 58);
    ensurePolished(); // the style sheet sets the size of the letters
    // A long translation widens the popup: a hint of 130 gives 130 by 58, while one of 90 gives
    // 104 by 58.
    setFixedSize(std::max(Smallest.width(), sizeHint().width()), Smallest.height());
    // The popup filters its own events, which lets it stop mouse buttons before its normal
    // handling.
    installEventFilter(this);
}

ItemModifyLayer::~ItemModifyLayer() = default;

void ItemModifyLayer::onClickBtnUp()
{
    emit clickLayerUp();
    close();
}

void ItemModifyLayer::onClickBtnDown()
{
    emit clickLayerDown();
    close();
}

void ItemModifyLayer::onClickBtnTop()
{
    emit clickLayerTop();
    close();
}

void ItemModifyLayer::onClickBtnBottom()
{
    emit clickLayerBottom();
    close();
}

bool ItemModifyLayer::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == this && (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonRelease)) {
        event->accept(); // the board lies below
        return true;
    }
    return ItemModifyLayerInterface::eventFilter(watched, event);
}

void ItemModifyLayer::enterEvent(QEvent *event)
{
    m_mouseInside = true;
    setCursor(Qt::ArrowCursor);
    ItemModifyLayerInterface::enterEvent(event);
}

void ItemModifyLayer::leaveEvent(QEvent *event)
{
    // A leave event can come while the pointer is still over the popup, so the real position
    // decides.
    if (!rect().contains(mapFromGlobal(QCursor::pos())))
        m_mouseInside = false;
    ItemModifyLayerInterface::leaveEvent(event);
}

void ItemModifyLayer::hideEvent(QHideEvent *event)
{
    // A popup that closes under the pointer may get no leave event that clears the flag.
    m_mouseInside = false;
    ItemModifyLayerInterface::hideEvent(event);
}

// The object name and the picture folder change along with the colours.
ItemModifyLayerHw::ItemModifyLayerHw(QWidget *parent)
    : ItemModifyLayer(
          parent, {"ItemModifyLayerHw", "background:#FFFFFF;border:1px solid #C3C3C3;", "#6D6D6D", ":/images/homework"})
{}

ItemModifyLayerHw::~ItemModifyLayerHw() = default;
