/*
 * Defines the library's log categories; their QtWarningMsg threshold keeps debug and info messages
 * silent by default.
 */
#include "zelpainterlog.h"

Q_LOGGING_CATEGORY(logBoard, "zel.board", QtWarningMsg)
Q_LOGGING_CATEGORY(logInput, "zel.input", QtWarningMsg)
Q_LOGGING_CATEGORY(logChannel, "zel.channel", QtWarningMsg)
Q_LOGGING_CATEGORY(logDocuments, "zel.documents", QtWarningMsg)
Q_LOGGING_CATEGORY(logCurveAcce, "zel.curveracce", QtWarningMsg)
