#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/**
 * A page turn. It travels beside the editing commands and never enters the undo history: the page handler sends it, and
 * the player of each other board turns the page.
 */
class ZELPAINTER_EXPORT CommandChangePage : public CommandRedoUndo
{
public:
    static constexpr int recordSize = 28;

    CommandChangePage(ZelGraphicsScene *scene, ZelGraphicsView *view);

    double getPage() const { return m_page; }
    void setPage(double page) { m_page = page; }

    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

private:
    double m_page = 0;
};

/** Page turns share the channel and are no part of the history. Each comes in two forms. */
ZELPAINTER_EXPORT bool isPageRecord(const QByteArray &record);
/** Null when the record is no page turn. The caller owns the command. */
ZELPAINTER_EXPORT CommandChangePage *parsePageCommand(const QByteArray &record, ZelGraphicsScene *scene,
                                                      ZelGraphicsView *view);

} // namespace Board
