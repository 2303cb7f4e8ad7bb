/*
 * Writes, reads and inspects the fixed bytes that open a command record. serialize places them by
 * offset while deserialize streams them; the two agree because QDataStream is big-endian by
 * default. The static readers pick single fields out of raw bytes without making a command, and
 * answer a record shorter than the start with 0, -1 or an empty array. The other virtual methods
 * are defaults for subclasses to replace.
 */
#include "commands/newcommands/commandheader.h"

#include "commands/newcommands/actioncounter.h"

#include <QDataStream>
#include <QtEndian>

namespace Board {

CommandHeader::CommandHeader(quint64 uid, quint8 groupId, quint8 deviceCode)
    : m_uid(uid)
    , m_actionId(currentActionId(groupId, deviceCode))
    , m_groupId(groupId)
    , m_deviceCode(deviceCode)
{}

CommandHeader::~CommandHeader() = default;

void CommandHeader::rearm()
{
    m_done = false;
}

void CommandHeader::merge(CommandHeader *, bool) {}

QByteArray CommandHeader::serialize()
{
    // Not zeroed, so the lines below must fill all of it: 1 + 1 + 8 + 8 + 1 + 1 = 20 bytes.
    QByteArray record(headerSize, Qt::Uninitialized);
    char *const place = record.data();
    place[0] = char(m_type);
    place[1] = char(m_version);
    qToBigEndian(m_uid, place + 2);
    qToBigEndian(m_actionId, place + 10);
    place[18] = char(m_phase);
    place[19] = char(m_pretest);
    return record;
}

void CommandHeader::deserialize(QDataStream &stream, bool isRealTime)
{
    m_firstExecution = false;
    quint8 pretest = 0;
    stream >> m_type >> m_version >> m_uid >> m_actionId >> m_phase >> pretest;
    m_pretest = pretest != 0;
    raiseActionCounter(m_actionId);
    // The casts keep the lowest byte after the shift: action id 0x0203000000000005 gives device 3
    // and group 2.
    m_deviceCode = quint8(m_actionId >> 48);
    m_groupId = quint8(m_actionId >> 56);
    m_isRealTime = isRealTime;
}

quint8 CommandHeader::phaseOf(const QByteArray &record)
{
    return record.size() < headerSize ? 0 : quint8(record.at(18));
}

int CommandHeader::groupOf(const QByteArray &record)
{
    return record.size() < headerSize ? -1 : quint8(record.at(10));
}

quint64 CommandHeader::uidOf(const QByteArray &record)
{
    return record.size() < headerSize ? 0 : qFromBigEndian<quint64>(record.constData() + 2);
}

QByteArray CommandHeader::keyOf(const QByteArray &record)
{
    return record.size() < headerSize ? QByteArray() : record.mid(2, 16);
}

QByteArray CommandHeader::itemIdOf(const QByteArray &record)
{
    // Skips the type and version bytes of the item, so the id is bytes 22 to 37. A drawing record
    // of 20 bytes gives an empty array.
    return record.isEmpty() || quint8(record.at(0)) != TypeDraw ? QByteArray() : record.mid(headerSize + 2, 16);
}

void CommandHeader::finish() {}

bool CommandHeader::skipHistory() const
{
    return false;
}

bool CommandHeader::isSelected() const
{
    return false;
}

QStringList CommandHeader::getMemberKeys() const
{
    return {};
}

void CommandHeader::addMember(CommandHeader *) {}

QList<CommandHeader *> CommandHeader::getMembers() const
{
    return {};
}

QString CommandHeader::toKeyString() const
{
    return getActionIdPair().toString();
}

quint64 CommandHeader::newActionId(quint8 groupId, quint8 deviceCode)
{
    // Without the qualifier this would call itself.
    return Board::newActionId(groupId, deviceCode);
}

} // namespace Board
