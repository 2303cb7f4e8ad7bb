#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QMap>

namespace Board {

/**
 * Applies several commands as one step. Its record only names them: they are sent ahead and wait on every board until
 * the package comes. The members belong to the undo history. This first version of the record is read only.
 */
class ZELPAINTER_EXPORT CommandPackage : public CommandRedoUndo
{
public:
    CommandPackage(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void addCommand(CommandHeader *member);
    QStringList getMemberKeys() const override { return m_keys; }
    void addMember(CommandHeader *member) override { addCommand(member); }

    bool isValid() const override;
    void prepareRedoUndo(bool undo) override;
    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    bool isSelected() const override;
    void rearm() override;
    QList<CommandHeader *> getMembers() const override;

protected:
    virtual void writeStart(QDataStream &stream, int count) const;
    /** Gives the number of entries that follow. */
    virtual quint32 readStart(QDataStream &stream);

    /** Null under a key whose command has not been found. */
    QMap<QString, QPointer<CommandHeader>> m_members;
    /** In the order of addition. */
    QStringList m_keys;
};

} // namespace Board
