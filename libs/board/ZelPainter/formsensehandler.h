#pragma once

#include <QObject>
#include <QPointF>
#include <QString>

class ZelGraphicsView;
class ZelXShape;

/**
 * Watches one freehand stroke while it is drawn. Once the pen holds still and the stroke is a line, rectangle, ellipse
 * or triangle, it ends the stroke and puts a regular item in its place. Made by the input pipeline for each stroke.
 */
class FormSenseHandler : public QObject
{
    Q_OBJECT

public:
    explicit FormSenseHandler(ZelGraphicsView *view);

    void startRecognize(QObject *strokeItem, const QString &drawKey);
    void updatePoint(QPointF scenePoint);
    void stopRecognize();

signals:
    void recognitionFinish(ZelXShape *zelElementItem);
};
