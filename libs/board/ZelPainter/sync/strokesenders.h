#pragma once

#include <QByteArray>
#include <QHash>

#include <optional>

/**
 * Who has sent the beginning of each stroke and drag that goes on. The name in a record tells less: a board draws for
 * whoever was signed in when it was made. Each BoardLink has one, on the GUI thread.
 */
class StrokeSenders
{
public:
    /**
     * False for a live record that goes on with what somebody else has begun: it would look otherwise to its author.
     * Ask once for each record.
     */
    bool accept(quint64 sender, const QByteArray &record, bool isRealTimeData);

private:
    struct Beginning
    {
        /** Histories may name whoever has sent last. After one it is whoever goes on first. */
        std::optional<quint64> sender;
        QByteArray itemId;

        bool mayBeBy(quint64 somebody) const { return sender.value_or(somebody) == somebody; }
    };

    bool isSomebodyElses(const QByteArray &itemId, quint64 sender) const;

    /** By the command. */
    QHash<QByteArray, Beginning> m_beginnings;
};
