#pragma once

#include "webserver.h"

/**
 * The classroom's cloud on a small scale: the storage for pictures and the services that boards ask for. Files lie in a
 * folder, because boards that are opened again name them. The loopback address is for the boards. Phones need another
 * one; there other computers get the pages for photos and nothing else.
 */
class CloudModel : public WebServer
{
    Q_OBJECT

public:
    explicit CloudModel(const QString &folder, quint16 port = 0);

    /** Lets phones in, which find this computer at the address. Empty, or why that can't be. */
    QString openForPhones(const QHostAddress &address);
    /** Where the photo pages are, without a "/" at the end. */
    QString photoAddress() const;
    /** Nobody waits for photos any more. */
    void forgetPhotoPages() { m_photoPages.clear(); }
    /** The code is on show no more. Whoever has opened its page may still send the photo. */
    void forgetUnopenedPages();

    /** Background removal takes at least so long. */
    int cutOutMsec = 0;
    /** Its files can be fetched, too, and nothing is put there. */
    QString furtherFolder;

signals:
    /** Whoever opens this address can send a photo to the board that asked. */
    void photoPageMade(const QString &address);

protected:
    bool isAllowed(const Request &request) const override;
    void respond(const Request &request, const Answer &answer) override;
    bool keepFile(const QString &path, const QByteArray &bytes) override;
    /** Each file has its path as its id. */
    QString courseFile(const QString &id) const override;
    QByteArray file(const QString &path) const override;

private:
    bool isFromOwnPage(const Request &request) const;
    void removeBackground(const Request &request, const Answer &answer);
    void makePhotoPage(const Request &request, const Answer &answer);
    void respondOnPhotoPage(const Request &request, const Answer &answer);

    const QString m_folder;
    QTcpServer m_phones;
    struct PhotoPage
    {
        /** What the classroom tells the board along with the photo. */
        QByteArray appendix;
        bool isOpened = false;
    };
    /** By their paths. Each takes one photo. */
    QHash<QString, PhotoPage> m_photoPages;
};
