/*
 * Moves documents between a board and files or the host's bytes. Incoming bytes go through
 * openDocument before readDocument touches the board, so refused ones change nothing there.
 * Reading can run the event loop, in which this object may be destroyed; the code after it
 * therefore checks a QPointer before it uses a member. Content from the host waits in m_waiting
 * while another document is read. On the way out, writeToBytes sorts and writes the items,
 * encipher changes the bytes on request, and replaceFile stores them.
 */
#include "zelx/zelxdatamgr.h"

#include "ZelBaseSupport/zelmsgbox.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandheader.h"
#include "interface/zelmix.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxpixmap.h"

#include <QClipboard>
#include <QDebug>
#include <QFileInfo>
#include <QGuiApplication>
#include <QMutexLocker>
#include <QSaveFile>

#include <algorithm>

ZelXDataMgr::ZelXDataMgr(QObject *parent, ZelGraphicsView *view)
    : QObject(parent)
    , m_scene(qobject_cast<ZelGraphicsScene *>(parent))
    , m_view(view)
{
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] { m_pasteSteps = m_pasteRows = 0; });
}

ZelXDataMgr::~ZelXDataMgr() = default;

void ZelXDataMgr::stopTaskPool()
{
    m_pool.stop();
}

void ZelXDataMgr::removeShape(ZelXShape *shape)
{
    if (!m_reading)
        return;
    // The lists hold plain pointers. A shape that is deleted while the event loop runs must leave
    // them before the reader goes through them again.
    m_reading->shapes.removeAll(shape);
    m_reading->groups.removeAll(shape);
}

void ZelXDataMgr::clearShapes()
{
    if (!m_reading)
        return;
    m_reading->shapes.clear();
    m_reading->groups.clear();
    // Empty lists alone would look like a document of which nothing is read yet, so the clearing
    // is noted separately.
    m_reading->boardCleared = true;
}

ZelMix *ZelXDataMgr::mixService() const
{
    return m_view ? m_view->getMixMngr().data() : nullptr;
}

void ZelXDataMgr::warnOverSize()
{
    qCInfo(logDocuments) << "image is over size";
    if (m_view && m_view->getMsgBoxMngr())
        m_view->getMsgBoxMngr()->showExceedPixmapCount(m_scene ? m_scene->getParentWidget() : nullptr);
}

/** Documents that arrive while one is read come after it, each whole and in their order. */
void ZelXDataMgr::inTurn(std::function<void()> open)
{
    // The second condition keeps the order: between two documents m_reading is null, yet a
    // newcomer must not pass those that still wait.
    if (m_reading || !m_waiting.empty())
        m_waiting.push_back(std::move(open));
    else
        open();
}

void ZelXDataMgr::openNext()
{
    if (m_reading || m_waiting.empty())
        return;
    const std::function<void()> open = std::move(m_waiting.front());
    m_waiting.pop_front();
    // Posted before open runs, because open may destroy this object. Qt then drops the call, and
    // nothing after open touches a member.
    QMetaObject::invokeMethod(this, &ZelXDataMgr::openNext, Qt::QueuedConnection);
    open();
}

bool ZelXDataMgr::canLoad() const
{
    if (!m_view)
        qCInfo(logDocuments) << "load wbf file when view is destoryed";
    else if (m_reading)
        qCInfo(logDocuments) << "another document is being read";
    return m_view && !m_reading;
}

bool ZelXDataMgr::load(QByteArray &data)
{
    // canLoad comes first so that bytes are not unpacked in vain. The overload asks again, since
    // it also takes documents that were opened earlier.
    return canLoad() && load(openDocument(data));
}

