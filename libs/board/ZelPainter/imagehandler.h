#pragma once

#include "zelpainterglobal.h"

#include <QObject>

/** Places pictures on the board. One per scene, which is its parent. */
class ZELPAINTER_EXPORT ImageHandler : public QObject
{
    Q_OBJECT

public:
    explicit ImageHandler(QObject *parent);

signals:
    void cutPictureFinished();

public slots:
    void currentPageChanged(double page);
};
