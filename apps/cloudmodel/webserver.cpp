/*
 * Answers HTTP requests in Qt's event loop, one for each connection. Bytes gather in a buffer per
 * socket, and serve() looks at it afresh whenever more arrive, until head and body are complete.
 * Then respondOn() hands the request to respond(), whose answer comes back through a callback to
 * send(), which closes the connection. Connections from other computers must pass letIn() first
 * and stay listed in m_strangers until they disconnect, so that idle ones can give way. While the
 * server is held, complete requests queue up in m_waiting.
 */
#include "webserver.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkInterface>
#include <QNetworkProxy>
#include <QRegularExpression>
#include <QTimer>
#include <QUrlQuery>

#include <algorithm>
#include <memory>
#include <utility>

namespace {

constexpr int LargestHead = 64 * 1024;
constexpr qint64 LargestBody = 50 * 1024 * 1024;
/** From other computers come photos, which their page makes smaller. */
constexpr qint64 LargestPhoto = 15 * 1024 * 1024;

// For other computers. Idle connections would take all file descriptors, and the program could save nothing any more.
constexpr int MostStrangers = 32;
constexpr int MostFromOneAddress = 4;

/** Requests to this computer go straight there, whatever proxy it has for the rest. */
class DirectWay : public QNetworkProxyFactory
{
public:
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery &query) override
    {
        if (QNetworkInterface::allAddresses().contains(QHostAddress(query.peerHostName())))
            return {QNetworkProxy::NoProxy};
        return systemProxyForQuery(query);
    }
};

/** Negative for a length that is none. */
qint64 bodyLength(const QByteArray &head)
{
    // The line break in front keeps the name from matching inside that of another header, such as
    // X-Content-Length.
    static const QRegularExpression lengthLine("\r\nContent-Length: *(\\d+)",
                                               QRegularExpression::CaseInsensitiveOption);
    const QString length = lengthLine.match(QString::fromLatin1(head)).captured(1);
    bool isNumber = true;
    // A missing header counts as 0, so a GET is complete with its head. Digits that overflow 64
    // bits fail to convert and give -1, which serve() refuses.
    const qint64 number = length.isEmpty() ? 0 : length.toLongLong(&isNumber);
    return isNumber ? number : -1;
}

void send(QTcpSocket *socket, const WebServer::Reply &reply)
{
    // Content-Length names the whole body even when breaksAfter cuts it, so the caller can tell
    // that the rest is lacking: 100 bytes with breaksAfter 30 announce 100 and send 30. The
    // default of -1 sends all.
    socket->write("HTTP/1.1 " + QByteArray::number(reply.status) + " Answer\r\nConnection: close\r\n" + reply.headers +
                  "Content-Length: " + QByteArray::number(reply.body.size()) + "\r\n\r\n" +
                  reply.body.mid(0, reply.breaksAfter));
    socket->disconnectFromHost();
}

} // namespace

WebServer::WebServer(quint16 port)
{
    QNetworkProxyFactory::setApplicationProxyFactory(new DirectWay);
    setProxy(QNetworkProxy::NoProxy);
    listen(QHostAddress::LocalHost, port);
    serveFor(this);
}

void WebServer::serveFor(QTcpServer *server)
{
    connect(server, &QTcpServer::newConnection, this, [this, server] {
        while (QTcpSocket *socket = server->nextPendingConnection()) {
            // Peer and own address are equal for a connection from this computer, be it over
            // loopback or over its network address. Others must pass letIn().
            if (socket->peerAddress() != socket->localAddress() && !letIn(socket)) {
                delete socket;
                continue;
            }
            const auto received = std::make_shared<QByteArray>();
            connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            connect(socket, &QTcpSocket::readyRead, this, [this, socket, received] {
                *received += socket->readAll();
                // A refused upload may go on sending while the socket closes. Its head is still in
                // the buffer, and without this test it would be refused again with each piece.
                if (socket->state() == QAbstractSocket::ConnectedState)
                    serve(socket, *received);
            });
        }
    });
}

bool WebServer::letIn(QTcpSocket *socket)
{
    const QHostAddress address = socket->peerAddress();
    const auto isThere = [&address](const Stranger &each) { return each.socket->peerAddress() == address; };
    if (std::count_if(m_strangers.cbegin(), m_strangers.cend(), isThere) >= MostFromOneAddress)
        return false;
    if (m_strangers.size() >= MostStrangers) {
        // One computer can have many addresses. A phone asks for its page at once, and the others make room for it.
        const auto idle = std::find_if(m_strangers.cbegin(), m_strangers.cend(),
                                       [](const Stranger &each) { return !each.isExpected; });
        if (idle == m_strangers.cend())
            return false;
        // abort() emits disconnected at once, and the handler that the idle connection got when it
        // was let in takes it out of the list. So there is room before the new one is appended,
        // but the iterator is no longer valid.
        idle->socket->abort();
    }
    auto *silence = new QTimer(socket);
    silence->setSingleShot(true);
    connect(silence, &QTimer::timeout, socket, &QTcpSocket::abort);
    // Bytes that go out count as a sign of life, so a slow download of a big file isn't cut off.
    connect(socket, &QTcpSocket::bytesWritten, silence, QOverload<>::of(&QTimer::start));
    silence->start(silenceMsec);
    m_strangers.append({socket, silence});
    connect(socket, &QTcpSocket::disconnected, this, [this, socket] {
        const auto isIt = [socket](const Stranger &each) { return each.socket == socket; };
        m_strangers.erase(std::remove_if(m_strangers.begin(), m_strangers.end(), isIt), m_strangers.end());
    });
    return true;
}

