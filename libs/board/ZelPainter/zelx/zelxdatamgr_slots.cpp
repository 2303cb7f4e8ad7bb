// What the user asks of the board as a whole: open a document, clear it, select and delete everything.

#include "zelx/zelxdatamgr.h"

#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "boardname.h"
#include "multioperate/zelscenecontrol.h"
#include "popups/thememessagebox.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/wbfreader.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QFileInfo>

#include <algorithm>
#include <utility>

namespace {

const char notSupported[] = "ID_datamgr_BlackBoardDocumentNotSupport";
const QString clearDirectlyKey = QStringLiteral("Blackboard/ClearDirectly");

/** False when there is no such window. */
bool bringToFront(QWidget *window)
{
    if (!window)
        return false;
    window->raise();
    window->activateWindow();
    return true;
}

} // namespace

void ZelXDataMgr::slotCopy()
{
    if (m_scene && m_scene->getHasAuthority())
        copyToClipboard();
}

void ZelXDataMgr::slotPaste()
{
    if (m_scene && m_scene->getHasAuthority())
        pasteFromClipboard();
}

void ZelXDataMgr::slotSelectAll()
{
    if (!m_scene || m_scene->mouseGrabberItem() || !m_scene->getHasAuthority())
        return;
    if (m_view && m_view->isPointerDown())
        m_view->clearOperation(); // what is under the pen ends here and is selected, too
    m_scene->selectAllShapesZelx();
    if (ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr)
        control->interruptTool();
}

void ZelXDataMgr::slotDelete()
{
    if (m_scene && m_scene->getHasAuthority())
        m_scene->removeSelectedZelx();
}

void ZelXDataMgr::setAutoSave(bool isAutoSave)
{
    m_autosaveEnabled = isAutoSave;
}

// Clearing

void ZelXDataMgr::slotClear()
{
    if (!m_view || !m_scene)
        return;
    if (!m_scene->getHasAuthority() || bringToFront(m_clearBox))
        return;
    const bool isHomework = m_view->isForHomework();
    const bool canBeSwitchedOff = !isHomework && (!m_asksForPages || m_view->getPageNum() == 1);
    const bool isSwitchedOff =
        canBeSwitchedOff && ZelSettings::instance()->getSetting(clearDirectlyKey, false).toBool();
    if (isSwitchedOff || (isHomework && m_view->isEmpty()) || BoardName::isDesktop(m_scene->getName()))
        clearBoard();
    else
        ask(isHomework ? "ID_datamgr_IsRemoveAll" : "ID_datamgr_IsRemoveAllOnBlackboard", canBeSwitchedOff,
            [this] { clearBoard(); });
}

void ZelXDataMgr::clearBoard()
{
    const QPointer<ZelXDataMgr> self(this);
    m_view->clearForAll();
    if (self)
        emit signalClearBoard();
}

void ZelXDataMgr::deleteAfterQuestion(const QList<ZelXShape *> &items, const std::function<void()> &deleteItems)
{
    const auto isOutOfSight = [seen = m_view->getVisibleSceneRect()](ZelXShape *item) {
        return item->canDelete() && !item->getSceneRect().intersects(seen);
    };
    if (!m_asksForPages || std::none_of(items.begin(), items.end(), isOutOfSight))
        deleteItems();
    else if (!bringToFront(m_clearBox))
        ask("ID_datamgr_IsRemoveSelectedOnPages", false, deleteItems);
}

void ZelXDataMgr::ask(const char *textId, bool canBeSwitchedOff, const std::function<void()> &then)
{
    const QString title = ZelUtils::getMessageBoxTitle(QMessageBox::Question);
    const QString text = qtTrId(textId);
    const auto buttons = ZelMessageBox::Yes | ZelMessageBox::No;
    if (m_view->isInClassroom())
        m_clearBox = ThemeMessageBox<0>::createBox(m_view, title, text, buttons, ZelMessageBox::Yes, nullptr);
    else
        m_clearBox = ThemeMessageBox<1>::createBox(m_view, title, text, buttons, ZelMessageBox::Yes, nullptr);
    if (ZelGraphicsView::isElectronicMode())
        m_clearBox->setShowPositionType(1);
    QPointer<QCheckBox> never;
    if (canBeSwitchedOff) {
        never = new QCheckBox(qtTrId("ID_DoNotShowAgain"));
        m_clearBox->setCheckBox(never);
    }
    connect(m_clearBox, &ZelMessageBox::buttonClicked, this, [this, never, then](ZelMessageBox::StandardButton answer) {
        m_clearBox = nullptr;
        if (answer == ZelMessageBox::Cancel)
            return; // closed without an answer
        if (never && never->isChecked())
            ZelSettings::instance()->setSetting(clearDirectlyKey, true);
        // The right to draw may have gone while the question was open.
        if (answer == ZelMessageBox::Yes && m_view && m_scene && m_scene->getHasAuthority())
            then();
    });
    m_clearBox->open();
}

