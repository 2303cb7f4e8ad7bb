#pragma once

#include <QCoreApplication>

#include <memory>

class PanelWindow;

/**
 * The touch panel that the user has named, or a model of one with a window of its own. Boards look for it when the
 * first one is made.
 */
class PanelOption
{
    Q_DECLARE_TR_FUNCTIONS(PanelOption)

public:
    PanelOption();
    ~PanelOption();

    /** Empty, or why the device can't be used. */
    QString use(const QString &device);

private:
    QString openModel();

    std::unique_ptr<PanelWindow> m_model;
};
