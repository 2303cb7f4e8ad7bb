#pragma once

#include <QString>

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/** What a board becomes outside the program. Each answers whether the file was written; otherwise an old one is whole.
 */
namespace BoardExport {

/** The page on show, twice as large as on the screen. */
bool savePage(ZelPainterBase::ZelPainter *board, const QString &file);
/** The board down to its lowest item, as one tall picture. */
bool saveWholeBoard(ZelPainterBase::ZelPainter *board, const QString &file);
bool savePdf(ZelPainterBase::ZelPainter *board, const QString &file);

} // namespace BoardExport