void WebServer::noteExpected(const QTcpSocket *socket, const Request &request)
{
    const auto stranger = std::find_if(m_strangers.begin(), m_strangers.end(),
                                       [socket](const Stranger &each) { return each.socket == socket; });
    if (stranger == m_strangers.end())
        return;
    // Each further piece of an allowed request starts the time anew. Pieces of an unfinished head
    // don't get here, so the head has to be complete within the first span.
    stranger->silence->start();
    if (std::exchange(stranger->isExpected, true) || request.method == "GET")
        return;
    // Whoever tries again has given up the upload before. All of them together would fill the memory.
    stranger->upload = request.path;
    const auto earlier = std::find_if(m_strangers.begin(), m_strangers.end(), [&](const Stranger &each) {
        return each.socket != socket && each.upload == request.path;
    });
    // This takes the earlier one out of m_strangers, so the iterators into the list must not be
    // used after it.
    if (earlier != m_strangers.end())
        earlier->socket->abort();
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
    // Emptied first, so that a request which is held while these are being answered joins a new
    // list.
    const QList<Waiting> waiting = std::exchange(m_waiting, {});
    for (const Waiting &each : waiting) {
        if (each.socket)
            respondOn(each.socket, each.request);
    }
}

void WebServer::serve(QTcpSocket *socket, QByteArray &received)
{
    const int headEnd = received.indexOf("\r\n\r\n");
    if (headEnd < 0) {
        if (received.size() > LargestHead)
            socket->abort();
        return;
    }
    const QByteArray head = received.left(headEnd + 2);
    const QByteArrayList start = head.left(head.indexOf("\r\n")).split(' ');
    Request request{start.value(0), QString::fromUtf8(start.value(1)), head, {}};
    request.isLocal = socket->peerAddress() == socket->localAddress();
    const qint64 length = bodyLength(head);
    if (!isAllowed(request) || length < 0 || length > (request.isLocal ? LargestBody : LargestPhoto)) {
        Reply refusal;
        refusal.status = isAllowed(request) ? 413 : 404;
        send(socket, refusal);
        return;
    }
    noteExpected(socket, request);
    // Nothing is taken out of the buffer yet: the next piece brings the same head here again.
    if (received.size() < headEnd + 4 + length)
        return;
    request.body = received.mid(headEnd + 4, int(length));
    received.clear();
    m_requests.append(request.method + ' ' + request.path);
    if (m_isHeld)
        m_waiting.append({socket, request});
    else
        respondOn(socket, request);
}

void WebServer::respondOn(QTcpSocket *socket, const Request &request)
{
    // The answer may come after the connection has gone, hence the guarded pointer. The reply is a
    // copy, which onRequest can change before it is sent.
    const QPointer<QTcpSocket> caller(socket);
    respond(request, [this, caller, request](Reply reply) {
        if (!caller) // it has gone, perhaps with the server
            return;
        if (onRequest)
            onRequest(request, reply);
        send(caller, reply);
    });
}

void WebServer::respond(const Request &request, const Answer &answer)
{
    Reply reply;
    const auto json = [](const QJsonObject &object) { return QJsonDocument(object).toJson(); };
    if (request.method == "PUT") {
        reply.status = keepFile(request.path, request.body) ? 200 : 403;
    } else if (request.path == QLatin1String("/cos/token")) {
        reply.body = json({{"host", address()}});
    } else if (request.path == QLatin1String("/lms/app/file/getFilesInfo")) {
        const QString ids = QUrlQuery(request.body).queryItemValue("fileIds", QUrl::FullyDecoded);
        const QString id = QJsonDocument::fromJson(ids.toUtf8()).array().first().toString();
        const QString path = courseFile(id);
        const QJsonObject file{{"file_save_path", path}};
        // Here errno is 1 for success and 0 for failure, so a null path gives 0.
        reply.body = json({{"error_info", QJsonObject{{"errno", path.isNull() ? 0 : 1}}}, {"data", QJsonArray{file}}});
    } else {
        reply.body = file(request.path);
        // Null, not empty, means missing: a file without bytes that isn't null still gets 200.
        reply.status = reply.body.isNull() ? 404 : 200;
    }
    answer(reply);
}

bool WebServer::keepFile(const QString &path, const QByteArray &bytes)
{
    files.insert(path, bytes);
    return true;
}

QString WebServer::courseFile(const QString &id) const
{
    return courseFiles.value(id);
}

QByteArray WebServer::file(const QString &path) const
{
    return files.value(path);
}
