#include "imagehandler.h"

ImageHandler::ImageHandler(QObject *parent)
    : QObject(parent)
{}

void ImageHandler::currentPageChanged(double) {}
