/*
 * Plays the part of a cloud on top of a small web server: it keeps and finds files in folders,
 * cuts out the background of a picture, and makes upload pages for phones. respond() picks out the
 * requests for cutting and for photo pages and leaves the others to WebServer. A photo page lives
 * in m_photoPages under a random path, from makePhotoPage() until photos are posted to it or
 * forgetUnopenedPages() drops it. Files pass the same check of their path whether they are written
 * or read.
 */
#include "cloudmodel.h"

#include "cutout.h"

#include "LinkEngine/commanduploadphoto.h"

#include <QCoreApplication>
#include <QDate>
#include <QDir>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkProxy>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSaveFile>
#include <QThreadPool>
#include <QTimer>
#include <QUrl>
#include <QUrlQuery>

#include <algorithm>

namespace {

WebServer::Reply json(const QJsonObject &object)
{
    WebServer::Reply reply;
    reply.headers = "Content-Type: application/json\r\n";
    reply.body = QJsonDocument(object).toJson();
    return reply;
}

QString randomName()
{
    quint32 numbers[4]; // 128 bits that nobody can guess
    QRandomGenerator::system()->fillRange(numbers);
    return QByteArray(reinterpret_cast<const char *>(numbers), sizeof numbers).toHex();
}

/** Nothing that could lead out of the folder: each part of the path begins with a letter or a digit. */
bool isPlain(const QString &path)
{
    // A path such as /pictures/a1.png matches; /../a1.png does not, and neither does an empty path
    // or one that ends in a slash.
    static const QRegularExpression plain("\\A(/[A-Za-z0-9][A-Za-z0-9._-]*)+\\z");
    return plain.match(path).hasMatch();
}

} // namespace

CloudModel::CloudModel(const QString &folder, quint16 port)
    : WebServer(port)
    , m_folder(folder)
{
    // Resources in a static library may go unregistered without this, and the photo page is read
    // from them.
    Q_INIT_RESOURCE(cloudmodel);
}

// Listens on a second address with the same port. Returns an empty string on success, or else the
// error. When the address is already served, photoAddress() falls back to the main one.
QString CloudModel::openForPhones(const QHostAddress &address)
{
    if (address == serverAddress())
        return QString();
    m_phones.setProxy(QNetworkProxy::NoProxy);
    serveFor(&m_phones);
    return m_phones.listen(address, serverPort()) ? QString() : m_phones.errorString();
}

QString CloudModel::photoAddress() const
{
    if (!m_phones.isListening())
        return address();
    QUrl url;
    url.setScheme("http");
    url.setHost(m_phones.serverAddress().toString());
    url.setPort(serverPort());
    return url.toString();
}

void CloudModel::forgetUnopenedPages()
{
    for (auto page = m_photoPages.begin(); page != m_photoPages.end();) {
        if (page->isOpened)
            ++page;
        else
            page = m_photoPages.erase(page);
    }
}

// Phones, which are not local, reach only the photo pages that exist at the moment.
bool CloudModel::isAllowed(const Request &request) const
{
    return isFromOwnPage(request) && (request.isLocal || m_photoPages.contains(request.path));
}

/** A browser on this computer shows pages of others, too. It says where they come from, and what they call this one. */
bool CloudModel::isFromOwnPage(const Request &request) const
{
    static const QRegularExpression line("\r\n(?:Host: *|Origin: *(?:http://)?)([^\r\n]*)",
                                         QRegularExpression::CaseInsensitiveOption);
    const QStringList own{QUrl(address()).authority(), QUrl(photoAddress()).authority()};
    for (auto named = line.globalMatch(QString::fromLatin1(request.headers)); named.hasNext();) {
        if (!own.contains(named.next().captured(1).trimmed(), Qt::CaseInsensitive))
            return false;
    }
    return true;
}

void CloudModel::respond(const Request &request, const Answer &answer)
{
    const bool isPost = request.method == "POST";
    if (isPost && request.path == QLatin1String("/ai/rmbg"))
        removeBackground(request, answer);
    else if (isPost && request.path == QLatin1String("/api/halvion.api.php?action=getPicQcode"))
        makePhotoPage(request, answer);
    else if (m_photoPages.contains(request.path))
        respondOnPhotoPage(request, answer);
    else
        WebServer::respond(request, answer);
}

