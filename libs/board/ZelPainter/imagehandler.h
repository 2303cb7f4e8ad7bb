#pragma once

#include "zelpainterglobal.h"

#include <QObject>

/** To place pictures on the board. Not written yet: every picture is refused. One per scene, which is its parent. */
class ZELPAINTER_EXPORT ImageHandler : public QObject
{
    Q_OBJECT

public:
    explicit ImageHandler(QObject *parent);

    /** 0 when the picture is on the board. */
    int insertImageFile(const QString &path, bool cut);

signals:
    void cutPictureFinished();

public slots:
    void currentPageChanged(double page);
};
