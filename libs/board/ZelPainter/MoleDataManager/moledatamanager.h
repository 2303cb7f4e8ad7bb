#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsView;

/** To keep the records of a courseware page for its return. Not written yet. One per scene, child of the view. */
class ZELPAINTER_EXPORT MoleDataManager : public QObject
{
    Q_OBJECT

public:
    explicit MoleDataManager(ZelGraphicsView *view);

    /** The board has another name. */
    void initPath(const QString &name);

signals:
    void loadPptMoleData(QString path, qulonglong sourceUid, QByteArray record, bool isRealTimeData);
    void loadCachePptMoleDataFinish(bool result);

public slots:
    void onCachePptMoleData(qulonglong uid, QString path, QByteArrayList records, bool isRealTimeData);
};
