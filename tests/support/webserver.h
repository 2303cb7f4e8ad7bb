#pragma once

#include <QHash>
#include <QPointer>
#include <QStringList>
#include <QTcpServer>
#include <QTcpSocket>

#include <functional>

/**
 * A web server on the loopback address that runs in the test's event loop. It hands out credentials, keeps what is
 * uploaded and gives it back. A test can change each answer, or hold all of them back for a while.
 */
class WebServer : public QTcpServer
{
public:
    struct Request
    {
        QByteArray method;
        QString path;
        QByteArray headers;
        QByteArray body;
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

    WebServer();
    ~WebServer() override = default;

    /** Without a "/" at the end. */
    virtual QString address() const;

    /** What can be fetched, by path. */
    QHash<QString, QByteArray> files;
    /** Where the course-file service says that the file with this id lies. */
    QHash<QString, QString> courseFiles;
    /** May change the answer to a request. */
    std::function<void(const Request &, Reply &)> onRequest;

    /** While it is on, requests wait for their answers. */
    void setHeld(bool on);
    /** Each request so far, for instance "GET /a.png". */
    const QStringList &requests() const { return m_requests; }

private:
    struct Waiting
    {
        QPointer<QTcpSocket> socket;
        Request request;
    };

    void serve(QTcpSocket *socket, QByteArray &received);
    void answer(QTcpSocket *socket, const Request &request);
    Reply replyTo(const Request &request);

    bool m_isHeld = false;
    QList<Waiting> m_waiting;
    QStringList m_requests;
};

/** The same by https. All requests of the process trust its certificate, which holds for the loopback address. */
class SecureWebServer : public WebServer
{
public:
    SecureWebServer();

    QString address() const override;

protected:
    void incomingConnection(qintptr handle) override;
};