void CloudModel::removeBackground(const Request &request, const Answer &answer)
{
    const QUrl source(QJsonDocument::fromJson(request.body).object().value("src").toString());
    // Only a picture of this server is read: without path and query, its address must equal the
    // server's own. For another the picture stays empty.
    const bool isHere = source.adjusted(QUrl::RemovePath | QUrl::RemoveQuery) == QUrl(this->address());
    const QByteArray picture = isHere ? file(source.path()) : QByteArray();
    QElapsedTimer clock;
    clock.start();
    // An empty result or a failed write is answered at once. A success waits until cutOutMsec have
    // passed since the clock started: if that were 3000 and the work took 1200, another 1800.
    const auto finish = [this, answer, clock](const QByteArray &result) {
        const QString path = QDate::currentDate().toString("/yyyyMMdd/") + randomName() + ".png";
        if (result.isEmpty() || !keepFile(path, result)) {
            answer(json({{"status", "FAILED"}, {"msg", "There is no such picture."}}));
            return;
        }
        const QString address = this->address() + path;
        QTimer::singleShot(std::max(0, cutOutMsec - int(clock.elapsed())), this, [answer, address] {
            answer(json({{"status", "SUCCESS"}, {"dst", address}}));
        });
    };
    // A large picture takes a second or more.
    QThreadPool::globalInstance()->start([guard = QPointer<CloudModel>(this), finish, picture] {
        const QByteArray result = cutOut(picture);
        // finish uses this model, which may be destroyed while the thread works. The guard is
        // therefore asked in the application's thread, just before the call, and not in the
        // worker.
        const auto deliver = [guard, finish, result] {
            if (guard)
                finish(result);
        };
        QMetaObject::invokeMethod(qApp, deliver, Qt::QueuedConnection); // the application waits for its threads
    });
}

void CloudModel::makePhotoPage(const Request &request, const Answer &answer)
{
    const QUrlQuery form(QString::fromLatin1(request.body));
    const auto field = [&form](const char *name) { return form.queryItemValue(name, QUrl::FullyDecoded); };
    const QString path = "/photo/" + randomName();
    const QJsonObject appendix{{"SID", field("SID")},
                               {"CourseID", field("clientCourseId")},
                               {"CID", field("clientClassId")},
                               {"TimeStamp", field("imageIndex")}};
    // Stored before the signal and the answer, so that the page is there for whoever follows its
    // address at once.
    m_photoPages.insert(path, {QJsonDocument(appendix).toJson()});
    emit photoPageMade(photoAddress() + path);
    answer(json({{"error_info", QJsonObject{{"errno", 1}, {"error", ""}}},
                 {"data", QJsonObject{{"pageUrl", path}, {"imageIndex", field("imageIndex")}}}}));
}

void CloudModel::respondOnPhotoPage(const Request &request, const Answer &answer)
{
    Reply reply;
    if (request.method == "POST") {
        // Taking the page out makes its path good for one upload.
        const QByteArray appendix = m_photoPages.take(request.path).appendix;
        answer(reply);
        // The board may open a window and stay in it, and the connection must not wait for that.
        const auto deliver = [appendix, photos = request.body] { CommandUploadPhoto::deliver(1, appendix, photos); };
        QMetaObject::invokeMethod(this, deliver, Qt::QueuedConnection);
        return;
    }
    // From now on forgetUnopenedPages() keeps the page, as its photos may still be on the way.
    m_photoPages[request.path].isOpened = true;
    QFile page(":/cloudmodel/photopage.html");
    page.open(QIODevice::ReadOnly);
    reply.headers = "Content-Type: text/html; charset=utf-8\r\n";
    reply.body = page.readAll();
    answer(reply);
}

bool CloudModel::keepFile(const QString &path, const QByteArray &bytes)
{
    if (!isPlain(path))
        return false;
    const QString name = m_folder + path;
    // A QSaveFile replaces the target only at commit(), so a write that fails leaves an older file
    // as it was.
    QSaveFile file(name);
    return QDir().mkpath(QFileInfo(name).path()) && file.open(QIODevice::WriteOnly) &&
           file.write(bytes) == bytes.size() && file.commit();
}

QString CloudModel::courseFile(const QString &id) const
{
    return file('/' + id).isNull() ? QString() : id;
}

QByteArray CloudModel::file(const QString &path) const
{
    if (!isPlain(path))
        return QByteArray();
    // The first folder wins when both have the path. An unset one is skipped, since the path would
    // then start at the root of the file system.
    for (const QString &folder : {m_folder, furtherFolder}) {
        QFile file(folder + path);
        if (!folder.isEmpty() && file.open(QIODevice::ReadOnly))
            return file.readAll();
    }
    return QByteArray();
}
