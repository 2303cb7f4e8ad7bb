#include "zelgraphicsscene.h"

#include "ZelBaseSupport/zelrolemngr.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "ZelUtils/zelsettings.h"
#include "commands/newcommands/snapshot.h"
#include "zelgraphicsview.h"

#include <QDir>
#include <QFileInfo>

void ZelGraphicsScene::initView(ZelGraphicsView *view)
{
    m_settings = view->getSettings();
    if (m_settings) {
        readStrokeSettings();
        connect(m_settings, &ZelXSettings::pressureLineFlagSignal, this,
                [this] { m_isPressureLine = m_settings && m_settings->getPressureLineFlag(); });
    }

    m_snapshot = new Snapshot(this, view);

    if (const QPointer<ZelRoleMngr> roles = view->getRoleMngr()) {
        connect(roles, &ZelRoleMngr::wbfOwnerInform, this, &ZelGraphicsScene::recvWbfOwner);
        connect(roles, &ZelRoleMngr::authorizeStateChanged, this, &ZelGraphicsScene::onAuthorizeStateChanged);
    }
}

void ZelGraphicsScene::readStrokeSettings()
{
    const auto setting = [this](const char *key, const QVariant &def) {
        return m_settings->getSetting(QLatin1String(key), def);
    };

    m_isBrushLine = setting("HandwritingPen", false).toBool();
    m_isSmoothLine = setting("SmoothLine", true).toBool();
    m_isPressureLine = m_settings->getPressureLineFlag();
    m_curveAlgorithm = qBound(0, ZelSettings::instance()->getSetting(QStringLiteral("CurveAlgorithm"), 0).toInt(), 3);
    m_minPointCountWhenStartStroke = setting("MinPointsWhenHasStroke", 6).toInt();
    m_maxStrokePointCount = setting("MaxStrokePoints", 8).toInt();
    m_minStrokeWidthRatioSmall = qBound(0.0, setting("MinStrokeWidthRatio", 0.25).toDouble(), 1.0);
    m_minStrokeWidthRatioLarge = qBound(0.0, setting("MinStrokeWidthRatioLarge", 0.35).toDouble(), 1.0);
    m_pointSpaceForJudgeHasStroke = qBound(0.0, setting("PointSpaceForJudgeHasStroke", 1.5).toDouble(), 5.0);
    m_pointCountForJudgeHasStroke = qBound(2, setting("PointCountForJudgeHasStroke", 4).toInt(), 10);
    m_cacheCurvePathLengthThreshould = qBound(1000, setting("CacheCurvePathLengthThreshould", 3000).toInt(), 10000);
    m_cacheCurvePointsCountThreshould = qBound(200, setting("CacheCurvePointsCountThreshould", 400).toInt(), 2000);
    m_isEraserLine = setting("EraserLine", false).toBool();
    m_penWidthMax = 2.0;
    m_penWidthMin = 0.3;
    m_touchHotSpot = int(setting("Blackboard/TouchHotSpot", 6).toDouble());
}

bool ZelGraphicsScene::isShowMenu() const
{
    return m_settings && m_settings->isShowMenu();
}

void ZelGraphicsScene::setShowMenu(bool on)
{
    if (m_settings)
        m_settings->setShowMenu(on);
}

void ZelGraphicsScene::setRecentPath(const QString &path)
{
    if (m_settings)
        m_settings->setSetting(QStringLiteral("WbfRecentPath"), path);
}

/** Dialogs start in this folder. */
QString ZelGraphicsScene::getRecentPath() const
{
    return m_settings ? m_settings->getUploadFilesPath() : QString();
}

QString ZelGraphicsScene::getFolderToOpen() const
{
    // Of a folder that is missing the dialog would make the name of a file.
    const QString recent = getRecentPath();
    return QFileInfo(recent).isDir() ? recent : QDir::homePath();
}

void ZelGraphicsScene::updateConfigFromServer() {}
