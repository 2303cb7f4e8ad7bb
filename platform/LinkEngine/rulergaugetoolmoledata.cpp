#include "LinkEngine/rulergaugetoolmoledata.h"

#include "ZelCoreEngine/coreengine.h"

#include <QMap>
#include <QVector>

#include <utility>

namespace {

struct LastRecord
{
    quint64 sourceUid = 0;
    QByteArray record; // empty once the tool is closed
};

QVector<RulerGaugeToolMoleData *> ends;
/** What those who come late have to know. Forgotten when the last end goes. */
QMap<QString, LastRecord> tools;

} // namespace

RulerGaugeToolMoleData::RulerGaugeToolMoleData(QObject *parent)
    : QObject(parent)
    , m_userId(ZelEngine::CoreEngine::instance()->userId())
{
    ends.append(this);
    catchUp();
}

RulerGaugeToolMoleData::~RulerGaugeToolMoleData()
{
    ends.removeOne(this);
    if (ends.isEmpty())
        tools.clear();
}

QPointer<RulerGaugeToolMoleData> RulerGaugeToolMoleData::getInstance()
{
    return ends.isEmpty() ? nullptr : ends.constLast();
}

void RulerGaugeToolMoleData::sendRulerGaugeToolData(QString id, const QByteArray &record)
{
    if (!m_isOnline) {
        m_unsent.insert(id, record);
        return;
    }
    tools.insert(id, {m_userId, record});
    for (RulerGaugeToolMoleData *end : qAsConst(ends)) {
        if (end != this && end->m_isOnline)
            end->hear(id);
    }
}

void RulerGaugeToolMoleData::setOnline(bool online)
{
    if (m_isOnline == online)
        return;
    m_isOnline = online;
    if (!online)
        return;
    const QHash<QString, QByteArray> unsent = std::exchange(m_unsent, {});
    for (auto record = unsent.begin(); record != unsent.end(); ++record) {
        if (record->isEmpty() || !tools.contains(record.key()))
            sendRulerGaugeToolData(record.key(), *record);
    }
    catchUp();
}

void RulerGaugeToolMoleData::hear(const QString &id)
{
    const auto tell = [this, id, last = tools.value(id)] {
        if (m_isOnline)
            emit signalRulerGaugeToolData(last.sourceUid, id, last.record);
    };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void RulerGaugeToolMoleData::catchUp()
{
    for (auto tool = tools.constBegin(); tool != tools.constEnd(); ++tool)
        hear(tool.key());
}
