#pragma once

#include <QObject>
#include <QPointF>
#include <QString>

class ZelGraphicsView;
class ZelXShape;

/**
 * To watch one freehand stroke while it is drawn: once the pen holds still and the stroke is a line, rectangle, ellipse
 * or triangle, a regular item takes its place. Not written yet: the input pipeline makes none.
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
