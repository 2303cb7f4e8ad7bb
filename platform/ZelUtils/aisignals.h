#pragma once

#include <QObject>

/**
 * What the user asks for by voice. Emitted on the GUI thread to direct connections: whoever opens a tool answers in the
 * references, and the emitter reads them.
 */
class AISignals : public QObject
{
    Q_OBJECT

public:
    static AISignals *instance();

signals:
    void controlRuler(bool open, bool &suc, QString &errorMsg);
    void controlTriRuler(bool open, bool &suc, QString &errorMsg);
    void controlIsoTriRuler(bool open, bool &suc, QString &errorMsg);
    void controlProactor(bool open, bool &suc, QString &errorMsg);
    void controlCompass(bool open, bool &suc, QString &errorMsg);

private:
    AISignals() = default;
};
