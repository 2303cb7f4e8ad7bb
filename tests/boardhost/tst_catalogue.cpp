/*
 * Collects the text ids that have a filled translation in the catalogue, then looks up the ids
 * quoted in the C++ sources of four folders. An id without an entry is listed with the file that
 * uses it, and that list becomes the failure message.
 */
#include <QDirIterator>
#include <QRegularExpression>
#include <QtTest>

/** The board shows texts by id only. One without an entry in the library's catalogue would show its bare id. */
class tst_Catalogue : public QObject
{
    Q_OBJECT

private slots:
    void everyIdHasAText()
    {
        const QString root = qEnvironmentVariable("ZEL_SOURCE_FOLDER") + "/";
        const QString catalogue = read(root + "libs/board/ZelPainter/translations/zelpainter_en.ts");
        QSet<QString> known;
        // The plus after [^<] asks for at least one character, so an entry whose translation is
        // empty does not count as known.
        const QRegularExpression entry(R"re(id="(ID_\w+)"><source></source><translation>[^<]+<)re");
        for (auto match = entry.globalMatch(catalogue); match.hasNext();)
            known += match.next().captured(1);
        // read returns an empty string when a file cannot be opened, so a catalogue that is not
        // found ends the test here.
        QVERIFY(known.contains("ID_OK"));

        const QRegularExpression use(R"re("(ID_\w+)")re");
        QStringList missing;
        int uses = 0;
        for (const char *folder : {"libs", "apps", "platform", "accelerate"}) {
            QDirIterator files(root + folder, {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
            while (files.hasNext()) {
                const QString path = files.next();
                const QString source = read(path);
                for (auto match = use.globalMatch(source); match.hasNext(); ++uses) {
                    const QString id = match.next().captured(1);
                    if (!known.contains(id))
                        missing += path.mid(root.size()) + ": " + id;
                }
            }
        }
        // With no use found, the missing list would be empty as well and the test would pass
        // without having compared anything.
        QVERIFY(uses > 0);
        QVERIFY2(missing.isEmpty(), qPrintable(missing.join('\n')));
    }

private:
    static QString read(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }
};

QTEST_GUILESS_MAIN(tst_Catalogue)
#include "tst_catalogue.moc"