bool ZelXDataMgr::load(const OpenedDocument &document)
{
    if (!document || !canLoad())
        return false;
    const QPointer<ZelXDataMgr> self(this);
    m_loading = true;
    m_hasLeftOutItems = false;
    // Adding 0 pixels asks about the board as it is. If that is over the limit already, the
    // document is not read, the user is warned, and the result is still true.
    const bool wasOverSize = isImageOverSize(0.0, 0);
    const bool isLoaded = wasOverSize || readDocument(*document, true);
    if (!self)
        return false;
    if (isLoaded && (wasOverSize || isImageOverSize(0.0, 0))) {
        warnOverSize();
        if (!self)
            return true;
        if (!wasOverSize && m_view)
            m_view->activateWindow();
    }
    m_loading = false;
    return isLoaded;
}

bool ZelXDataMgr::load(QString fileName, bool crypt)
{
    QByteArray bytes;
    if (!readFile(fileName, bytes))
        return false;
    if (crypt && !encipher(mixService(), bytes))
        return false;
    qCInfo(logDocuments) << "load local wbf fileName" << fileName << "fileSize: " << bytes.size();
    return load(bytes);
}

void ZelXDataMgr::setPainterContent(QByteArray &data, bool showProgress)
{
    qCInfo(logDocuments) << (m_view ? m_view->getUid() : 0) << "setPainterContent, data size" << data.size();
    // The caller may change or free its array before the turn comes, so the closure keeps its own.
    const QByteArray document = data;
    inTurn([this, document, showProgress] { replaceContent(document, showProgress); });
}

void ZelXDataMgr::replaceContent(QByteArray data, bool showProgress)
{
    // The board is cleared for the whole class, so only for a document that can take its place.
    const OpenedDocument document = m_scene ? openDocument(data) : nullptr;
    if (!document)
        return;
    // Read before the clearing, because the value put back at the end must describe the board
    // before the replacement.
    const bool wasModified = m_scene->isDataModified();
    m_scene->deleteAllPermanentlyZelx(true, true);
    const QPointer<ZelXDataMgr> self(this);
    readDocument(*document, showProgress);
    if (self && m_scene)
        m_scene->setIsDataModified(wasModified);
}

void ZelXDataMgr::addCleanStackForHomework()
{
    if (!m_scene || !m_scene->isHomework())
        return;
    if (Board::CommandHeader *command =
            Board::createCommand(Board::TypeCleanStack, m_scene, m_scene->getFirstView(), true))
        m_scene->addCommand(command);
}

bool ZelXDataMgr::save(QString fileName, unsigned int flags, bool crypt)
{
    QByteArray bytes;
    writeToBytes(bytes, flags);
    // writeToBytes leaves the array empty without a scene or a view. Bytes here therefore also
    // prove that m_scene was set, which the call after the writing relies on.
    if (bytes.isEmpty() || (crypt && !encipher(mixService(), bytes))) {
        qCInfo(logDocuments) << "no document to save as" << fileName;
        return false;
    }
    {
        QMutexLocker lock(&m_writeLock);
        if (!replaceFile(fileName, bytes))
            return false;
        // Counted under the same lock as the write, and only on success. An autosave queued
        // earlier then finds another number in runSaveJob and drops its older board; after a
        // failed save it may still write.
        ++m_synchronousSaves;
    }
    m_scene->setIsDataModified(false);
    return true;
}

bool ZelXDataMgr::save(QString fileName, QByteArray data)
{
    // That is what a host gets for a board that cannot be stored. The file may hold the last one that could.
    if (data.isEmpty()) {
        qCInfo(logDocuments) << "no document to save as" << fileName;
        return false;
    }
    if (!replaceFile(fileName, data))
        return false;
    if (m_scene)
        m_scene->setIsDataModified(false);
    return true;
}

void ZelXDataMgr::writeToBytes(QByteArray &out, unsigned int flags)
{
    if (!m_scene || !m_scene->getFirstView())
        return;
    QList<ZelXShape *> shapes = m_scene->getAllShapes();
    sortByLayer(shapes);
    writeWbf(shapes, out, m_scene->getFirstView()->getPageNum(), flags, nullptr, false);
}

void ZelXDataMgr::getPainterContent(QByteArray &out)
{
    qCInfo(logDocuments) << (m_view ? m_view->getUid() : 0) << "getPainterContent, data size" << out.size();
    writeToBytes(out, 0);
}

