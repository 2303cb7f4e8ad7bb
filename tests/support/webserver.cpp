#include "webserver.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkProxy>
#include <QRegularExpression>
#include <QUrlQuery>

#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>

#include <memory>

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

WebServer::WebServer()
{
    setProxy(QNetworkProxy::NoProxy);
    QNetworkProxy::setApplicationProxy(QNetworkProxy::NoProxy);
    if (!listen(QHostAddress::LocalHost))
        qFatal("no port for the web server: %s", qPrintable(errorString()));
    connect(this, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *socket = nextPendingConnection()) {
            const auto received = std::make_shared<QByteArray>();
            connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            connect(socket, &QTcpSocket::readyRead, this, [this, socket, received] {
                *received += socket->readAll();
                serve(socket, *received);
            });
        }
    });
}

QString WebServer::address() const
{
    return QStringLiteral("http://127.0.0.1:%1").arg(serverPort());
}

void WebServer::setHeld(bool on)
{
    m_isHeld = on;
    if (on)
        return;
    const QList<Waiting> waiting = std::exchange(m_waiting, {});
    for (const Waiting &each : waiting) {
        if (each.socket)
            answer(each.socket, each.request);
    }
}

void WebServer::serve(QTcpSocket *socket, QByteArray &received)
{
    const int headEnd = received.indexOf("\r\n\r\n");
    if (headEnd < 0)
        return;
    const QByteArray head = received.left(headEnd + 2);
    static const QRegularExpression lengthLine("\r\nContent-Length: *(\\d+)",
                                               QRegularExpression::CaseInsensitiveOption);
    const int length = lengthLine.match(QString::fromLatin1(head)).captured(1).toInt();
    if (received.size() < headEnd + 4 + length)
        return;
    const QByteArrayList start = head.left(head.indexOf("\r\n")).split(' ');
    const Request request{start.value(0), QString::fromUtf8(start.value(1)), head, received.mid(headEnd + 4, length)};
    received.clear();
    m_requests.append(request.method + ' ' + request.path);
    if (m_isHeld)
        m_waiting.append({socket, request});
    else
        answer(socket, request);
}

void WebServer::answer(QTcpSocket *socket, const Request &request)
{
    Reply reply = replyTo(request);
    if (onRequest)
        onRequest(request, reply);
    socket->write("HTTP/1.1 " + QByteArray::number(reply.status) + " Answer\r\nConnection: close\r\n" + reply.headers +
                  "Content-Length: " + QByteArray::number(reply.body.size()) + "\r\n\r\n" +
                  reply.body.mid(0, reply.breaksAfter));
    socket->disconnectFromHost();
}

WebServer::Reply WebServer::replyTo(const Request &request)
{
    Reply reply;
    const auto json = [](const QJsonObject &object) { return QJsonDocument(object).toJson(); };
    if (request.method == "PUT") {
        files.insert(request.path, request.body);
    } else if (request.path == QLatin1String("/cos/token")) {
        reply.body = json({{"host", address()}});
    } else if (request.path == QLatin1String("/lms/app/file/getFilesInfo")) {
        const QString ids = QUrlQuery(request.body).queryItemValue("fileIds", QUrl::FullyDecoded);
        const QString id = QJsonDocument::fromJson(ids.toUtf8()).array().first().toString();
        const QJsonObject file{{"file_save_path", courseFiles.value(id)}};
        reply.body = json(
            {{"error_info", QJsonObject{{"errno", courseFiles.contains(id) ? 1 : 0}}}, {"data", QJsonArray{file}}});
    } else if (files.contains(request.path)) {
        reply.body = files.value(request.path);
    } else {
        reply.status = 404;
    }
    return reply;
}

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
