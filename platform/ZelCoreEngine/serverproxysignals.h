#pragma once

#include "ZELServerProxy/footpath.h"

#include <QObject>

/** Announces every unit of the classroom channel to the boards of this process. */
class ServerProxySignals : public QObject
{
    Q_OBJECT

public:
    static ServerProxySignals *instance();

signals:
    /** Raised on the channel's thread. The unit lives as long as the call. */
    void responseMoleFootpath(MessageProcessor::FootpathUnit_s *unit);

private:
    ServerProxySignals() = default;
};

/** The callback that everybody registers with the channel: raises ServerProxySignals::responseMoleFootpath. */
void OnMoleFootpath(MessageProcessor::FootpathUnit_s *unit);
