#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QtGlobal>

class QDataStream;

namespace Board {

/** The first two bytes of an old-style record. Records of the current family never start with 5, 30. */
struct CommandTag
{
    quint8 type = 0;
    quint8 category = 0;
};

QDataStream &operator<<(QDataStream &stream, const CommandTag &tag);
QDataStream &operator>>(QDataStream &stream, CommandTag &tag);

/** The older command family, which boards still send for page turns so that every version can follow. */
class ZELPAINTER_EXPORT AbstractCommand
{
public:
    explicit AbstractCommand(CommandTag tag)
        : m_tag(tag)
    {}
    virtual ~AbstractCommand();

    virtual void serialize(QByteArray &record) const = 0;
    virtual void deserialize(const QByteArray &record) = 0;

protected:
    CommandTag m_tag;
};

/** The caller owns the command. Null for a type that is not known. */
ZELPAINTER_EXPORT AbstractCommand *createAbstractCommand(int type, quint8 unused = 0);
/** Null for every record that does not belong to this family. */
ZELPAINTER_EXPORT AbstractCommand *parseAbstractCommand(const QByteArray &record);

} // namespace Board
