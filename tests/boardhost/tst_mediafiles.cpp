/*
 * Hands lists of files to MediaFiles and checks its ready signal, whose first argument is an array
 * of cards and whose second names the files that gave none. The files are made in a temporary
 * folder, and a local QObject owns the MediaFiles of each test.
 */
#include "mediafiles.h"

#include <QDataStream>
#include <QJsonObject>
#include <QtTest>

/** Sounds and films that somebody has chosen from the disk. */
class TestMediaFiles : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Comes before the storage is set up, so that standard paths looked up from here on are
        // the test locations.
        QStandardPaths::setTestModeEnabled(true);
        MediaFiles::useAsStorage();
    }

    void brokenFilesAreNamedAndTheRestBecomesCards()
    {
        const QByteArray sound = wave(8000);
        QObject board;
        // Three of the five fail in different ways: wrong content, no content, no file. Cards and
        // failures must both keep the order of this list.
        const auto *media =
            new MediaFiles({write("noise.mp3", "no sound"), write("empty.wav", {}), write("first.wav", sound),
                            m_folder.filePath("gone.wav"), write("second.wav", sound)},
                           &board);
        const QSignalSpy ready(media, &MediaFiles::ready);
        QTRY_COMPARE_WITH_TIMEOUT(ready.size(), 1, 60000);
        QStringList names;
        for (const QJsonValue &card : ready.first().at(0).toJsonArray())
            names << card.toObject().value("fileName").toString();
        QCOMPARE(names, QStringList({"first.wav", "second.wav"}));
        QCOMPARE(ready.first().at(1).toStringList(), QStringList({"noise.mp3", "empty.wav", "gone.wav"}));
    }

    /** Of a film that was cut off behind its first bytes the player tells only now and then. */
    void silentPlayerIsGivenUp()
    {
        const QString film = write("half.mp4", QByteArray::fromHex("00000018667479706d703432"));
        QObject board;
        const auto *media = new MediaFiles({film, film, film, film}, &board, 300);
        const QSignalSpy ready(media, &MediaFiles::ready);
        QTRY_COMPARE_WITH_TIMEOUT(ready.size(), 1, 60000);
        // The same path four times counts as four failures, not one.
        QCOMPARE(ready.first().at(1).toStringList().size(), 4);
    }

private:
    QString write(const char *name, const QByteArray &content)
    {
        QFile file(m_folder.filePath(name));
        if (file.open(QIODevice::WriteOnly))
            file.write(content);
        return file.fileName();
    }

    /** Silence, 8000 samples a second. */
    static QByteArray wave(int samples)
    {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        stream.writeRawData("RIFF", 4);
        // 36 is what follows this field before the samples: 4 for WAVE, 8 + 16 for the format
        // chunk and 8 for the head of the data chunk. 8000 samples of one byte give 8036.
        stream << quint32(36 + samples);
        stream.writeRawData("WAVEfmt ", 8);
        stream << quint32(16) << quint16(1) << quint16(1) << quint32(8000) << quint32(8000) << quint16(1) << quint16(8);
        stream.writeRawData("data", 4);
        stream << quint32(samples);
        // Samples of 8 bits are unsigned, so silence is the middle value 0x80 and not 0.
        return bytes + QByteArray(samples, char(0x80));
    }

    QTemporaryDir m_folder;
};

QTEST_MAIN(TestMediaFiles)
#include "tst_mediafiles.moc"
