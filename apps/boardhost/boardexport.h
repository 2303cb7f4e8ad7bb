#pragma once

#include <QString>

#include <functional>

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * What a board becomes outside the program. Each tells at the end whether the file was written; otherwise an old one is
 * whole. The last two go on for a while, with a bar that shows how far they are and can stop them.
 */
namespace BoardExport {

using Done = std::function<void(bool isWritten)>;

/** The page on show, twice as large as on the screen. */
void savePage(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done);
/** The board down to its lowest item, as one tall picture. */
void saveWholeBoard(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done);
void savePdf(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done);

} // namespace BoardExport
