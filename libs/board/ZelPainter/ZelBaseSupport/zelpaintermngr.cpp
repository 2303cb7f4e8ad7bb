/*
 * Hands requests for files to an AsyncOperatePainter in a thread of its own, by emitting that
 * object's signals. The offscreen board is made before the painter, which holds a plain pointer to
 * it, and has to outlive it.
 */
#include "ZelBaseSupport/zelpaintermngr.h"

#include "ZelBaseSupport/asyncoperatepainter.h"
#include "zelpainterlog.h"

#include <QCoreApplication>
#include <QDebug>

ZelPainterMngr *ZelPainterMngr::getInstance()
{
    static ZelPainterMngr manager;
    return &manager;
}

ZelPainterMngr::ZelPainterMngr()
    : m_board(std::make_unique<OffscreenBoard>())
    , m_painter(new AsyncOperatePainter(m_board.get()))
{
    // Runs while the application is being destroyed, which is earlier than the destructor of the
    // static manager. The lambda captures nothing because Qt takes a plain function pointer here.
    qAddPostRoutine([] { getInstance()->end(); });
    m_painter->moveToThread(&m_thread);
    // The painter has already moved, so init runs in the new thread.
    connect(&m_thread, &QThread::started, m_painter, &AsyncOperatePainter::init);
    connect(&m_thread, &QThread::finished, m_painter, &QObject::deleteLater);
    m_thread.start();
}

ZelPainterMngr::~ZelPainterMngr() = default;

void ZelPainterMngr::end()
{
    m_thread.quit();
    // Once this returns, the painter has been deleted with its thread and the board can go.
    // m_painter is then null, so later requests do nothing and filesLeft answers 0.
    m_thread.wait();
    m_board.reset();
}

void ZelPainterMngr::savePngFromSmallBlackboard(const QString &pngPath, const QList<QByteArray> &moleData)
{
    qCInfo(logDocuments) << "start to save png data : " << pngPath << moleData.size();
    if (m_painter)
        emit m_painter->addData(pngPath, moleData);
}

void ZelPainterMngr::saveWbsFromSmallBlackboard(const QString &path, const QList<QByteArray> &moleData)
{
    // The same request as for a picture; the path's suffix makes the difference.
    savePngFromSmallBlackboard(path, moleData);
}

void ZelPainterMngr::changeTotalPageCount(int width, int height, int pageNum)
{
    if (m_painter)
        emit m_painter->changeSize(width, height, pageNum);
}

void ZelPainterMngr::uploadSmallBlackboardToCloud(quint64 folderId, const QString &filePath,
                                                  const QList<QByteArray> &moleData)
{
    if (m_painter)
        emit m_painter->addCloudData(folderId, filePath, moleData);
}

int ZelPainterMngr::filesLeft() const
{
    return m_painter ? m_painter->filesLeft() : 0;
}
