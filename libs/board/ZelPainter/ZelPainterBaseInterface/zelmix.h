#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QPixmap>

namespace ZelPainterBase {

/**
 * Hears of the use that is made of an X board. A host that collects such events installs a subclass in the board's
 * interface manager. The loaders beside it bring pictures to the size in which X boards show them.
 */
class ZELPAINTER_EXPORT ZelMix : public QObject
{
    Q_OBJECT

public:
    ZelMix();
    ~ZelMix() override;

    virtual void track(int eventType, ZelPainterBase::TRACKPARAMS params);

    // Pictures are made smaller until they fit into the box, never larger. Null for what is no picture.
    static QPixmap scalePix(const QPixmap &picture, QSize box);
    static QPixmap loadFromPath(const QString &path, QSize box);
    static QPixmap loadFromData(const QByteArray &bytes, QSize box, bool applyOrientation = true);
};

} // namespace ZelPainterBase
