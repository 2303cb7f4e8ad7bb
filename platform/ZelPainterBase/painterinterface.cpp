/*
 * Gives each operation of a board a body, so that a board class overrides just what it supports
 * and a host can call the rest without harm. Setters and commands here do nothing, and getters
 * return false, zero, null or an empty value. The exceptions are canTurnPage(), which says yes,
 * and the business type, which is really stored. A caller therefore cannot tell an operation that
 * is not offered from one that found nothing, and must be ready for null pointers and untouched
 * output arguments.
 */
#include "ZelPainterBase/painterinterface.h"

namespace ZelPainterBase {

// Only the parent is used. The page sizes, the count and the other values are not kept, so a
// board's own constructor has to store them.
ZelPainter::ZelPainter(QWidget *parent, double, double, int, BoardResizeMode, bool, unsigned char)
    : QGraphicsView(parent)
{
    // The static makes the lambda run once, when the first board is built, and not again for later
    // ones.
    static const bool registered = [] {
        // They travel in queued signals.
        qRegisterMetaType<LineStyle>("LineStyle");
        qRegisterMetaType<EraserType>("EraserType");
        qRegisterMetaType<ShapeType>("ShapeType");
        // A queued connection looks a type up by the text in the signature, so this string must
        // match the spelling used there, scope included.
        qRegisterMetaType<PaintMode>("Board::PaintMode");
        return true;
    }();
    Q_UNUSED(registered)
    // Widget sizes and viewport sizes are both divided by scene sizes: a frame would make them differ.
    setFrameShape(QFrame::NoFrame);
}

ZelPainter::~ZelPainter() = default;

void ZelPainter::setCurrentDrawMode() {}

// The default passed in is not handed back: asking with a default of 5 gives an invalid QVariant,
// whose toInt() is 0. An override has to honour the default itself.
QVariant ZelPainter::getSetting(const QString &, const QVariant &)
{
    return {};
}

void ZelPainter::setSetting(const QString &, const QVariant &) {}

// The one yes/no answer in these bodies that is true: turning pages is allowed unless a board
// forbids it.
bool ZelPainter::canTurnPage()
{
    return true;
}

// An override must call this one too. getBusinessType() is not virtual and reads the field set
// here, so it would otherwise go on returning the old type.
void ZelPainter::setBusinessType(int type)
{
    m_businessType = type;
}

void ZelPainter::setFileInfo(const MoleFileInfo &, bool) {}
// Leaves the argument as it came, so the caller sees its own earlier contents.
void ZelPainter::getFileInfo(MoleFileInfo &) {}
void ZelPainter::setAutosaveFile() {}
void ZelPainter::setCustomStyleSheet(QString) {}

int ZelPainter::getModifiedCount()
{
    return 0;
}

// The colour is invalid rather than black, which isValid() tells.
QColor ZelPainter::getTextColor()
{
    return {};
}

int ZelPainter::getTextSize()
{
    return 0;
}

void ZelPainter::setCanScroll(bool) {}

bool ZelPainter::isOnline()
{
    return false;
}

void ZelPainter::clearPptMoleCacheDir() {}
void ZelPainter::clearPaths() {}
void ZelPainter::loadPptCacheMoleData(QString) {}

QString ZelPainter::createPptMoleDataDir(QString)
{
    return {};
}

void ZelPainter::setHomeSoundRecodPlay(bool) {}
void ZelPainter::clearQuene() {}

// Null unless a board overrides it, so test the result before use.
PaintParam *ZelPainter::getPaintParam()
{
    return nullptr;
}

void ZelPainter::setEnableTwoFingerSelect(bool) {}
void ZelPainter::drawGeometry(const ZelXGesturePoint &) {}

QString ZelPainter::functionTest(QString, QJsonObject)
{
    return {};
}

bool ZelPainter::hasOperate(QPoint)
{
    return false;
}

std::vector<int> ZelPainter::getVisibleMenuItems()
{
    return {};
}

bool ZelPainter::isShowMenu()
{
    return false;
}

// A null rectangle, which contains no point.
QRect ZelPainter::getMenuItemsScreenRect()
{
    return {};
}

bool ZelPainter::getHasAuthority()
{
    return false;
}

void ZelPainter::setViewRect(QRectF) {}
void ZelPainter::setIsWbfEditorPreview(bool) {}

bool ZelPainter::isWbfOwner()
{
    return false;
}

QString ZelPainter::getRecentPath()
{
    return {};
}

void ZelPainter::deleteAllPermanently(bool) {}

QColor ZelPainter::getBackgroundColor()
{
    return {};
}

bool ZelPainter::savePngFileAndSkin(QString)
{
    return false;
}

// The pixmap is not filled. This overload has no result that would tell the caller so.
void ZelPainter::savePngFile(QPixmap &) {}

// False means that no file was written. A class that overrides one overload of savePngFile hides
// the others for calls made on its own type, unless it brings them in with a using declaration.
bool ZelPainter::savePngFile(QString, QPixmap)
{
    return false;
}

bool ZelPainter::savePngFile(QString, QColor, QStringList)
{
    return false;
}

bool ZelPainter::savePdfFile(QString, QColor)
{
    return false;
}

// A null image: test isNull() before scaling or saving it.
QImage ZelPainter::getImageFromView(QColor, QString, int)
{
    return {};
}

int ZelPainter::getValidScenePageNumber()
{
    return 0;
}

void ZelPainter::changePreviewTotalPageNum(int) {}
void ZelPainter::clearWidget() {}

// Empty braces give the enumeration's zero value, whichever mode that is, and not the mode given
// to the constructor.
BoardResizeMode ZelPainter::getResizeMode()
{
    return {};
}

void ZelPainter::setResizeMode(BoardResizeMode) {}
void ZelPainter::resetRotateAngle(double) {}

// Zero, not 1, so this is no neutral factor. Code that divides by the scale needs a board that
// overrides this and getYScale().
double ZelPainter::getXScale()
{
    return 0;
}

double ZelPainter::getYScale()
{
    return 0;
}

void ZelPainter::setWatchSize(QSizeF) {}

bool ZelPainter::isOperatorVisible()
{
    return false;
}

void ZelPainter::setOperatorVisible(bool) {}

bool ZelPainter::isContentChanged()
{
    return false;
}

bool ZelPainter::isDataModifiedNotice()
{
    return false;
}

void ZelPainter::setDataModifiedNotice(bool) {}

bool ZelPainter::hasPixmapItem()
{
    return false;
}

void ZelPainter::setInClassroom(bool) {}

bool ZelPainter::isInClassroom()
{
    return false;
}

Board::WbfSaveMode ZelPainter::getWbfSaveMode()
{
    return {};
}

void ZelPainter::setWbfSaveMode(Board::WbfSaveMode) {}
void ZelPainter::updateCurrentPage() {}
// Appends and clears nothing, so the array keeps what the caller had in it.
void ZelPainter::getBlackBoardWbfData(QByteArray &, unsigned int) {}
void ZelPainter::showBlackBoardMessageTypeTips(uchar) {}
// The flag behind the third argument is not written, even when the pointer is set. A caller should
// give its bool a value first, or it reads an undefined one.
void ZelPainter::setBoardToolNew(const BoardToolBase *, bool, bool *) {}

BoardToolPen *ZelPainter::getCurrentDrawTool()
{
    return nullptr;
}

void ZelPainter::setCurrentDrawTool(BoardToolPen *) {}

// Null stands for no tool at all, which differs from a tool in ModeView. BoardToolBase::equal()
// accepts null as its argument, but it cannot be called on null.
BoardToolBase *ZelPainter::getBoardToolNew()
{
    return nullptr;
}

void ZelPainter::setBoardUseType(BoardUseType) {}
void ZelPainter::setHomewrokIsTeacher(bool) {}

BoardUseType ZelPainter::getBoardUseType()
{
    return {};
}

void ZelPainter::setParentWidgetIsPdf(bool) {}

bool ZelPainter::getParentWidgetIsPdf()
{
    return false;
}

void ZelPainter::setParentWidgetScroolValue(int) {}

int ZelPainter::getParentWidgetScroolValue()
{
    return 0;
}

bool ZelPainter::isOnPinch()
{
    return false;
}

void ZelPainter::addClearAllShortcutKey() {}
void ZelPainter::setEraserGestureProxy(QWidget *) {}
void ZelPainter::removeEraserGestureProxy() {}

bool ZelPainter::isEditingText()
{
    return false;
}

void ZelPainter::setLineParam(LineParam, bool) {}

LineParam ZelPainter::getLineParam()
{
    return {};
}

// The zero value of the enumeration. It is not linked to setPaintMode(), which stores nothing
// here.
Board::PaintMode ZelPainter::getPaintMode()
{
    return {};
}

void ZelPainter::setPaintMode(Board::PaintMode) {}
// Both forms are virtual and independent: overriding this one does not redirect the one with a
// key.
void ZelPainter::setClassroomInfo(const QMap<QString, QVariant> &) {}
void ZelPainter::setClassroomInfo(const QString &, const QMap<QString, QVariant> &) {}
void ZelPainter::setRatio(double) {}
void ZelPainter::resetRatio() {}
void ZelPainter::slotSwitchSelectAndViewMode() {}
void ZelPainter::slotUndo() {}
void ZelPainter::slotRedo() {}
void ZelPainter::slotLayerUp() {}
void ZelPainter::slotLayerDown() {}
void ZelPainter::slotLayerTop() {}
void ZelPainter::slotLayerBottom() {}

// The page count, width and height are all 0 here, although the constructor was given real ones.
// Check them before dividing by them.
int ZelPainter::getPageNum()
{
    return 0;
}

int ZelPainter::getPageWidth()
{
    return 0;
}

int ZelPainter::getPageHeight()
{
    return 0;
}

// Default arguments belong to the type of the pointer, not to the override. Through a ZelPainter
// pointer, turnToPage(3) always means send = false and animate = true, so overrides should repeat
// the same defaults.
void ZelPainter::turnToPage(double, bool, bool) {}
void ZelPainter::changeTotalPageCount(int, int, int) {}
void ZelPainter::gotoNextStep() {}
void ZelPainter::gotoPrevStep() {}
void ZelPainter::resetVisibleRect() {}
void ZelPainter::slotKnobLeft() {}
void ZelPainter::slotKnobRight() {}
void ZelPainter::cancelSelectedData() {}
void ZelPainter::cutPictureRequested(bool) {}
void ZelPainter::cancelPictureRequested() {}
void ZelPainter::clearRequested() {}
void ZelPainter::deleteRequested() {}
void ZelPainter::skinInfoRequested(QJsonObject, bool, bool) {}
void ZelPainter::skinInfoRequested(QJsonObject, QPixmap, bool, bool) {}

QPixmap ZelPainter::getSkinOriginImage()
{
    return {};
}

quint16 ZelPainter::getSkinImageAngle()
{
    return 0;
}

// The document is neither read nor changed.
quint16 ZelPainter::getSkinImageAngle(QByteArray &)
{
    return 0;
}

QJsonObject ZelPainter::getSkinInfo()
{
    return {};
}

void ZelPainter::aVRequested(QJsonObject) {}

// In all the overloads of this name false means that no picture was put on the board. The argument
// types choose the overload: a file name, a pointer to a pixmap, a pixmap with a point, a pixmap
// with a source, or a list of names and sizes.
bool ZelPainter::imageRequested(QString, bool)
{
    return false;
}

bool ZelPainter::imageRequested(QPixmap *, bool, QString, bool)
{
    return false;
}

// The point is passed by reference and stays as it was.
bool ZelPainter::imageRequested(QPixmap &, QPointF &, double, QString, bool)
{
    return false;
}

bool ZelPainter::imageRequested(QPixmap &, PixmapSource, QString, bool)
{
    return false;
}

bool ZelPainter::imageRequested(std::vector<std::pair<QString, QSize>>)
{
    return false;
}

bool ZelPainter::imageCameraRequested(QPixmap &, bool)
{
    return false;
}

void ZelPainter::emojiRequested(short) {}
void ZelPainter::showInsertImageDialog() {}
void ZelPainter::showImageAboveMaxImagePixelLimitDialog() {}
void ZelPainter::showCopyItemMaxCountLimitDiaLog() {}
void ZelPainter::showLoadDialog() {}
void ZelPainter::loadWbfRequested(qulonglong, QString, bool) {}
void ZelPainter::loadWbfRequested(QString, QString, QString, bool) {}
void ZelPainter::turnToPrevPage() {}
void ZelPainter::turnToNextPage() {}
void ZelPainter::turnToPageRequested(double) {}

// The index is a double, as in turnToPage(), so a caller should not assume a whole number.
double ZelPainter::getCurrentPageIndex()
{
    return 0;
}

double ZelPainter::getCurrentTargetPageIndex()
{
    return 0;
}

double ZelPainter::currentPageIndexRequested()
{
    return 0;
}

void ZelPainter::setPainterEnable(bool) {}
void ZelPainter::autosaveWbf(bool) {}
void ZelPainter::loadAutosavedWbf() {}
void ZelPainter::onOpenImageFiles(QStringList) {}
void ZelPainter::onOpenWbfAccept(QString) {}
void ZelPainter::stopGrabImage() {}

bool ZelPainter::isDownloadingPixmap()
{
    return false;
}

int ZelPainter::getCurrentLineWidth()
{
    return 0;
}

QColor ZelPainter::getCurrentLineColor()
{
    return {};
}

void ZelPainter::setLineParameter(int, QColor) {}
void ZelPainter::createShape(int, int, int) {}
void ZelPainter::startDrawLine(QPoint) {}
void ZelPainter::processDrawLine(QPoint) {}
void ZelPainter::finishDrawLine(QPoint) {}
void ZelPainter::startDrawArc(QPoint, double, double, double) {}
void ZelPainter::processDrawArc(double) {}
void ZelPainter::finishDrawArc(double, bool, QPoint, double) {}
void ZelPainter::clearSelectedItems() {}
void ZelPainter::setShowMenuWhenInsertText(bool) {}
void ZelPainter::insertText(QPoint) {}
void ZelPainter::setVisibleSceneRect(QRectF, bool) {}

// False reads as having content, though nothing is held here. A board has to override this before
// a host can rely on it.
bool ZelPainter::isEmpty()
{
    return false;
}

void ZelPainter::pausePlayingAudio() {}

QJsonArray ZelPainter::getAudioData()
{
    return {};
}

QJsonArray ZelPainter::getVedioData()
{
    return {};
}

void ZelPainter::setCanDeleteHomeworkGradeIcon(bool) {}
// None of the four counts is set. Start them at 0 before the call, or they hold whatever was
// there.
void ZelPainter::getHomeworkGrade(int &, int &, int &, int &) {}
void ZelPainter::answerHomeworkFileInfo(QJsonObject, bool) {}

int ZelPainter::getCountPixmapTask()
{
    return 0;
}

void ZelPainter::finishOperate(quint64) {}

bool ZelPainter::isShowClearPromt()
{
    return false;
}

void ZelPainter::setIsOnline(bool) {}
void ZelPainter::setIsSupportUnlock(bool) {}

bool ZelPainter::isDataChanged()
{
    return false;
}

void ZelPainter::setIsDataChanged(bool) {}
void ZelPainter::initName(QString, BoardType, bool) {}

QString ZelPainter::getName()
{
    return {};
}

void ZelPainter::setSceneName(const QString &) {}

int ZelPainter::unRegMoleCallback()
{
    return 0;
}

// The output keeps its old contents, so an empty array passed in comes back empty.
void ZelPainter::getPainterContent(QByteArray &) {}
void ZelPainter::setPainterContent(QByteArray &, bool) {}
void ZelPainter::initContent(QByteArray &) {}
void ZelPainter::clearLocalContent() {}
void ZelPainter::clearRemoteData() {}
void ZelPainter::clearRemoteCacheData() {}
void ZelPainter::loadRemoteData(bool) {}
void ZelPainter::regRemoteData(const QString &) {}
void ZelPainter::stopRecvData() {}

// The answer is no by default, so a host that waits for a yes needs a board that overrides this.
bool ZelPainter::canClose()
{
    return false;
}

void ZelPainter::disableTabletPenRightButton() {}

bool ZelPainter::isImageOverSize(double, unsigned int)
{
    return false;
}

// This overload is given the bytes, the next one a mode instead. Both report failure here and
// touch no file.
bool ZelPainter::save(QString, QByteArray)
{
    return false;
}

bool ZelPainter::save(QString, unsigned int)
{
    return false;
}

void ZelPainter::setIsShowModal(bool) {}

// Null here, just as getBoardToolNew() returns.
BoardToolBase *ZelPainter::getBoardToolNewSelected()
{
    return nullptr;
}

void ZelPainter::openFile(QString, bool) {}
void ZelPainter::warningPixmapTask() {}
void ZelPainter::warningTaskGrade() {}
void ZelPainter::warningAudio() {}
void ZelPainter::warningVedio() {}
// Remembers nothing: a board that saves itself has to keep the flag and check it.
void ZelPainter::setStopSaveWbf(bool) {}

} // namespace ZelPainterBase
