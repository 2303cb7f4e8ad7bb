#pragma once

#include <QToolBar>

class QMenu;

/** The tools beside the board, in the order in which they stand. */
enum ToolPlace : int {
    PlaceView,
    PlaceSelect,
    PlacePen,
    PlaceHighlighter,
    PlaceCircle,
    PlaceShapes,
    PlaceMeasuringTools,
    PlaceText,
    PlaceEraser,

    PlaceMarks = 10,
};

/** The buttons above the board, in the order in which they stand. */
enum ActionPlace : int {
    PlaceOpen,
    PlaceSave,
    PlaceExport,

    PlaceUndo = 10,
    PlaceRedo,
    PlaceCopy,
    PlacePaste,

    PlaceClear = 20,

    PlaceInsertPictures = 30,
    PlacePictureAddress,
    PlacePhonePhoto,
    PlaceScreenshot,
    PlaceStickers,
    PlaceMedia,
    PlaceBackground,

    PlaceTeacher = 40,
    PlaceMarkCount,

    PlaceGroups = 45, // for a whole class
    PlaceSaveAll,
    PlaceEmptyAll,

    PlaceShare = 50,
    PlaceSecondBoard,

    PlaceLineUp = 60, // this group stands at the right
    PlacePreviousPage,
    PlacePageLabel,
    PlaceNextPage,
    PlaceLineDown,
};

/**
 * A bar whose buttons keep their places, whoever adds them and when. Each ten places are a group, with a line before
 * it. Buttons are named after their pictures.
 */
class ButtonBar : public QToolBar
{
    Q_OBJECT

public:
    explicit ButtonBar(const QString &title, QWidget *parent = nullptr);

    /** The key is only named in the tool tip. */
    template <typename Receiver, typename Slot>
    QAction *add(int place, const char *icon, const QString &text, const QKeySequence &key, Receiver *receiver,
                 Slot slot)
    {
        QAction *action = add(place, icon, text, key);
        connect(action, &QAction::triggered, receiver, slot);
        return action;
    }
    void add(int place, QWidget *widget);

    /** The menu opens at once when the button, which is a QToolButton, is pressed. */
    static void setMenu(QWidget *button, QMenu *menu);
    /** The button keeps its action. An arrow beside it opens the menu. */
    void addMenu(QAction *action, QMenu *menu);
    static QIcon picture(const char *icon);

private:
    QAction *add(int place, const char *icon, const QString &text, const QKeySequence &key);
    void insert(int place, QAction *action);
    void insertInOrder(int order, QAction *action);
};
