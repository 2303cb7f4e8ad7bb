/*
 * Checks the message boxes, role answers and settings that board views work with. A call that
 * opens a box returns once the box is gone, so the tests set up the answer first and then make the
 * call. Roles and settings are compared with their sources: the living Model, the ini file and the
 * shared ZelSettings.
 */
#include "LinkEngine/commandusersettings.h"
#include "LinkEngine/model.h"
#include "ZelBaseSupport/interfacemngr.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelBaseSupport/zelrolemngrdefault.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "ZelUtils/zelsettings.h"
#include "boxanswer.h"
#include "popups/thememessagebox.h"

#include <QAbstractButton>
#include <QSignalSpy>
#include <QtTest>

using Warning = void (ZelMsgBox::*)(QWidget *);
// Lets a pointer to a member function travel in a QVariant, which a test data column needs.
Q_DECLARE_METATYPE(Warning)

/** The services that a view gets: warnings, roles and settings. */
class ViewServicesTest : public QObject
{
    Q_OBJECT

private slots:
    void eachWarningHasOneButtonAndGoes_data()
    {
        QTest::addColumn<Warning>("warning");
        QTest::newRow("copy") << &ZelMsgBox::showExceedCopyCount;
        QTest::newRow("pictures") << &ZelMsgBox::showExceedPixmapCount;
        QTest::newRow("items") << &ZelMsgBox::showExceedItemCount;
        QTest::newRow("two teachers") << &ZelMsgBox::showNotSupportDoubleTeacher;
        QTest::newRow("no file") << &ZelMsgBox::showNotExistFile;
        QTest::newRow("bad file") << &ZelMsgBox::showFileEncounteredProblem;
    }
    void eachWarningHasOneButtonAndGoes()
    {
        QFETCH(Warning, warning);
        for (bool inClassroom : {true, false}) {
            QWidget parent;
            const QPointer<ZelMsgBox> service = InterfaceMngr().createMsgBoxMngr(inClassroom);
            QPointer<ZelMessageBox> seen;
            // Stays 0 if no box opens, so a silent warning fails too.
            int buttons = 0;
            whenBoxOpens([&](ZelMessageBox *box) {
                seen = box;
                buttons = box->findChildren<QAbstractButton *>().size();
                box->button(ZelMessageBox::Ok)->click();
            });
            (service->*warning)(&parent);
            QCOMPARE(buttons, 1);
            // The box has to be destroyed, not just hidden. The event loop runs meanwhile, because
            // the deletion may be deferred.
            QTRY_VERIFY(!seen);
            delete service;
        }
    }

    void boxesWithoutAnAnswerMeanCancel()
    {
        auto *parent = new QWidget;
        const auto ask = [&parent] {
            return ThemeMessageBox<0>::question(parent, "title", "text", ZelMessageBox::Yes | ZelMessageBox::No,
                                                ZelMessageBox::Yes);
        };
        // Closing gives Cancel, although Yes is the default button and Cancel isn't offered at
        // all.
        whenBoxOpens([](ZelMessageBox *box) { box->close(); });
        QCOMPARE(ask(), ZelMessageBox::Cancel);
        answerNextBox(ZelMessageBox::No);
        QCOMPARE(ask(), ZelMessageBox::No);
        // The parent goes while the question is still open, and the call must survive that. It
        // comes last because nothing can use the parent afterwards.
        whenBoxOpens([&parent](ZelMessageBox *) { delete parent; });
        QCOMPARE(ask(), ZelMessageBox::Cancel);
    }

    void rolesComeFromTheClassroomWhileThereIsOne()
    {
        {
            // Without a Model the name falls back to the number as text, and the user counts as a
            // teacher. The block ends this service before a Model exists.
            ZelRoleMngrDefault alone;
            QCOMPARE(alone.getUserName(77), QString("77"));
            QVERIFY(alone.isTeacher(77));
        }
        Model model;
        User pupil;
        pupil.name = "Ann";
        model.setUser(77, pupil);
        ZelRoleMngrDefault roles;
        QCOMPARE(roles.getUserName(77), QString("Ann"));
        QVERIFY(!roles.isTeacher(77));
        QSignalSpy authorized(&roles, &ZelRoleMngr::authorizeStateChanged);
        emit model.getCommandUserSettings()->authorizeStateChanged(77, true);
        QCOMPARE(authorized.size(), 1);
    }

    void menuSwitchOutlivesTheService()
    {
        QFile::remove(QCoreApplication::applicationDirPath() + "/config/zelPainter.ini");
        // Each line makes a new temporary object, so a true read later can't come from a member.
        // The file is removed first, lest an earlier run decide the result.
        QVERIFY(!ZelXSettings().isShowMenu());
        ZelXSettings().setShowMenu(true);
        QVERIFY(ZelXSettings().isShowMenu());
        QFile::remove(QCoreApplication::applicationDirPath() + "/config/zelPainter.ini");
    }

    void hostSettingsReachTheBoard()
    {
        ZelXSettingsDefault settings;
        QSignalSpy pressure(&settings, &ZelXSettings::pressureLineFlagSignal);
        ZelSettings::instance()->setPressureLineFlag(true);
        // value() gives an empty list and then an invalid QVariant if no signal came, so the
        // comparison fails instead of reading past the end.
        QCOMPARE(pressure.value(0).value(0).toBool(), true);
        settings.setSetting("Blackboard/Key", 5);
        QCOMPARE(ZelSettings::instance()->getSetting("Blackboard/Key").toInt(), 5);
    }
};

QTEST_MAIN(ViewServicesTest)
#include "tst_viewservices.moc"
