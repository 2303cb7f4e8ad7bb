#include "imagehandler.h"

ImageHandler::ImageHandler(QObject *parent)
    : QObject(parent)
{}

void ImageHandler::currentPageChanged(double) {}

int ImageHandler::insertImageFile(const QString &, bool)
{
    return 1;
}
