#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "lesson.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"

namespace {

struct Unit
{
    quint64 user;
    /** An empty one clears all boards. */
    QByteArray record;
};
/** What the server of a class was sent, in the order that holds for all. */
using Log = QVector<Unit>;

/** Boards of both kinds take turns. */
std::unique_ptr<ZelGraphicsView> makeBoard(quint8 deviceCode)
{
    ZelEngine::CoreEngine::instance()->setUserId(100 + deviceCode);
    if (deviceCode % 2 != 0)
        return std::make_unique<ZelGraphicsView>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    auto board = std::make_unique<ZelXPainter>(nullptr, 1280, 720, 3, ResizeFit, false, deviceCode);
    board->setPainterEnable(true);
    return board;
}

/** His records leave, and he hears of the others, whenever the test lets him. */
class Pupil : public Participant
{
public:
    Pupil(quint8 deviceCode, Log &log)
        : Participant(makeBoard(deviceCode))
        , m_log(log)
    {
        if (!board.scene()->getBoardPlayer())
            board.scene()->initBoardPlayer(board.view());
        board.scene()->setRecordSink([this](const QByteArray &record) {
            m_outgoing.append({board.view()->getUid(), record});
        });
        reconnect();
        hearAll();
    }
    ~Pupil() override
    {
        board.scene()->setRecordSink([](const QByteArray &) {});
    }

