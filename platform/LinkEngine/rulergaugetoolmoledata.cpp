/*
 * Passes tool records between the ends that live in this process. The ends share two statics: ends
 * lists them, and allTools holds the last record by path and tool. Sending stores the record first
 * and then has the other online ends of the path hear it; an end that is offline collects its
 * records in m_unsent until setOnline.
 */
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
/** By path and tool: what those who come late have to know. Forgotten when the last end goes. */
QMap<QString, QMap<QString, LastRecord>> allTools;

} // namespace

RulerGaugeToolMoleData::RulerGaugeToolMoleData(QObject *parent, const QString &path)
    : QObject(parent)
    , m_userId(ZelEngine::CoreEngine::instance()->userId())
    , m_path(path)
{
    ends.append(this);
    catchUp();
}

RulerGaugeToolMoleData::~RulerGaugeToolMoleData()
{
    ends.removeOne(this);
    if (ends.isEmpty())
        allTools.clear();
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
    // Stored before the others are told, because hear reads the record from allTools.
    allTools[m_path].insert(id, {m_userId, record});
    for (RulerGaugeToolMoleData *end : qAsConst(ends)) {
        if (end != this && end->m_isOnline && end->m_path == m_path)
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
        // A closing goes out in any case. Another record goes out only if allTools has no entry
        // for the tool; an existing entry, even a closed one, is left as it stands.
        if (record->isEmpty() || !allTools.value(m_path).contains(record.key()))
            sendRulerGaugeToolData(record.key(), *record);
    }
    catchUp();
}

void RulerGaugeToolMoleData::hear(const QString &id)
{
    // The record is taken now, so a later one cannot change what this queued call tells. Whether
    // the end is online is asked on delivery.
    const auto tell = [this, id, last = allTools.value(m_path).value(id)] {
        if (m_isOnline)
            emit signalRulerGaugeToolData(last.sourceUid, id, last.record);
    };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void RulerGaugeToolMoleData::catchUp()
{
    for (const QString &id : allTools.value(m_path).keys())
        hear(id);
}