void ZelXDataMgr::getPainterSize(QByteArray &data, double &width, double &height)
{
    width = 0;
    height = 0;
    const OpenedDocument document = openDocument(data);
    if (!document)
        return;
    data = document->data;
    if (!document->hasPageSize()) {
        qCWarning(logDocuments) << "unsupported wbf, version error!";
        return;
    }
    width = document->header.pageWidth;
    // The height spans all pages: 3 pages of 600 give 1800.
    height = document->header.pageHeight * document->header.pageCount;
}

unsigned short ZelXDataMgr::getSkinImageAngle(QByteArray &data)
{
    const OpenedDocument document = m_scene ? openDocument(data) : nullptr;
    if (!document)
        return 0;
    data = document->data;
    // When the background is not taken, a compact document yields the board's present angle and
    // any other yields 0.
    if (!takesBackground(document->header))
        return document->isCompact() ? m_scene->getSkinImageAngle() : 0;
    ZelXPixmap background(m_scene);
    QDataStream stream(document->header.background);
    background.decodeSkin(stream, false);
    return background.getSkinImageAngle();
}

bool ZelXDataMgr::canClose()
{
    if (lessonType() != SavedByUserOnly || !m_scene || !m_view)
        return true;
    // A refusal needs all three: unsaved changes, ownership of the document and a board with
    // something on it.
    return !m_scene->isDataModified() || !m_scene->isWbfOwner() || m_view->isEmpty();
}

void ZelXDataMgr::sortByLayer(QList<ZelXShape *> &shapes)
{
    std::sort(shapes.begin(), shapes.end(), ZelXShape::isBelow);
}

/** The cipher is its own inverse. Runs on the saving thread as well. */
bool ZelXDataMgr::encipher(ZelMix *mix, QByteArray &bytes)
{
    // Nothing to do counts as success: without a service the bytes stay as they are. An empty
    // result for bytes that were not empty is the failure.
    if (!mix || bytes.isEmpty())
        return true;
    bytes = mix->crypt(bytes);
    if (bytes.isEmpty())
        qCWarning(logDocuments) << "the document cannot be enciphered";
    return !bytes.isEmpty();
}

bool ZelXDataMgr::readFile(const QString &fileName, QByteArray &bytes)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly)) {
        qCInfo(logDocuments) << "fail to open file: " << fileName << file.errorString();
        return false;
    }
    qCInfo(logDocuments) << "success to open file: " << fileName;
    bytes = file.readAll();
    if (file.error() != QFile::NoError)
        qCInfo(logDocuments) << "fail to read file: " << fileName << file.errorString();
    // readAll returns what it got even after an error, so only the error state tells whether the
    // file was read whole.
    return file.error() == QFile::NoError;
}

/** Runs on the saving thread as well. */
bool ZelXDataMgr::replaceFile(const QString &fileName, const QByteArray &bytes)
{
    const auto report = [&fileName](const char *problem, const QFileDevice &file) {
        qCInfo(logDocuments) << problem << fileName << file.errorString();
        return false;
    };
    const QFileInfo target(fileName);
    if (target.exists() && !target.isFile()) {
        // A device or pipe would become an ordinary file.
        QFile device(fileName);
        if (!device.open(QIODevice::WriteOnly))
            return report("fail to open file: ", device);
        return (device.write(bytes) == bytes.size() && device.flush()) || report("fail to write file: ", device);
    }
    // QSaveFile writes to a temporary file and puts it in the target's place on commit. Until then
    // the old content stays.
    QSaveFile file(fileName);
    if (!file.open(QIODevice::WriteOnly))
        return report("fail to open file: ", file);
    // After a short write, commit would still replace the good file. It does not notice either when the last bytes,
    // which wait in a buffer, find no room on the disk.
    if (file.write(bytes) != bytes.size() || !file.flush()) {
        report("fail to write file: ", file);
        file.cancelWriting();
        return false;
    }
    return file.commit() || report("fail to write file: ", file);
}
