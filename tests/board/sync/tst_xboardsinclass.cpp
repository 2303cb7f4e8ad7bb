#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "lesson.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelxpainter.h"

namespace {

/** Long enough for strokes to cross on the way. */
const int delayMsec = 15;

/** A participant of his own on the class's path, with a classic board or an X board. */
template <typename Board>
std::unique_ptr<ZelGraphicsView> makeBoard(quint8 deviceCode)
{
    const quint64 user = 100 + deviceCode;
    const QString name = QString("bb-%1").arg(deviceCode);
    ZelLoopback::join("class", name.toStdString(), user);
    ZelEngine::CoreEngine::instance()->setUserId(user);
    auto board = std::make_unique<Board>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    board->initName(name, BoardSmall, true);
    board->setPainterEnable(true);
    return board;
}

std::unique_ptr<Participant> join(int number)
{
    const quint8 deviceCode = quint8(number + 1);
    return std::make_unique<Participant>(number % 2 == 0 ? makeBoard<ZelPainter>(deviceCode)
                                                         : makeBoard<ZelXPainter>(deviceCode));
}

const QVector<LessonKind> &kinds()
{
    static const QVector<LessonKind> all = QVector<LessonKind>{{"waits", 12,
                                                                [](Participant &, QRandomGenerator &random) {
                                                                    QTest::qWait(random.bounded(2 * delayMsec));
                                                                }}} +
                                           personKinds();
    return all;
}

/** What is different at the end. */
QString difference(const QVector<LessonStep> &steps)
{
    ZelLoopback::reset();
    ZelLoopback::setDelay(delayMsec);
    Model classroom;
    std::vector<std::unique_ptr<Participant>> all;
    all.push_back(join(0));
    all.push_back(join(1));
    const auto compare = [&all](const char *when) {
        for (const auto &one : all) {
            one->signIn();
            one->release();
            one->endEdit();
        }
        QString found;
        const bool isAlike = QTest::qWaitFor([&] {
            found.clear();
            for (size_t i = 1; i < all.size() && found.isEmpty(); ++i)
                found = all.front()->difference(*all[i]);
            return found.isEmpty();
        });
        return isAlike ? QString() : when + found;
    };
    for (const LessonStep &step : steps) {
        QRandomGenerator random(step.seed);
        Participant &who = *all[size_t(step.who)];
        who.signIn();
        kinds()[step.kind].act(who, random);
    }
    QString found = compare("at the end: ");
    if (!found.isEmpty())
        return found;
    all.push_back(join(2));
    all.push_back(join(3));
    found = compare("with late boards: ");
    for (size_t i = 0; i < all.size() && found.isEmpty(); ++i) {
        all[i]->signIn();
        all[i]->board.scene()->undo();
        found = compare("after an undo: ");
    }
    return found;
}

} // namespace

/** X boards on the real channel, beside classic ones. */
class TestXBoardsInClass : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ZelSettings::instance()->setSetting("BB_TIME_INTERVAL", 5); }

    void anyLessonEndsAlike() { QCOMPARE(countDifferentLessons(kinds(), 2, 60, 2, difference), 0); }
};

QTEST_MAIN(TestXBoardsInClass)
#include "tst_xboardsinclass.moc"
