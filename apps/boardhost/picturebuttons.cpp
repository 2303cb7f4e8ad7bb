/*
 * Adds the buttons that bring pictures, stickers, screenshots and backgrounds onto a board.
 * addPictureButtons() connects some of them straight to the board and others to helpers that first
 * ask the user with a menu or a dialog. The helpers then pass the result on through the board's
 * request calls. Background and its menu exist only for homework.
 */
#include "picturebuttons.h"

#include "buttonbar.h"
#include "savedialog.h"

#include "LinkEngine/model.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QFileDialog>
#include <QGridLayout>
#include <QImageReader>
#include <QInputDialog>
#include <QMenu>
#include <QMessageBox>
#include <QToolButton>
#include <QWidgetAction>

using Painter = ZelPainterBase::ZelPainter;

namespace {

// The codes run from 101 to 109. Each one names the icon in the resources and is what the board is
// asked for.
constexpr short FirstSticker = 101;
constexpr int StickerColumns = 3;
constexpr int StickerCount = 9;

QMenu *makeStickerMenu(Painter *board, QWidget *parent)
{
    auto *menu = new QMenu(parent);
    auto *panel = new QWidget;
    auto *grid = new QGridLayout(panel);
    for (int i = 0; i < StickerCount; ++i) {
        const short code = short(FirstSticker + i);
        auto *button = new QToolButton(panel);
        // The scripted drawing finds the buttons by these names, such as sticker-104.
        button->setObjectName(QStringLiteral("sticker-%1").arg(code));
        button->setIcon(QIcon(QStringLiteral(":/images/homework/emoji/%1.svg").arg(code)));
        button->setIconSize({40, 40});
        button->setAutoRaise(true);
        // Index 4, which is sticker 105, lands in row 1 and column 1, both counted from 0.
        grid->addWidget(button, i / StickerColumns, i % StickerColumns);
        QObject::connect(button, &QToolButton::clicked, menu, [board, menu, code] {
            // A click on a widget inside a menu doesn't close the menu as a click on an entry
            // does.
            menu->close();
            board->emojiRequested(code);
        });
    }
    auto *action = new QWidgetAction(menu);
    // The panel has no parent: the action takes it over and deletes it.
    action->setDefaultWidget(panel);
    menu->addAction(action);
    return menu;
}

void chooseBackground(Painter *board, QWidget *parent)
{
    const QString title = QCoreApplication::translate("PictureButtons", "Background");
    const QString path = QFileDialog::getOpenFileName(
        parent, title, usersFolder(QStandardPaths::PicturesLocation),
        QCoreApplication::translate("PictureButtons", "Pictures (*.png *.jpg *.jpeg *.jpe *.bmp)"));
    // Empty when the user cancels, and then the background stays as it is.
    if (path.isEmpty())
        return;
    const std::unique_ptr<QIODevice> file = PictureFile::open(path);
    // The reader doesn't own the file. The file is declared first, so it is destroyed after the
    // reader.
    QImageReader reader(file.get());
    // Has to be set before reading. It turns a photo the way its orientation entry says.
    reader.setAutoTransform(true);
    // A picture that is too large isn't decoded at all. It stays null like one that can't be read,
    // so the check below catches both, and the text tells them apart.
    const bool isTooLarge = PictureFile::hasTooManyPixels(reader);
    const QPixmap picture = isTooLarge ? QPixmap() : QPixmap::fromImageReader(&reader);
    const QString problem = isTooLarge ? QCoreApplication::translate("PictureButtons", "%1 is too large.")
                                       : QCoreApplication::translate("PictureButtons", "%1 isn't a picture.");
    if (picture.isNull())
        QMessageBox::warning(parent, title, problem.arg(path));
    else
        board->skinInfoRequested(QJsonObject(), picture, true);
}

void removeBackground(Painter *board)
{
    // The cast isn't checked at run time, so the board must be a ZelGraphicsView.
    ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(board)->getScene();
    scene->clearSkin();
    board->skinInfoRequested(QJsonObject(), true); // an empty one tells the others
    scene->clearSkin();
}

QMenu *makeBackgroundMenu(Painter *board, QWidget *parent)
{
    auto *menu = new QMenu(parent);
    QAction *none = menu->addAction(QCoreApplication::translate("PictureButtons", "No background"), board,
                                    [board] { removeBackground(board); });
    // Looked up each time the menu opens, as the background may have changed since. The entry is
    // grey while there is none.
    QObject::connect(menu, &QMenu::aboutToShow, none,
                     [none, board] { none->setEnabled(!board->getSkinOriginImage().isNull()); });
    return menu;
}

/** A board comes as a document, anything else is taken for a picture. */
void askForAddress(Painter *board, quint64 userId, QWidget *parent)
{
    constexpr int AddressWidth = 560;
    QInputDialog dialog(parent);
    dialog.setWindowTitle(QCoreApplication::translate("PictureButtons", "Picture or board from an address"));
    dialog.setLabelText(QCoreApplication::translate("PictureButtons", "Address of the picture or board document:"));
    dialog.resize(AddressWidth, dialog.sizeHint().height());
    if (dialog.exec() != QDialog::Accepted || dialog.textValue().isEmpty())
        return;
    // Completes what was typed, for example with a missing scheme.
    const QUrl url = QUrl::fromUserInput(dialog.textValue());
    const QString address = url.toString(QUrl::FullyEncoded);
    // Only the path counts, so a query behind the name doesn't hide the ending: "unit.WBF?x=1" is
    // still a board.
    if (!url.path().endsWith(".wbf", Qt::CaseInsensitive)) {
        board->imageRequested(address);
        return;
    }
    // User 42 gives the key "0-42". An id of 0 stands for whoever is signed in, so the local
    // user's id is taken instead.
    const QString fileKey = QStringLiteral("0-%1").arg(userId != 0 ? userId : Model::getLocalUserId());
    board->loadWbfRequested(fileKey, address, url.fileName());
}

} // namespace

