/*
 * Shows a ring in a frameless panel until the picture of the code arrives, then swaps the two.
 * showLoading places and opens the window, and loadQrcodeFinish ends the waiting. Both pictures
 * exist from the start, and one of them is hidden at a time.
 */
#include "qrcodewidget.h"

#include "photowindow.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMovie>
#include <QScreen>
#include <QToolButton>

#include <algorithm>

namespace {

constexpr QSize PanelSize(340, 340);
constexpr QSize CodeSize(240, 240);
constexpr int RoomBelow = 38;

QLabel *makePicture(QWidget *parent)
{
    auto *label = new QLabel(parent);
    label->setFixedSize(CodeSize);
    label->setEnabled(false);
    return label;
}

} // namespace

QrcodeWidget::QrcodeWidget(QWidget *parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_ShowWithoutActivating);
    QVBoxLayout *content = PhotoWindow::build(this, PanelSize);
    connect(PhotoWindow::closeButton(this), &QToolButton::clicked, this, &QrcodeWidget::onCloseClicked);

    m_code = makePicture(this);
    m_code->hide();
    m_loading = makePicture(this);
    // The label owns the movie, which stands still until showLoading starts it.
    auto *ring = new QMovie(":/images/loading.gif", QByteArray(), m_loading);
    ring->setScaledSize(CodeSize);
    m_loading->setMovie(ring);

    // A hidden widget takes no room in a layout, so the visible one of the two stands in the
    // middle between the stretches.
    auto *line = new QHBoxLayout;
    line->setSpacing(0);
    line->addStretch();
    line->addWidget(m_code);
    line->addWidget(m_loading);
    line->addStretch();
    content->addStretch();
    content->addLayout(line);
    content->addSpacing(RoomBelow);
}

QrcodeWidget::~QrcodeWidget() = default;

void QrcodeWidget::showLoading()
{
    m_code->hide();
    m_loading->show();
    m_loading->movie()->start();

    // The position is worked out in screen coordinates from the parent, so there must be one.
    const QWidget *container = parentWidget();
    QRect place = rect();
    place.moveCenter(container->mapToGlobal(container->rect().center()));
    // The title bar must be within reach, however far out the container lies.
    const QRect room = container->screen()->availableGeometry();
    // A window 400 wide on a screen from 0 to 1919 gets no farther right than 1519. The inner max
    // is for a screen smaller than the window: std::clamp must not get an upper bound below the
    // lower one, and the top left corner wins.
    move(std::clamp(place.left(), room.left(), std::max(room.left(), room.right() - width())),
         std::clamp(place.top(), room.top(), std::max(room.top(), room.bottom() - height())));
    show();
}

void QrcodeWidget::loadQrcodeFinish(QPixmap pix)
{
    // Scales without keeping the proportions, so a picture that isn't square is stretched.
    m_code->setPixmap(pix.scaled(CodeSize));
    m_code->show();
    m_loading->hide();
    // Otherwise the hidden ring would go on turning.
    m_loading->movie()->stop();
}

void QrcodeWidget::onCloseClicked(bool)
{
    close();
}

void QrcodeWidget::paintEvent(QPaintEvent *)
{
    PhotoWindow::paintShadow(this);
}
