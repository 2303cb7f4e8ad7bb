#pragma once

#include "FormSense/formsense.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QString>
#include <QTimer>
#include <QVector>

#include <optional>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/**
 * Watches one freehand stroke while it is drawn: once the pen holds still and the stroke is a line, rectangle, ellipse
 * or triangle, a regular item takes its place on all boards. Made by the input pipeline for each stroke, which deletes
 * it with the end of the stroke.
 */
class ZELPAINTER_EXPORT FormSenseHandler : public QObject
{
    Q_OBJECT

public:
    explicit FormSenseHandler(ZelGraphicsView *view);
    ~FormSenseHandler() override;

    void startRecognize(QObject *strokeItem, const QString &drawKey);
    void updatePoint(QPointF scenePoint);
    void stopRecognize();

signals:
    /** The last step of a recognition. */
    void recognitionFinish(ZelXShape *zelElementItem);

private slots:
    void onTimer();

private:
    void readSettings();
    double stillRange() const;
    /** None unless the stroke is freehand all along. */
    QVector<QPointF> strokePoints() const;
    ZelXShape *createShape(FormSensing::ShapeType type, const FormSensing::ShapeRecoResult &result,
                           ZelGraphicsScene *scene) const;
    void applyPen(ZelXShape *shape) const;

    FormSensing::FormSense m_recogniser;
    /** In scene units, or in pixels of the view when these are larger. */
    double m_tolerableShakeRange = 2.1;
    /** In milliseconds. */
    int m_timeoutToRecognize = 500;
    QTimer m_holdTimer;
    QPointer<QObject> m_strokeItem;
    QPointer<ZelGraphicsView> m_view;
    QString m_drawKey;
    std::optional<QPointF> m_stillPoint;
};