    void send(int count)
    {
        m_log += m_outgoing.mid(0, count);
        m_outgoing.remove(0, qMin(count, m_outgoing.size()));
    }
    void sendAll() { send(m_outgoing.size()); }
    /** Of a history at first, if one is on its way. */
    void hear(int count)
    {
        BoardPlayer *player = board.scene()->getBoardPlayer();
        for (; count > 0; --count) {
            if (m_heard == m_historyEnd) {
                m_historyEnd = -1;
                player->onCopyFinished();
            }
            if (m_heard == m_log.size())
                return;
            const Unit &unit = m_log[m_heard++];
            if (unit.record.isEmpty())
                player->onClear(unit.user, {});
            else
                player->onPlay(QString(), unit.user, unit.record, m_heard > m_historyEnd);
        }
    }
    void hearAll() { hear(m_log.size() + 1); }
    /** All that the server keeps comes once more, and with it what was missed. */
    void reconnect()
    {
        endEdit();
        board.scene()->awaitHistory();
        m_historyEnd = m_log.size();
        m_heard = m_historyEnd;
        while (m_heard > 0 && !m_log[m_heard - 1].record.isEmpty())
            --m_heard;
    }

private:
    Log &m_log;
    Log m_outgoing;
    int m_heard = 0;
    /** -1 when all of it is here. */
    int m_historyEnd = -1;
};

Pupil &pupil(Participant &who)
{
    return static_cast<Pupil &>(who);
}

const QVector<LessonKind> &kinds()
{
    static const QVector<LessonKind> all =
        QVector<LessonKind>{
            {"sends", 10, [](Participant &who, QRandomGenerator &) { pupil(who).sendAll(); }},
            {"sends a little", 6,
             [](Participant &who, QRandomGenerator &random) { pupil(who).send(1 + random.bounded(3)); }},
            {"hears a little", 14,
             [](Participant &who, QRandomGenerator &random) { pupil(who).hear(random.bounded(6)); }},
            {"hears all", 3, [](Participant &who, QRandomGenerator &) { pupil(who).hearAll(); }},
            {"reconnects", 3,
             [](Participant &who, QRandomGenerator &random) {
                 // Often the network goes again before all is here.
                 for (int times = 1 + random.bounded(3); times > 0; --times) {
                     pupil(who).reconnect();
                     pupil(who).hear(random.bounded(30));
                 }
             }},
        } +
        personKinds();
    return all;
}

/** All that people do to texts, and what may cross it. */
QVector<LessonKind> textKinds()
{
    const QStringList names{"sends",         "sends a little", "hears a little", "reconnects",     "types",
                            "ends the edit", "locks",          "selects",        "deletes",        "copies",
                            "undoes",        "redoes",         "writes",         "changes a width"};
    QVector<LessonKind> chosen;
    std::copy_if(kinds().begin(), kinds().end(), std::back_inserter(chosen),
                 [&names](const LessonKind &kind) { return names.contains(kind.name); });
    return chosen;
}

const int boards = 4;
/** No board remembers more. */
const int mostSteps = 100;

/** What is different at the end. */
QString difference(const QVector<LessonKind> &kinds, const QVector<LessonStep> &steps)
{
    Log log;
    Model classroom;
    for (int i = 1; i <= boards + 2; ++i)
        classroom.setUser(quint64(100 + i), {});
    std::vector<std::unique_ptr<Pupil>> all;
    for (int i = 0; i < boards; ++i)
        all.push_back(std::make_unique<Pupil>(quint8(i + 1), log));
    const auto forAll = [&all](const std::function<void(Pupil &)> &act) {
        for (const auto &one : all) {
            one->signIn();
            act(*one);
        }
    };
    const auto compare = [&](const char *when) {
        forAll([](Pupil &one) {
            one.release();
            one.endEdit();
            one.sendAll();
        });
        // What ends with another's step is told as well.
        for (int i = 0; i < 2; ++i) {
            forAll([](Pupil &one) { one.hearAll(); });
            forAll([](Pupil &one) { one.sendAll(); });
        }
        for (size_t i = 1; i < all.size(); ++i) {
            const QString found = all.front()->difference(*all[i]);
            if (!found.isEmpty())
                return QString("%1, boards 0 and %2: %3").arg(when).arg(i).arg(found);
        }
        return QString();
    };

    for (const LessonStep &step : steps) {
        QRandomGenerator random(step.seed);
        Pupil &who = *all[size_t(step.who)];
        who.signIn();
        kinds[step.kind].act(who, random);
        // In a running program, what was cleared is gone before the next step.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    QString found = compare("at the end");
    if (!found.isEmpty())
        return found;
    for (int i = 1; i <= 2; ++i)
        all.push_back(std::make_unique<Pupil>(quint8(boards + i), log));
    found = compare("with late boards");
    // Boards with the same steps also go back and forth alike.
    for (int i = 0; i < 8 && found.isEmpty(); ++i) {
        const Pupil &one = *all[size_t(i) % all.size()];
        one.signIn();
        if (i < 5)
            one.board.scene()->undo();
        else
            one.board.scene()->redo();
        found = compare(i < 5 ? "after an undo" : "after a redo");
    }
    for (const bool isRedo : {false, true}) {
        if (!found.isEmpty())
            break;
        const Pupil &one = *all.front();
        one.signIn();
        for (int i = 0; i < mostSteps; ++i)
            isRedo ? one.board.scene()->redo() : one.board.scene()->undo();
        found = compare(isRedo ? "when all is made again" : "when all is undone");
    }
    return found;
}

} // namespace

/**
 * Random lessons of four boards and two late ones, half of them X boards, on a slow channel: whatever crosses on the
 * way, all end alike. The environment chooses the lessons: see countDifferentLessons.
 */
class BoardsEndAlikeTest : public QObject
{
    Q_OBJECT

private slots:
    void anyLessonEndsAlike_data()
    {
        QTest::addColumn<bool>("isAboutTexts");
        QTest::newRow("of everything") << false;
        QTest::newRow("of texts") << true;
    }
    void anyLessonEndsAlike()
    {
        QFETCH(bool, isAboutTexts);
        const QVector<LessonKind> chosen = isAboutTexts ? textKinds() : kinds();
        const auto found = [&chosen](const QVector<LessonStep> &steps) { return difference(chosen, steps); };
        QCOMPARE(countDifferentLessons(chosen, boards, 100, 12, found), 0);
    }
};

QTEST_MAIN(BoardsEndAlikeTest)
#include "tst_boardsendalike.moc"
