#pragma once

#include "boardexport.h"
#include "makeboard.h"

#include <QMainWindow>
#include <QPointer>
#include <QTextCursor>

class BoardFile;
class ButtonBar;
class PageFrame;
class QLabel;
class RulerGaugeToolWidget;
class Slides;
class ToolPalette;
class ZelXText;

/** A window with one board, its tools and its pages. The buttons are named after their pictures. */
class BoardWindow : public QMainWindow
{
    Q_OBJECT

public:
    explicit BoardWindow(const BoardPlace &place = {});
    ~BoardWindow() override;

    ZelPainterBase::ZelPainter *board() const { return m_board; }
    /** Shows the board of the last start. */
    void restore();
    /** Takes pages and name of the document from those who show it already. */
    void joinDocument();
    /** Asks before the class's board takes the place of what was drawn without it. False when that has to stay. */
    bool mayLoseDrawnAlone(const QString &title);
    /** Until the class has told all boards what was just drawn here. */
    void finishSending() const;

signals:
    /** The user wants to see the second board open anew. */
    void secondBoardWanted();

protected:
    void closeEvent(QCloseEvent *event) override;
    bool event(QEvent *event) override;

private:
    void addActions(const BoardPlace &place);
    void addExports(QAction *action);
    void addLineButton(int place, const char *icon, const QString &text, const char *turn);
    void connectBoard();
    using Export = void (*)(ZelPainterBase::ZelPainter *board, const QString &file, const BoardExport::Done &done);
    void exportBoard(const QString &title, const QString &ending, const QString &filter, Export write);
    void share(bool on);
    void clear();
    void forgetDocument();
    void showDocument();
    void noteChange();
    void shareFile();
    QList<BoardWindow *> otherSharedWindows() const;
    void shareDocument();
    void showPage();
    void turnPage(int step);
    void showHistory();
    void showTool();

    const BoardPlace m_place;
    PageFrame *m_frame;
    ZelPainterBase::ZelPainter *m_board;
    Slides *const m_slides;
    RulerGaugeToolWidget *m_measuringTools;
    ToolPalette *m_palette;
    ButtonBar *m_bar;
    QAction *m_undo = nullptr;
    QAction *m_redo = nullptr;
    QAction *m_online = nullptr;
    /** How many changes the board had counted when it left the class. */
    quint64 m_sharedChanges = 0;
    bool m_canUndo = false;
    bool m_canRedo = false;
    QLabel *m_pageLabel;
    BoardFile *m_file;
    /** What was being typed when a dialog came over it. */
    QPointer<ZelXText> m_openText;
    QTextCursor m_caret;
    /** That the automatic copy could not be written. */
    bool m_hasToldOfCopy = false;
};
