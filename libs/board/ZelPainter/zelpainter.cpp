#include "zelpainter.h"

ZelPainter::ZelPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
                       bool pinScrollBars, unsigned char deviceCode)
    : ZelGraphicsView(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
{}

ZelPainter::~ZelPainter() = default;

void ZelPainter::initName(QString, BoardType, bool) {}

QString ZelPainter::getName()
{
    return {};
}

int ZelPainter::getBoardType() const
{
    return 0;
}

void ZelPainter::setSceneName(const QString &) {}
void ZelPainter::setIsOnline(bool) {}

bool ZelPainter::isOnline()
{
    return false;
}

void ZelPainter::setIsSupportUnlock(bool) {}

bool ZelPainter::isDataChanged()
{
    return false;
}

void ZelPainter::setIsDataChanged(bool) {}
void ZelPainter::setCanScroll(bool) {}

PaintParam *ZelPainter::getPaintParam()
{
    return nullptr;
}

void ZelPainter::setCustomStyleSheet(QString) {}
void ZelPainter::stopRecvData() {}

bool ZelPainter::canClose()
{
    return true;
}

BoardToolBase *ZelPainter::getBoardToolNewSelected()
{
    return m_isTemporaryTool ? m_savedBoardTool.get() : getBoardToolNew();
}

void ZelPainter::disableTabletPenRightButton() {}
void ZelPainter::processStoredMouseEvent(const QList<QMouseEvent *> &) {}

int ZelPainter::regMoleCallback()
{
    return 0;
}

int ZelPainter::unRegMoleCallback()
{
    return 0;
}

void ZelPainter::clearRequested() {}
void ZelPainter::setPainterEnable(bool) {}

bool ZelPainter::isPainterEnable()
{
    return false;
}

void ZelPainter::autosaveWbf(bool) {}
void ZelPainter::loadAutosavedWbf() {}
void ZelPainter::delayLoadAutosaveWbf() {}
void ZelPainter::stopGrabImage() {}

void ZelPainter::timerEvent(QTimerEvent *event)
{
    QObject::timerEvent(event);
}

void ZelPainter::leaveEvent(QEvent *event)
{
    ZelGraphicsView::leaveEvent(event);
}

void ZelPainter::onButtonMotionPressed() {}
void ZelPainter::onButtonMotionReleased() {}
