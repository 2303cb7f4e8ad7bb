#include "zelpainterlog.h"

Q_LOGGING_CATEGORY(logBoard, "zel.board")
Q_LOGGING_CATEGORY(logInput, "zel.input")
Q_LOGGING_CATEGORY(logChannel, "zel.channel")
Q_LOGGING_CATEGORY(logDocuments, "zel.documents")
Q_LOGGING_CATEGORY(logCurveAcce, "zel.curveracce", QtWarningMsg)
