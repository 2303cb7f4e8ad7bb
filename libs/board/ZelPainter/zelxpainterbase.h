#pragma once

#include "zelpainter.h"

#include <QStringList>

class ZelXPainter;

/** What a host asks of both kinds of boards at once. There are no objects of this class. GUI thread only. */
class ZELPAINTER_EXPORT ZelXPainterBase : public ZelPainter
{
public:
    ZelXPainterBase() = delete;

    /** A new X board. In a class all of them have its device code: a host that shows several makes them itself. */
    static ZelXPainter *factoryNew(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                   BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode);
    /** Whether X boards are the ones in use. */
    static bool usingNewBlackBoard();
    /** In the board of each kind that had the focus last. */
    static void undoInLastFocusPainter();
    static void redoInLastFocusPainter();
    // One value for all boards.
    static void setElectronicMode(bool on);
    static bool isElectronicMode();
    static void setPainterCursorScale(double x, double y);

    // The records of small boards, which need not be open.
    static bool hasMoleData(const QString &path);
    static void clearRemoteData(const QString &path);
    /** From now on what the class does on the path reaches this program. */
    static void regMolePath(const QString &path);
    /** Forgets what was made offline, on all paths. */
    static void clearLocalFootpath();
    /** Empties the boards of these paths, for the whole class if there is one. */
    static void clearFootpath(const QStringList &paths);
};
