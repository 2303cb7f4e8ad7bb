#pragma once

#include "panelmodel.h"

#include <QWidget>

/**
 * Shows what a panel draws: its screen, the board's place on it, the place to keep free and the last line. To close the
 * window pulls the panel's cable.
 */
class PanelWindow : public QWidget
{
    Q_OBJECT

public:
    PanelWindow();

    PanelModel &panel() { return m_panel; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    QString description() const;

    PanelModel m_panel;
};
