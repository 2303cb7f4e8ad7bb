/*
 * Builds a dialog around a scrollable picture with a toolbar for turning, accepting and declining.
 * setPixmap keeps the bare photo, the turn buttons change m_angle, and rotatePixmap makes a turned
 * copy of the bare photo; both ways end in showPixmap, which writes the account name on the copy
 * and puts it into the scene. pixmap() therefore returns the turned picture with the name on it.
 * The toolbar's clicks reach their slots through object names.
 */
#include "uploadphotodialog.h"

#include "ZelCoreEngine/coreengine.h"
#include "photowindow.h"

#include <QFile>
#include <QGraphicsPixmapItem>
#include <QGraphicsView>
#include <QHBoxLayout>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QToolButton>

#include <cmath>

namespace {

constexpr QSize PanelSize(800, 500);

/** The name in the lower right corner, readable on any ground. */
void drawName(QPixmap &picture, const QString &name)
{
    constexpr int FontPixels = 14;
    constexpr int Right = 5;
    constexpr int Below = 2;
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0, 0, 0, 60), 3));
    painter.setBrush(Qt::white);
    QFont font = painter.font();
    font.setPixelSize(FontPixels);
    const QFontMetrics metrics(font);
    const QString text = QStringLiteral("@%1").arg(name);
    QPainterPath letters;
    // addText wants the baseline, not the top. In a picture 600 high, with a font height of 19 and
    // an ascent of 15, it lies at 600 - 19 + 15 - 2 = 594, which leaves room for the descent and
    // the margin.
    letters.addText(picture.width() - metrics.horizontalAdvance(text) - Right,
                    picture.height() - metrics.height() + metrics.ascent() - Below, font, text);
    painter.drawPath(letters);
}

QPushButton *makeTurnButton(const QString &name, QWidget *parent)
{
    auto *button = new QPushButton(parent);
    // The name is half of the slot's name, as in on_leftRotateButton_clicked; changing one alone
    // cuts the connection.
    button->setObjectName(name + "RotateButton");
    button->setFixedSize(17, 23);
    button->setStyleSheet(QStringLiteral("QPushButton { background: none; image: url(\":/images/%1_rotate.png\"); }"
                                         "QPushButton:hover { image: url(\":/images/%1_rotate_hover.png\"); }")
                              .arg(name));
    return button;
}

QPushButton *makeAnswerButton(const QString &name, const QString &text, QWidget *parent)
{
    auto *button = new QPushButton(text, parent);
    button->setObjectName(name);
    button->setFixedSize(80, 28);
    return button;
}

} // namespace

UploadPhotoDialog::UploadPhotoDialog(QWidget *parent)
    : QDialog(parent)
    , m_item(new QGraphicsPixmapItem)
    , m_view(new QGraphicsView)
{
    QVBoxLayout *content = PhotoWindow::build(this, PanelSize);
    connect(PhotoWindow::closeButton(this), &QToolButton::clicked, this, &UploadPhotoDialog::onCloseClicked);
    QFile style(":/images/uploadphotodialog.qss");
    style.open(QIODevice::ReadOnly);
    setStyleSheet(QString::fromUtf8(style.readAll()));

    auto *scene = new QGraphicsScene(this);
    // The scene owns the item from here on, and the dialog owns the scene, so neither needs a
    // delete.
    scene->addItem(m_item);
    m_view->setObjectName("graphicsView");
    m_view->setStyleSheet("background-color: #3e414a; border: none;");
    m_view->setScene(scene);
    m_view->setDragMode(QGraphicsView::ScrollHandDrag);
    m_view->setAlignment(Qt::AlignCenter);
    content->addWidget(m_view);
    content->addWidget(makeToolbar());
    // Finds children that exist already, so it must follow makeToolbar.
    QMetaObject::connectSlotsByName(this);
    findChild<QPushButton *>("okButton")->setDefault(true);
    m_view->setFocus(); // a blank that was meant for the board presses no button
}

UploadPhotoDialog::~UploadPhotoDialog() = default;

QWidget *UploadPhotoDialog::makeToolbar()
{
    auto *bar = new QWidget(this);
    bar->setObjectName("toolbar");
    bar->setFixedHeight(40);
    // The turn buttons match these rules too, but their own style sheets take precedence and keep
    // their background clear.
    bar->setStyleSheet("QWidget#toolbar { background-color: rgb(73, 76, 85); border-bottom-left-radius: 4px;"
                       " border-bottom-right-radius: 4px; }"
                       "QWidget#toolbar > QPushButton { background-color: #3ab578; border: none; border-radius: 2px;"
                       " color: white; font: 12px \"微软雅黑\"; }"
                       "QWidget#toolbar > QPushButton:hover { background-color: #44cd89; }"
                       "QWidget#toolbar > QPushButton:disabled { background-color: #3e414a; color: #818285; }");
    auto *line = new QHBoxLayout(bar);
    line->setSpacing(12);
    line->setContentsMargins(24, 6, 20, 6);
    line->addWidget(makeTurnButton("left", bar));
    line->addWidget(makeTurnButton("right", bar));
    line->addStretch();
    line->addWidget(makeAnswerButton("okButton", qtTrId("ID_OK"), bar));
    line->addWidget(makeAnswerButton("cancelButton", qtTrId("ID_Cancel"), bar));
    return bar;
}

void UploadPhotoDialog::setPixmap(const QPixmap &photo)
{
    m_photo = photo;
    showPixmap(photo);
}

QPixmap UploadPhotoDialog::pixmap() const
{
    return m_item->pixmap();
}

// The angle is the total since the photo as it came, not an addition to what is shown. fmod keeps
// the sign, so a full turn is added and cut off again: -90 becomes 270, and 450 becomes 90.
void UploadPhotoDialog::rotatePixmap(double angle)
{
    // Beyond a full turn Qt no longer knows right angles, and the picture gets clear edges.
    const double turn = std::fmod(std::fmod(angle, 360) + 360, 360);
    showPixmap(m_photo.transformed(QTransform().rotate(turn), Qt::SmoothTransformation));
}

// Takes a copy, so the name never gets into m_photo. It is drawn after the turn and thus stays
// upright in the lower right corner.
void UploadPhotoDialog::showPixmap(QPixmap picture)
{
    const QString name = ZelEngine::CoreEngine::instance()->accountName();
    if (!name.isEmpty())
        drawName(picture, name);
    m_item->setPixmap(picture);
    // A quarter turn swaps the sides, 800 x 600 to 600 x 800, so the range to scroll in has to
    // follow the item.
    m_view->setSceneRect(m_item->boundingRect());
    m_view->centerOn(m_item->boundingRect().center());
}

void UploadPhotoDialog::on_okButton_clicked()
{
    // Sent before accept(), so listeners are called while the dialog is still open and can fetch
    // pixmap().
    emit okClicked();
    accept();
}

void UploadPhotoDialog::on_cancelButton_clicked()
{
    reject();
}

void UploadPhotoDialog::on_leftRotateButton_clicked()
{
    m_angle -= 90;
    rotatePixmap(m_angle);
}

void UploadPhotoDialog::on_rightRotateButton_clicked()
{
    m_angle += 90;
    rotatePixmap(m_angle);
}

void UploadPhotoDialog::onCloseClicked(bool)
{
    // QDialog treats closing as a rejection, so this ends like the cancel button.
    close();
}

void UploadPhotoDialog::paintEvent(QPaintEvent *)
{
    PhotoWindow::paintShadow(this);
}
