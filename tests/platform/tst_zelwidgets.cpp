/*
 * Checks two widgets by what a user would notice. A message box must return and signal the right
 * answer however it ends, and a balloon must stay hidden without text, fit on its board and vanish
 * unaided. boxAnswers runs once for each row of boxAnswers_data, with a fresh parent and box. Both
 * tests rely on a running event loop, inside exec and inside QTRY_VERIFY.
 */
#include "ZelWidgets/qballoontip.h"
#include "ZelWidgets/zelmessagebox.h"

#include <QCheckBox>
#include <QtTest>

class tst_ZelWidgets : public QObject
{
    Q_OBJECT

private slots:
    void boxAnswers_data()
    {
        QTest::addColumn<int>("ending");
        QTest::addColumn<int>("answer");
        QTest::addColumn<int>("signalled"); // 0 = nobody is left to tell
        QTest::newRow("button") << 0 << int(ZelMessageBox::No) << int(ZelMessageBox::No);
        QTest::newRow("closed by its frame") << 1 << int(ZelMessageBox::Cancel) << int(ZelMessageBox::Cancel);
        QTest::newRow("parent dies") << 2 << int(ZelMessageBox::Cancel) << 0;
    }

    void boxAnswers()
    {
        QFETCH(int, ending);
        QFETCH(int, answer);
        QFETCH(int, signalled);
        auto parent = std::make_unique<QWidget>();
        parent->show();
        // Turns null once the box is deleted, which the last check needs in each row.
        QPointer<ZelMessageBox> box =
            new ZelMessageBox(parent.get(), "Title", "Text", ZelMessageBox::Yes | ZelMessageBox::No, ZelMessageBox::Yes,
                              nullptr, ZelMessageBox::Theme0);
        box->setAttribute(Qt::WA_DeleteOnClose);
        QVERIFY(!box->button(ZelMessageBox::Ok));
        int told = 0;
        connect(box, &ZelMessageBox::buttonClicked, this, [&](ZelMessageBox::StandardButton button) { told = button; });
        // exec blocks, so the ending is queued beforehand and runs from inside its event loop. In
        // the third row the parent deletes the box while exec is still on the stack.
        QTimer::singleShot(0, this, [&] {
            if (ending == 0)
                box->button(ZelMessageBox::No)->click();
            else if (ending == 1)
                box->close();
            else
                parent.reset();
        });
        QCOMPARE(box->exec(), answer);
        QCOMPARE(told, signalled);
        QVERIFY(!box);
    }

    void balloonGoesByItself()
    {
        QWidget board;
        board.resize(300, 200);
        board.show();
        QBalloonTip tip(&board, false, false, QString());
        tip.setDisplayDuration(1);
        tip.showBalloon();
        QVERIFY(!tip.isVisible()); // nothing to say
        tip.setBalloonMessage(QString("The pasted text was too long and has been shortened. ").repeated(3), 0);
        tip.showBalloon();
        QVERIFY(tip.isVisible());
        QVERIFY(board.rect().contains(tip.geometry()));
        QTRY_VERIFY(!tip.isVisible());
    }
};

QTEST_MAIN(tst_ZelWidgets)
#include "tst_zelwidgets.moc"