void addPictureButtons(ButtonBar *bar, Painter *board, const BoardPlace &place, QWidget *parent)
{
    // The translation tools can't see a text that arrives in a variable, so each call marks its
    // literal with QT_TRANSLATE_NOOP under the same context.
    const auto text = [](const char *source) { return QCoreApplication::translate("PictureButtons", source); };
    bar->add(PlaceInsertPictures, "pictures", text(QT_TRANSLATE_NOOP("PictureButtons", "Insert pictures")), {}, board,
             &Painter::showInsertImageDialog);
    // The id is copied into the handler, because the place is only a reference and may be gone
    // when the button is clicked.
    bar->add(PlacePictureAddress, "address",
             text(QT_TRANSLATE_NOOP("PictureButtons", "Picture or board from an address")), {}, board,
             [board, userId = place.userId, parent] { askForAddress(board, userId, parent); });
    bar->add(PlaceScreenshot, "screenshot", text(QT_TRANSLATE_NOOP("PictureButtons", "Screenshot")), {}, board,
             [board] { board->cutPictureRequested(); });

    QMenu *stickers = makeStickerMenu(board, parent);
    bar->add(PlaceStickers, "sticker", text(QT_TRANSLATE_NOOP("PictureButtons", "Stickers")), {}, stickers,
             [bar, stickers] {
                 // Looked up at the click, when the bar has long been laid out and the button's
                 // place is known.
                 const QWidget *button = bar->findChild<QWidget *>("sticker");
                 // popup() returns at once, whereas exec() would run an event loop of its own.
                 stickers->popup(button->mapToGlobal(button->rect().bottomLeft()));
             });

    if (place.homework) {
        QAction *background =
            bar->add(PlaceBackground, "background", text(QT_TRANSLATE_NOOP("PictureButtons", "Background")), {}, board,
                     [board, parent] { chooseBackground(board, parent); });
        bar->addMenu(background, makeBackgroundMenu(board, parent));
    }
}
