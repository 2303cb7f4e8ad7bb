#pragma once

#include "ZelPainterBase/painterinterface.h"
#include "zelx/zelxtypes.h"

#include <functional>

class RulerGaugeToolWidget;

/** Which board of the classroom a window shows. */
struct BoardPlace
{
    QString name = "bb";
    unsigned char deviceCode = 1; // tells the items of this board from those of others
    bool online = false;          // shares its strokes with other boards
    bool homework = false;        // done outside the class, by a student
    quint64 userId = 0;           // whose board it is; 0 = whoever is signed in
    bool isXBoard = false;        // the second kind of board widget
    BoardType type = BoardClassroom;
    ZelPainterBase::ZelPainter *smallBoard = nullptr; // shows the same, and outlives this one
    QString title = {};                               // of the window; as a rule it says which kind of board it is
    bool hasSlides = false;                           // lies over the slides of a courseware
    int keptAs = 0; // by this number the next start finds the board; 0 = it is not kept
};

/**
 * A board that is ready to be drawn on. All that the host knows of it is its interface. Before a document comes, which
 * may take the place of what is there, the board asks whether it may.
 */
ZelPainterBase::ZelPainter *makeBoard(
    QWidget *parent, const BoardPlace &place, const std::function<bool()> &mayOpen = [] { return true; });

/** The measuring tools of the same user, to be laid over the board. */
RulerGaugeToolWidget *makeMeasuringTools(QWidget *parent, const BoardPlace &place);

/** Takes a shared board off the class or brings it back; then it gets everything that the class has drawn. */
void setOnline(ZelPainterBase::ZelPainter *board, RulerGaugeToolWidget *tools, bool online);

/** Whether the homework on the board is marked here, and not written. */
void setMarking(ZelPainterBase::ZelPainter *board, bool on);
/** In class only teachers take back steps. Whoever does homework alone takes back his own. */
bool mayUndoHomework(ZelPainterBase::ZelPainter *board);

/** What a board has besides its items. Their places are shares of the whole board, so they mean its pages. */
struct BoardDocument
{
    ZelPainterBase::MoleFileInfo info;
    QSize pageSize;
    int pageCount = 0;
    /** Where it lies on this computer, if it does, and how the file looked when the board was last the same. */
    QString path;
    QString fileState;
    /** What it held when it was opened. */
    QList<ZelXUuid> items;
    QByteArray background;
};
BoardDocument documentOf(ZelPainterBase::ZelPainter *board);
/** The class only hears of items. Where the document lies is known to the board that has opened it alone. */
void takeDocument(ZelPainterBase::ZelPainter *board, const BoardDocument &document);
/** For the same board at another time or in another size: the file is still its own. */
void restoreDocument(ZelPainterBase::ZelPainter *board, const BoardDocument &document);
/** How the board's file looked when both were last the same. */
QString fileStateOf(const ZelPainterBase::ZelPainter *board);
void setFileState(ZelPainterBase::ZelPainter *board, const QString &state);

/** To the next whole page and back, as the page keys do. */
void goNextPage(ZelPainterBase::ZelPainter *board);
void goPrevPage(ZelPainterBase::ZelPainter *board);

/** Puts a shape of the catalogue where it can be seen and covers nothing. */
void insertShape(ZelPainterBase::ZelPainter *board, int type);
