#pragma once

#include "commands/newcommands/commandheader.h"

namespace Board {

/**
 * Announces an undo or redo: every board moves its stacks down or up to the named command. It is no change itself, so
 * it is never applied, recorded or undone.
 */
class ZELPAINTER_EXPORT CommandSeek : public CommandHeader
{
public:
    CommandSeek(quint64 uid, quint8 groupId, quint8 deviceCode);

    bool isRedo() const { return m_isRedo; }
    void setRedo(bool redo) { m_isRedo = redo; }
    void setTargetUid(quint64 uid) { m_targetUid = uid; }
    void setTargetActionId(quint64 actionId) { m_targetActionId = actionId; }
    QString targetKey() const { return ZelCmdActionId(m_targetUid, m_targetActionId).toString(); }

    bool isValid() const override { return false; }
    void prepareRedoUndo(bool) override {}
    void doCommand() override {}
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    bool isSelected() const override { return true; }

private:
    bool m_isRedo = false;
    quint64 m_targetUid = 0;
    quint64 m_targetActionId = 0;
};

} // namespace Board
