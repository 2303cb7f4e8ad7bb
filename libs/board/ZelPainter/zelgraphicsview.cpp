#include "zelgraphicsview.h"

#include <QDateTime>
#include <QSvgWidget>

ZelGraphicsView *ZelGraphicsView::m_lastFocusPainter = nullptr;
int ZelGraphicsView::g_countZelPainter = 0;
QMap<int, QPointer<ZelGraphicsView>> ZelGraphicsView::g_allZelPainter;
PainterCursorScale ZelGraphicsView::m_painterCursorScale;
bool ZelGraphicsView::m_isElectronicMode = false;

ZelGraphicsView::ZelGraphicsView(QWidget *parent, double pageWidth, double pageHeight, int pageCount,
                                 BoardResizeMode mode, bool pinScrollBars, unsigned char deviceCode)
    : ZelPainterBase::ZelPainter(parent, pageWidth, pageHeight, pageCount, mode, pinScrollBars, deviceCode)
    , m_deviceCode(deviceCode)
    , m_resizeMode(mode)
{
    g_allZelPainter.insert(++g_countZelPainter, this);
}

ZelGraphicsView::~ZelGraphicsView()
{
    if (m_lastFocusPainter == this)
        m_lastFocusPainter = nullptr;
}

ZelGraphicsView *ZelGraphicsView::getAllShapeLib(int kitId)
{
    return g_allZelPainter.value(kitId);
}

ZelGraphicsScene *ZelGraphicsView::getScene() const
{
    return nullptr;
}

ZelSceneControl *ZelGraphicsView::getSceneCtl() const
{
    return nullptr;
}

InputMngr *ZelGraphicsView::getInputMngr() const
{
    return nullptr;
}

UserLabelMgr *ZelGraphicsView::getUserLabelMgr() const
{
    return nullptr;
}

DrawingCursorMgr *ZelGraphicsView::getDrawingCursorMgr() const
{
    return nullptr;
}

SelectedManager *ZelGraphicsView::selectedManager() const
{
    return nullptr;
}

void ZelGraphicsView::setClassroomInformationManager(QPointer<ClassroomInformationManager> manager)
{
    m_classroomInformation = manager;
}

void ZelGraphicsView::setIsZelX(bool) {}

QVector<qreal> ZelGraphicsView::getLineStyleData(LineStyle style, int width)
{
    if (style != LineDashed)
        return {};
    switch (width) {
    case 1:
        return {4, 4};
    case 2:
        return {6, 7};
    case 4:
        return {9, 12};
    case 8:
        return {13, 21};
    default:
        return {};
    }
}

QRectF ZelGraphicsView::getVisibleSceneRect()
{
    return sceneRect();
}

void ZelGraphicsView::setVisibleSceneRect(QRectF, bool) {}

bool ZelGraphicsView::getHasAuthority()
{
    return false;
}

bool ZelGraphicsView::isHighDpiAdaptive()
{
    return false;
}

double ZelGraphicsView::getDpi() const
{
    return 1.0;
}

qint64 ZelGraphicsView::getCurTime() const
{
    return QDateTime::currentSecsSinceEpoch();
}
