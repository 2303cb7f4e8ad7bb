#pragma once

#include "zelpainterglobal.h"

#include <QObject>

/** For each scene, whether inserted text brings up the text menu: 1 it does, 2 it does not, 0 nobody has said yet. */
class ZELPAINTER_EXPORT BoardStatusManager : public QObject
{
    Q_OBJECT

public:
    explicit BoardStatusManager(QObject *parent = nullptr);

    int getStatus() const { return m_status; }
    void setStatus(int status) { m_status = status; }

private:
    int m_status = 0;
};
