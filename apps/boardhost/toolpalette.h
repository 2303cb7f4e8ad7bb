#pragma once

#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelPainterBase/boardtools.h"
#include "buttonbar.h"
#include "toolpopups.h"

#include <memory>

class QButtonGroup;
class QToolButton;
class RubberWidget;
class ZelFontBox;

/**
 * The tools beside the board, with the popups in which the user chooses how they draw. Says what the user takes into
 * the hand, and shows what the board itself has chosen.
 */
class ToolPalette : public ButtonBar
{
    Q_OBJECT

public:
    explicit ToolPalette(QWidget *window);

    std::unique_ptr<BoardToolBase> tool() const;
    void showTool(const BoardToolBase &tool);
    /** Whether the marks of homework stand below the tools. Who holds one when they go takes the pen. */
    void offerMarks(bool on);
    /** For boards that have no such mark. */
    void leaveOutMark(HomeworkGrade grade) { m_missingMark = grade; }

signals:
    void toolChosen(const BoardToolBase &tool);
    void clearWanted();
    void measuringToolWanted(RulerGaugeTool type);

private:
    QToolButton *addButton(ToolPlace place, const char *name, const QString &text);
    QToolButton *addTool(ToolPlace place, const char *name, const QString &text);
    void addMeasuringTools();
    void prepareHighlighter();
    void connectPopups();
    void addKeys();
    QWidget *popupOf(int place) const;
    void take(ToolPlace place);

    QButtonGroup *m_tools;
    QList<QAction *> m_marks;
    HomeworkGrade m_missingMark = GradeNone;
    ZelFontBox *m_penPopup; // the circle has the same
    ZelFontBox *m_highlighterPopup;
    ZelFontBox *m_textPopup;
    RubberWidget *m_eraserPopup;
    ToolPopups m_popups;
};
