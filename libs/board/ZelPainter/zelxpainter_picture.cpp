// Pictures, as the host's tool bar and dialogs ask for them.

#include "zelxpainter.h"

void ZelXPainter::pixRequested(QPixmap) {}
void ZelXPainter::pixRequested(QPixmap, QPointF, QSize) {}
void ZelXPainter::pixRequested(std::vector<std::pair<QString, QSize>>) {}
void ZelXPainter::pixRequestedUrl(QString) {}
void ZelXPainter::pixRequestedPath(QString) {}
void ZelXPainter::pixRequestedThumPximapWithUrl(QPixmap, QString) {}
void ZelXPainter::pixRequestedMaterialLibrary(QPixmap, QString, bool) {}
void ZelXPainter::pixRequestedGrabImage(QPixmap) {}

bool ZelXPainter::isImageOverSize(double pixels, unsigned int mode)
{
    return ZelGraphicsViewBase::isImageOverSize(pixels, mode);
}

quint64 ZelXPainter::getSmallBlackBoardPixmapPixelLimite()
{
    // The same fixed value for each board; neither the settings nor the classroom are asked.
    return 10000000;
}

void ZelXPainter::showImageAboveMaxImagePixelLimitDialog() {}
void ZelXPainter::showCopyItemMaxCountLimitDiaLog() {}

void ZelXPainter::getHomeworkGrade(int &good, int &bad, int &right, int &wrong)
{
    // The four results come back through the references, so their order must match that of the
    // base class.
    ZelGraphicsViewBase::getHomeworkGrade(good, bad, right, wrong);
}

bool ZelXPainter::imageRequested(QString, bool)
{
    return true;
}

bool ZelXPainter::imageRequested(QPixmap *, bool, QString, bool)
{
    return false;
}

bool ZelXPainter::imageRequested(QPixmap &, QPointF &, double, QString, bool)
{
    return false;
}

bool ZelXPainter::imageRequested(QPixmap &, PixmapSource, QString, bool)
{
    return true;
}

bool ZelXPainter::imageRequested(std::vector<std::pair<QString, QSize>>)
{
    return false;
}

bool ZelXPainter::imageCameraRequested(QPixmap &, bool)
{
    return true;
}

void ZelXPainter::emojiRequested(short) {}
