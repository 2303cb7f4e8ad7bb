// Lists of pictures and pictures from addresses. They come later: nothing is inserted yet.

#include "imagehandler.h"

void ImageHandler::downloadPicture(const QString &) {}

int ImageHandler::insertRichImage(const QPixmap &, const QByteArray &)
{
    return NoPicture;
}

bool ImageHandler::insertImages(const std::vector<std::pair<QString, QSize>> &, QList<ZelXShape *> &)
{
    return false;
}

bool ImageHandler::insertRemotePixmap(QSize, QRectF, QList<ZelXShape *> &, QString, bool)
{
    return false;
}

void ImageHandler::showInsertImageDialog() {}

void ImageHandler::onDownloadImageFinished(QString) {}

void ImageHandler::onDownloadImageError(QString, QString) {}

void ImageHandler::onOpenImageFiles(QStringList) {}
