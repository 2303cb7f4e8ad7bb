#pragma once

#include <QObject>

/** The groups into which a class may be split. Boards connect to the signals by name. */
class CommandGroup : public QObject
{
    Q_OBJECT

public:
    explicit CommandGroup(QObject *parent = nullptr);

    bool inMasterClassoom() const { return m_inMasterClassroom; }
    void setInMasterClassoom(bool inMaster) { m_inMasterClassroom = inMaster; }

signals:
    void groupSwitched();
    void startCopyPath();

private:
    bool m_inMasterClassroom = true;
};
