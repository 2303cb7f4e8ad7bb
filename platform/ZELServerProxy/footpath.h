#pragma once

#include <QByteArray>

#include <string>
#include <vector>

/** Bytes of one record on the classroom channel. Owns its buffer. */
struct FootpathBytes
{
    FootpathBytes() = default;
    explicit FootpathBytes(const QByteArray &bytes);
    FootpathBytes(const FootpathBytes &other);
    FootpathBytes(FootpathBytes &&other) noexcept;
    FootpathBytes &operator=(FootpathBytes other) noexcept;
    ~FootpathBytes();

    /** A deep copy: the buffer dies with the unit that carries it. */
    QByteArray toByteArray() const;

    quint32 length = 0;
    char *data = nullptr;
};

enum FootpathKind : quint8 { FootpathRecords = 0, FootpathDeleteAll = 1 };
/** The item type of a board's records. */
constexpr quint16 FootpathBoardRecord = 30;

/** What a board hands to the channel. */
namespace IRequest {

struct FootpathItem_s
{
    quint16 type = 0;
    quint8 flag = 0;
    FootpathBytes data;
};

struct Footpath_s
{
    quint8 kind = 0;
    std::string path;
    quint32 count = 0;
    std::vector<FootpathItem_s> items;
};

} // namespace IRequest

/** What the channel hands to the boards. */
namespace MessageProcessor {

struct FootpathItem_s
{
    quint16 type = 0;
    quint8 flag = 0;
    FootpathBytes data;
    quint32 sequence = 0;
};

struct Footpath_s
{
    quint64 reserved = 0;
    quint8 kind = 0;
    std::string path;
    quint8 flag = 0;
    quint32 firstSequence = 0;
    quint32 count = 0;
    std::vector<FootpathItem_s> items;
};

struct FootpathUnit_s
{
    quint64 classroomId = 0;
    quint64 sourceUid = 0;
    /** 0 for records sent just now, otherwise they are the path's history. */
    quint32 history = 0;
    Footpath_s footpath;
    quint8 copyFinished = 0;
    quint8 groupId = 0;
};
using FootpathUnit = FootpathUnit_s;

} // namespace MessageProcessor
