#include "securewebserver.h"

#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>

namespace {

// Made for these tests alone.
const char secureKey[] = "-----BEGIN EC PRIVATE KEY-----\n"
                         "MHcCAQEEIAY12N4nbIV4pLV6n9c89MN7QPyyu9bpbAxZd/A6CUjhoAoGCCqGSM49\n"
                         "AwEHoUQDQgAEN0Yt/JRY3dEj+yHZJx18JnO06az+s3G2XQjUdthgxavm9tCq3REM\n"
                         "/SglOFQ9rY/l3DgpMPtkuyyU26ddyUsAiw==\n"
                         "-----END EC PRIVATE KEY-----\n";
const char secureCertificate[] = "-----BEGIN CERTIFICATE-----\n"
                                 "MIIBXDCCAQKgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAkxMjcuMC4w\n"
                                 "LjEwIBcNMjAwMTAxMDAwMDAwWhgPMjEyMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM\n"
                                 "CTEyNy4wLjAuMTBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABDdGLfyUWN3RI/sh\n"
                                 "2ScdfCZztOms/rNxtl0I1HbYYMWr5vbQqt0RDP0oJThUPa2P5dw4KTD7ZLsslNun\n"
                                 "XclLAIujQzBBMA8GA1UdEQQIMAaHBH8AAAEwDwYDVR0TAQH/BAUwAwEB/zAdBgNV\n"
                                 "HQ4EFgQU0eXThZbGMWeOm9e8jP735kUXQHwwCgYIKoZIzj0EAwIDSAAwRQIgK2m3\n"
                                 "5Sqn07XjXIoCJrtf60mdP9PDb/LH/MDyiV1lzeICIQCHPpJUqOZ8LGfUkxbfXmoQ\n"
                                 "QV3X/x0rDqtviPp9vZHsCg==\n"
                                 "-----END CERTIFICATE-----\n";

} // namespace

SecureWebServer::SecureWebServer()
{
    QSslConfiguration trust = QSslConfiguration::defaultConfiguration();
    trust.addCaCertificate(QSslCertificate(secureCertificate));
    QSslConfiguration::setDefaultConfiguration(trust);
}

QString SecureWebServer::address() const
{
    return WebServer::address().replace("http:", "https:");
}

void SecureWebServer::incomingConnection(qintptr handle)
{
    auto *socket = new QSslSocket(this);
    socket->setSocketDescriptor(handle);
    socket->setLocalCertificate(QSslCertificate(secureCertificate));
    socket->setPrivateKey(QSslKey(QByteArray(secureKey), QSsl::Ec));
    socket->startServerEncryption();
    addPendingConnection(socket);
}
