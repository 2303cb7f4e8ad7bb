#pragma once

#include <QByteArray>
#include <QHash>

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
        quint64 sender;
        QByteArray itemId;
        /** Histories may name whoever has sent last. */
        bool isFromHistory;
    };

    bool isSomebodyElses(const QByteArray &itemId, quint64 sender) const;

    /** By the command. */
    QHash<QByteArray, Beginning> m_beginnings;
};
