#pragma once

#include <QByteArray>
#include <QObject>
#include <QPixmap>
#include <QSize>
#include <QString>

/**
 * How a board enciphers, packs and dates its documents, and loads pictures of a bounded size. This class passes
 * everything through; the view gets the working one, ZelMixDefault, from its interface manager and owns it. Cipher and
 * gzip may be called on any thread.
 */
class ZelMix : public QObject
{
public:
    ZelMix();
    ~ZelMix() override;

    /** Enciphers and deciphers alike. An empty answer to bytes that are not empty means failure. */
    virtual QByteArray crypt(QByteArray bytes);
    virtual QByteArray cryptFile(const QString path);
    /** One gzip member, or nothing when the bytes could not be packed. */
    virtual QByteArray GZipCompress(QByteArray &bytes);
    virtual QByteArray GZipUnCompress(QByteArray &bytes);
    /** Seconds since 1970-01-01 UTC. */
    virtual qint64 currentTime();
    /** Whether enciphering works. Ask before anything is written. */
    virtual bool hasDocumentKey();

    /** A picture no wider than max, with its stored orientation applied. */
    static QPixmap loadFromPath(const QString &path, QSize max);
    /** Loads a picture whatever its file name says. */
    static QPixmap loadPixmap(const QString &path);
};