bool ZelXDataMgr::isAskingToClear() const
{
    return m_clearBox;
}

void ZelXDataMgr::clearWidget()
{
    if (m_clearBox)
        std::exchange(m_clearBox, nullptr)->deleteLater();
}

// Opening. Nothing changes before a document has proved to be one and the user has chosen.

/** Cancel when the user closes the question. An empty board needs none. */
int ZelXDataMgr::askClearBeforeOpen()
{
    if (!m_view)
        return ZelMessageBox::Yes;
    // Whoever writes on at once when the dialog has closed keeps this stroke.
    if (m_view->isEmpty())
        return m_view->isOperating() ? ZelMessageBox::No : ZelMessageBox::Yes;
    return ThemeMessageBox<0>::question(m_view, ZelUtils::getMessageBoxTitle(QMessageBox::Question),
                                        qtTrId("ID_zelfiledialog_IsClearBoardContent"),
                                        ZelMessageBox::Yes | ZelMessageBox::No, ZelMessageBox::Yes);
}

void ZelXDataMgr::slotOpen()
{
    if (!m_scene || !m_view || !m_scene->getHasAuthority() || bringToFront(m_openDialog))
        return;
    m_openDialog = new QFileDialog(m_view, QStringLiteral("Open File"), m_scene->getFolderToOpen(),
                                   qtTrId("ID_datamgr_FilterWbf"));
    m_openDialog->setAttribute(Qt::WA_DeleteOnClose);
    m_openDialog->setFileMode(QFileDialog::ExistingFile);
    connect(m_openDialog, &QFileDialog::fileSelected, this, &ZelXDataMgr::openChosenFile, Qt::QueuedConnection);
    m_openDialog->open();
}

void ZelXDataMgr::openChosenFile(const QString &fileName)
{
    // The right to draw may have gone while the user was choosing.
    if (!m_scene || !m_scene->getHasAuthority() || !isBoardFile(fileName))
        return;
    const QPointer<ZelXDataMgr> self(this);
    const OpenedDocument document = readAcceptedFile(fileName);
    if (!document || !self)
        return;
    const int answer = askClearBeforeOpen();
    if (!self || answer == ZelMessageBox::Cancel)
        return;
    prepareToOpen(fileName, document, answer == ZelMessageBox::Yes);
    onOpenWbfFile(fileName, true);
}

/** By its name. Tells the user when it is none. */
bool ZelXDataMgr::isBoardFile(const QString &fileName)
{
    if (QFileInfo(fileName).suffix().compare(QLatin1String("wbf"), Qt::CaseInsensitive) == 0)
        return true;
    refuseFile("ID_datamgr_FileFormatNotSupport");
    return false;
}

/** Null when these bytes are no document, after a message to the user. */
ZelXDataMgr::OpenedDocument ZelXDataMgr::acceptContent(const QByteArray &content)
{
    const OpenedDocument document = openDocument(content);
    if (!document)
        refuseFile(notSupported);
    return document;
}

ZelXDataMgr::OpenedDocument ZelXDataMgr::readAcceptedFile(const QString &fileName)
{
    QByteArray content;
    readFile(fileName, content);
    return acceptContent(content);
}

void ZelXDataMgr::prepareToOpen(const QString &fileName, const OpenedDocument &document, bool clearsBoard)
{
    m_preparedFiles.append({fileName, document, clearsBoard});
}

/** Without a document when the file was not prepared. */
ZelXDataMgr::PreparedFile ZelXDataMgr::takePreparedFile(const QString &fileName)
{
    const auto file = std::find_if(m_preparedFiles.begin(), m_preparedFiles.end(),
                                   [&fileName](const PreparedFile &file) { return file.name == fileName; });
    return file == m_preparedFiles.end() ? PreparedFile() : m_preparedFiles.takeAt(file - m_preparedFiles.begin());
}

void ZelXDataMgr::onOpenWbfAccept(QString fileName)
{
    QMetaObject::invokeMethod(
        this, [this, fileName] { onOpenWbfFile(fileName, true); }, Qt::QueuedConnection);
}

void ZelXDataMgr::onOpenWbfFile(QString fileName)
{
    onOpenWbfFile(fileName, true);
}

void ZelXDataMgr::onOpenWbfFile(QString fileName, bool updateRecentPath)
{
    if (!fileName.isEmpty())
        inTurn([this, fileName, updateRecentPath] { openWbfFile(fileName, updateRecentPath); });
}

