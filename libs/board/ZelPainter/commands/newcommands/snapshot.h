#pragma once

#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QVector>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

namespace Board {
class CommandDraw;
class CommandHeader;
} // namespace Board

/**
 * The board's command history. Commands made here are applied at once and sent; they enter the undo stack when the
 * channel returns them, so that every board ends with the same order. Owned by the scene, used on the GUI thread only.
 */
class ZELPAINTER_EXPORT Snapshot : public QObject
{
    Q_OBJECT

public:
    Snapshot(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~Snapshot() override;

    /** Applies a command made on this board and sends its record. The history owns it from here on. */
    void addCommand(Board::CommandHeader *command);
    /** Follows a stroke whose start was held back until the gesture was sure. */
    void addCommandDraw(Board::CommandDraw *command);
    /** Announces an item that exists already, as if it were being drawn. */
    Board::CommandDraw *sendShape(ZelXShape *shape, bool pretest);
    void addShapeLibCommand(Board::CommandHeader *command);
    /** Takes a record from the channel. False when it is no command. */
    bool addRemoteCommand(const QByteArray &record, bool isRealTimeData);

    void undo();
    void redo();
    void clearAll();
    /** Ends what a user was doing, as when his right to draw goes. */
    void finishOperate(quint64 userId);

    void deletePretestCmd(const QString &key);
    Board::CommandHeader *getPretestCmd(const QString &key) const;
    ZelXShape *findPretestData(const ZelXUuid &id) const;
    /** Whether a command made here still waits for its own record. */
    bool isAwaitingEcho(const QString &key) const;

public slots:
    void enterClassroomComplete();
    void completeAll();
};
