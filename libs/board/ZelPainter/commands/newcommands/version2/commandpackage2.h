#pragma once

#include "commands/newcommands/commandpackage.h"

namespace Board {

/** Applies its members in the order in which they were added, forwards and back. */
class ZELPAINTER_EXPORT CommandPackage2 : public CommandPackage
{
public:
    CommandPackage2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** With it the change stays out of the undo history. */
    void setPackFlag(bool on) { m_packFlag = on; }
    bool skipHistory() const override { return m_packFlag; }
    QList<CommandHeader *> getMembers() const override;

protected:
    void writeStart(QDataStream &stream, int count) const override;
    quint32 readStart(QDataStream &stream) override;

private:
    bool m_packFlag = false;
};

} // namespace Board
