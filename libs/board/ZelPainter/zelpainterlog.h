#pragma once

#include "zelpainterglobal.h"

#include <QLoggingCategory>

// What the library tells of its work. Hosts choose by the names: zel.board, zel.input, zel.channel, zel.documents,
// zel.curveracce.
ZELPAINTER_EXPORT const QLoggingCategory &logBoard();
ZELPAINTER_EXPORT const QLoggingCategory &logInput();
/** What goes to the class and comes from it. */
ZELPAINTER_EXPORT const QLoggingCategory &logChannel();
ZELPAINTER_EXPORT const QLoggingCategory &logDocuments();
/** The serial line to touch panels. Warnings only, until a host wants to see each frame. */
ZELPAINTER_EXPORT const QLoggingCategory &logCurveAcce();
