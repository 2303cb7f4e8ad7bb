#pragma once

#include <QHash>
#include <QHostAddress>
#include <QPointer>
#include <QStringList>
#include <QTcpServer>
#include <QTcpSocket>

#include <functional>

class QTimer;

/**
 * A web server that runs in the program's own event loop. It hands out credentials, keeps what is uploaded and gives it
 * back. A test can change each answer, or hold all of them back for a while.
 */
class WebServer : public QTcpServer
{
public:
    struct Request
    {
        QByteArray method;
        /** With the query. */
        QString path;
        QByteArray headers;
        QByteArray body;
        /** Whether it comes from this computer. */
        bool isLocal = true;
    };
    struct Reply
    {
        int status = 200;
        QByteArray body;
        /** Further lines, each with its end. */
        QByteArray headers;
        /** The connection ends after so many bytes of the body. */
        int breaksAfter = -1;
    };

    /** On the loopback address. Port 0 is one that is free. Where it can't listen, isListening() says so. */
    explicit WebServer(quint16 port = 0);
    ~WebServer() override = default;

    /** Without a "/" at the end. */
    virtual QString address() const;

    /** What can be fetched, by path. */
    QHash<QString, QByteArray> files;
    /** Where the course-file service says that the file with this id lies. */
    QHash<QString, QString> courseFiles;
    /** May change the answer to a request. */
    std::function<void(const Request &, Reply &)> onRequest;

    /** Another computer is cut off that asks for nothing it may have, or stops in the middle, for so long. */
    int silenceMsec = 10000;

    /** While it is on, requests wait for their answers. */
    void setHeld(bool on);
    /** Each request so far, for instance "GET /a.png". */
    const QStringList &requests() const { return m_requests; }

protected:
    /** Also serves whoever connects to this one. */
    void serveFor(QTcpServer *server);

    using Answer = std::function<void(const Reply &)>;

    /** Asked before the body is read. */
    virtual bool isAllowed(const Request &) const { return true; }
    /** Answers at once or later, in the thread of the server. */
    virtual void respond(const Request &request, const Answer &answer);
    /** False when the file can't be kept. */
    virtual bool keepFile(const QString &path, const QByteArray &bytes);
    /** Where the file with this id lies. Null when there is none. */
    virtual QString courseFile(const QString &id) const;
    /** Null when there is no such file. */
    virtual QByteArray file(const QString &path) const;

private:
    struct Waiting
    {
        QPointer<QTcpSocket> socket;
        Request request;
    };

    /** A connection from another computer. */
    struct Stranger
    {
        QTcpSocket *socket;
        QTimer *silence;
        bool isExpected = false;
        /** Where it sends something. */
        QString upload{};
    };

    /** False when other computers have too many connections. */
    bool letIn(QTcpSocket *socket);
    /** It asks for what it may have. */
    void noteExpected(const QTcpSocket *socket, const Request &request);
    void serve(QTcpSocket *socket, QByteArray &received);
    void respondOn(QTcpSocket *socket, const Request &request);

    /** In the order in which they came. */
    QList<Stranger> m_strangers;
    bool m_isHeld = false;
    QList<Waiting> m_waiting;
    QStringList m_requests;
};