void ZelXDataMgr::openWbfFile(const QString &fileName, bool updateRecentPath)
{
    const int folderLength = fileName.lastIndexOf(QLatin1Char('/')) + 1;
    if (updateRecentPath && folderLength > 0)
        ZelSettings::instance()->setUploadFilesPath(fileName.left(folderLength));

    const QPointer<ZelXDataMgr> self(this);
    PreparedFile prepared = takePreparedFile(fileName);
    if (!isBoardFile(fileName))
        return;
    if (!prepared.document)
        prepared.document = readAcceptedFile(fileName);
    if (!self || !prepared.document || !m_view)
        return;
    showDocument(prepared.document, prepared.clearsBoard,
                 {ZelGraphicsScene::SourceLocalFile, QStringLiteral("0"), fileName, QFileInfo(fileName).fileName(),
                  m_view->getUid()});
}

/** The class hears of the document once it is on the board. */
void ZelXDataMgr::showDocument(const OpenedDocument &document, bool clearsBoard, const Origin &origin)
{
    const QPointer<ZelXDataMgr> self(this);
    if (!m_scene || !m_view)
        return;
    if (clearsBoard)
        m_view->deleteAllPermanently(true);
    if (isImageOverSize(0.0, 0)) {
        // Nothing would be read, and the board would still go by the document's name.
        warnOverSize();
        return;
    }
    const bool isAlone = m_view->isEmpty();
    const QRectF pagesBefore = m_scene->sceneRect();
    const bool isLoaded = load(document);
    if (!self || !m_scene || !m_view)
        return;
    if (!isLoaded) {
        refuseFile(notSupported);
        return;
    }
    const bool hasLeftOutItems = m_hasLeftOutItems;
    // Another board than the one in the file must not take its place unasked.
    const WbfHeader &header = document->header;
    const bool isOnBackground = header.hasBackground() || m_scene->getSkin();
    const bool isWhole = !hasLeftOutItems && (takesBackground(header) || !isOnBackground);
    const bool isTheFile = isAlone && isWhole && origin.source == ZelGraphicsScene::SourceLocalFile;
    m_view->setFileName(isTheFile ? origin.location : QString());
    // What is sent anew away from a class would be there twice after the return.
    const bool isLoneSlide = m_view->isCoursewareCached() && !PresentClass::exists();
    const bool hasOtherPages = pagesBefore != m_scene->sceneRect() && (m_scene->isOnline() || isLoneSlide);
    if (hasOtherPages && !isAlone)
        sendAnew();
    else if (hasOtherPages && !takesBackground(header))
        m_scene->sendToldSkin();
    if (!self || !m_scene || !m_view)
        return;
    m_scene->addWbfOwner(0, origin.ownerId, origin.name);
    m_scene->sendWbfInfo(ZelGraphicsScene::WbfFileSourse(origin.source), origin.key, origin.location, origin.name);
    // The next save would lose what was left out.
    if (self && hasLeftOutItems)
        warnOfProblem();
}

/**
 * Classes and slides keep all places as shares of the whole board. Boards that come late, and slides that are shown
 * again, would have what was sent before the pages changed in another form.
 */
void ZelXDataMgr::sendAnew()
{
    const QPointer<ZelXDataMgr> self(this);
    const double shownPage = m_view->getCurrentTargetPageIndex();
    const bool wasModified = m_scene->isDataModified();
    QByteArray content;
    writeToBytes(content, 0);
    const OpenedDocument document = openDocument(content);
    if (!document)
        return;
    const ZelGraphicsScene::WbfOwner owner = m_scene->getWbfOwner();
    m_view->deleteAllPermanently(true);
    m_scene->setWbfOwner(owner); // what comes now is the same as before
    if (!m_scene->isOnline())
        m_scene->sendOwnSkin(); // a clear tells only a class of it
    putOnBoard(*document, false);
    if (!self || !m_scene || !m_view)
        return;
    m_scene->setIsDataModified(wasModified);
    m_view->turnToPage(shownPage, false, false);
}

void ZelXDataMgr::warnOfProblem()
{
    if (m_view && m_view->getMsgBoxMngr())
        m_view->getMsgBoxMngr()->showFileEncounteredProblem(m_scene ? m_scene->getParentWidget() : nullptr);
}

void ZelXDataMgr::refuseFile(const char *textId)
{
    const QPointer<ZelGraphicsView> view = m_view;
    ThemeMessageBox<0>::information(m_scene ? m_scene->getParentWidget() : nullptr,
                                    ZelUtils::getMessageBoxTitle(QMessageBox::Information), qtTrId(textId),
                                    ZelMessageBox::Ok, ZelMessageBox::NoButton);
    if (view)
        view->activateWindow();
}
