#pragma once

#include "webserver.h"

/** A web server by https. All requests of the process trust its certificate, which holds for the loopback address. */
class SecureWebServer : public WebServer
{
public:
    SecureWebServer();

    QString address() const override;

protected:
    void incomingConnection(qintptr handle) override;
};
