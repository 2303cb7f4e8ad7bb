#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QString>
#include <QThread>

#include <memory>

class AsyncOperatePainter;
class OffscreenBoard;

/**
 * Makes files of small boards that nobody has to see: pictures, recordings, and copies in the user's cloud folder. One
 * for the process. Its calls return at once and come from any thread; a file that exists is left as it is.
 */
class ZELPAINTER_EXPORT ZelPainterMngr : public QObject
{
    Q_OBJECT

public:
    static ZelPainterMngr *getInstance();

    void savePngFromSmallBlackboard(const QString &pngPath, const QList<QByteArray> &moleData);
    /** A recording of the board, which plays it step by step. */
    void saveWbsFromSmallBlackboard(const QString &path, const QList<QByteArray> &moleData);
    /** The size of the boards that are asked for from now on. */
    void changeTotalPageCount(int width, int height, int pageNum);
    /** Makes the file, by its suffix, and puts it into the folder of the cloud. */
    void uploadSmallBlackboardToCloud(quint64 folderId, const QString &filePath, const QList<QByteArray> &moleData);
    /** How many of the files asked for are still to be made. A program that ends drops them. */
    int filesLeft() const;

private:
    ZelPainterMngr();
    ~ZelPainterMngr() override;
    /** The board is a widget and the thread may be busy with a file, so both end while the application lives. */
    void end();

    std::unique_ptr<OffscreenBoard> m_board;
    QPointer<AsyncOperatePainter> m_painter;
    QThread m_thread;
};
