#pragma once

#include "zelpainterglobal.h"

#include <QLoggingCategory>

// What the library tells of its work: warnings only, unless a host asks for more by QLoggingCategory::setFilterRules,
// for instance "zel.*.info=true". The names are zel.board, zel.input, zel.channel, zel.documents, zel.curveracce.
ZELPAINTER_EXPORT const QLoggingCategory &logBoard();
ZELPAINTER_EXPORT const QLoggingCategory &logInput();
/** What goes to the class and comes from it. */
ZELPAINTER_EXPORT const QLoggingCategory &logChannel();
ZELPAINTER_EXPORT const QLoggingCategory &logDocuments();
/** The serial line to touch panels, frame by frame. */
ZELPAINTER_EXPORT const QLoggingCategory &logCurveAcce();
