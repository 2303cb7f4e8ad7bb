#include "olddocuments.h"

#include <QtTest>

class TestOldDocuments : public QObject
{
    Q_OBJECT

private slots:
    void writerMakesTheDocumentsWorkedOutByHand_data()
    {
        QTest::addColumn<int>("version");
        for (int version : {13, 15, 20, 30, 40})
            QTest::addRow("%d", version) << version;
    }
    void writerMakesTheDocumentsWorkedOutByHand()
    {
        QFETCH(int, version);
        const QByteArray written = OldDocuments::write(version, OldDocuments::smallDrawing(version));
        QCOMPARE(written.toHex(' '), OldDocuments::smallDocument(version).toHex(' '));
    }
};

QTEST_APPLESS_MAIN(TestOldDocuments)
#include "tst_olddocuments.moc"
