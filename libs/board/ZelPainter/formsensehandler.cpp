#include "formsensehandler.h"

FormSenseHandler::FormSenseHandler(ZelGraphicsView *) {}

void FormSenseHandler::startRecognize(QObject *, const QString &) {}

void FormSenseHandler::updatePoint(QPointF) {}

void FormSenseHandler::stopRecognize() {}
