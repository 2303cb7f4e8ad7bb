/*
 * Reports homework mark counts and teacher rights, keeps the paths of erasers in progress, and
 * passes mouse events on to QGraphicsScene. The eraser paths sit in one map by key: adding and
 * removing change it, getErasedPath unites what it holds at that moment, and all three take the
 * same mutex.
 */
#include "zelgraphicsscene.h"

#include "LinkEngine/model.h"

#include <QGraphicsSceneMouseEvent>

void ZelGraphicsScene::getHomeworkGrade(int &good, int &bad, int &right, int &wrong) const
{
    good = getCountTaskGood();
    bad = getCountTaskBad();
    right = getCountTaskRight();
    wrong = getCountTaskWrong();
}

void ZelGraphicsScene::countHomeworkMark(ZelXShape *, bool) {}

void ZelGraphicsScene::setIsHomework(bool on)
{
    m_isHomework = on;
}

bool ZelGraphicsScene::hasTeacherAuthority() const
{
    return m_isHomeworkTeacher;
}

bool ZelGraphicsScene::isTeacher() const
{
    const QPointer<Model> model = Model::getInstance();
    // The order matters: without a model the test ends before the pointer is used. An offline
    // board counts as a teacher's, whatever role the model gives.
    return !model || !m_isOnline || model->isTeacherLike();
}

bool ZelGraphicsScene::isShowClearPromt() const
{
    return false;
}

void ZelGraphicsScene::clearAllZelx(bool) {}

void ZelGraphicsScene::deleteAllPermanentlyZelx(bool, bool) {}

void ZelGraphicsScene::deleteAllPermanently(bool send)
{
    deleteAllPermanentlyZelx(send, true);
}

void ZelGraphicsScene::forceDisableEdit() {}

void ZelGraphicsScene::skinInfoRequested(const QJsonObject &, bool, bool) {}

void ZelGraphicsScene::skinInfoRequested(const QJsonObject &, const QPixmap &, bool, bool) {}

void ZelGraphicsScene::setSkinImage(ZelXPixmap *, bool) {}

void ZelGraphicsScene::clearSkin() {}

QGraphicsPixmapItem *ZelGraphicsScene::getSkinElement() const
{
    return nullptr;
}

QPixmap ZelGraphicsScene::getSkinImage() const
{
    return QPixmap();
}

QPixmap ZelGraphicsScene::getSkinOriginImage() const
{
    return QPixmap();
}

quint16 ZelGraphicsScene::getSkinImageAngle() const
{
    return 0;
}

QJsonObject ZelGraphicsScene::getSkinInfo() const
{
    return QJsonObject();
}

void ZelGraphicsScene::addEraserPath(const QString &key, const QPainterPath &path)
{
    QMutexLocker lock(&m_eraserPathMutex);
    // A second call with the same key replaces the earlier path and does not extend it.
    m_eraserPaths[key] = path;
}

void ZelGraphicsScene::removeEraserPath(const QString &key)
{
    QMutexLocker lock(&m_eraserPathMutex);
    // An unknown key changes nothing.
    m_eraserPaths.remove(key);
}

QPainterPath ZelGraphicsScene::getErasedPath() const
{
    QMutexLocker lock(&m_eraserPathMutex);
    QPainterPath erased;
    // Starts from an empty path, which is also the result without erasers. Two overlapping paths
    // give one area. The lock lasts for the whole union, so adding or removing waits meanwhile.
    for (const QPainterPath &path : m_eraserPaths)
        erased = erased.united(path);
    return erased;
}

void ZelGraphicsScene::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // Noted in scene coordinates before the items get the event, so it holds whether or not one
    // accepts the press.
    m_lastPressPosition = event->scenePos();
    QGraphicsScene::mousePressEvent(event);
}

void ZelGraphicsScene::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    QGraphicsScene::mouseMoveEvent(event);
}

void ZelGraphicsScene::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    QGraphicsScene::mouseReleaseEvent(event);
}
