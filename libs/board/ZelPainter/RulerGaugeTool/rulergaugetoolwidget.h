#pragma once

#include "zelpainterglobal.h"

#include <QGraphicsView>
#include <QPointer>

#include <functional>
#include <memory>
#include <tuple>

class QShortcut;
class RulerGaugeToolScene;
class ToolFingers;

enum RulerGaugeTool : int { RulerTool = 1, SetSquare30Tool, SetSquare45Tool, ProtractorTool, CompassesTool };

/**
 * The measuring tools over a board. The host lays it exactly over the board, in the same window. Each press, by
 * whatever device, decides for itself: a tool under the pointer gets it, otherwise the board, as if nothing were there.
 * Lines along the tools' edges are drawn only on a board whose getName() is "bb".
 */
class ZELPAINTER_EXPORT RulerGaugeToolWidget : public QGraphicsView
{
    Q_OBJECT

public:
    explicit RulerGaugeToolWidget(QWidget *parent = nullptr);
    ~RulerGaugeToolWidget() override;

    /** Opens a tool in the middle. Tells why not, if there is something to tell. */
    std::tuple<bool, QString> createRulerGaugeAsTool(RulerGaugeTool type);
    /** Removes the tools here; the other participants keep theirs. */
    void clearTools();
    /** To be called after each change of size. */
    void resetVisibleRect();
    /** Whether the user may operate the tools; at first he may not. */
    void setAuthority(bool authority);
    /** A key that works while the pointer is on a tool, unless the focused board has it as well. */
    void registerShortcut(const QKeySequence &key, std::function<void()> run);
    void setShortcutEnabled(bool enabled);

    /** The widget that would get a press here if there were no tools. */
    QWidget *widgetBelow(QPoint global);

protected:
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    bool contains(QPoint pos, bool isEraser = false);
    void setAcceptMouseEvent(bool accept);
    void choosePointerTarget(const QEvent *event);
    void chooseFor(QPoint global, bool isEraser = false);
    void updateShortcuts();

    RulerGaugeToolScene *m_scene;
    double m_scaleX = 1.0;
    double m_scaleY = 1.0;
    bool m_pressed = false;
    bool m_stylusPressed = false;
    QPointer<QWindow> m_watchedWindow;
    QList<QShortcut *> m_shortcuts;
    bool m_shortcutsEnabled = false;
    const std::unique_ptr<ToolFingers> m_fingers;
};
