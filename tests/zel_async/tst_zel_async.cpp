/*
 * Checks how promises pass values and exceptions to the continuations attached through then().
 * Most cases settle a Promise on the test's own thread and look at the result right after, since a
 * continuation without a context, or with one living on that thread, runs before setValue() or
 * then() returns. Only the cases with a QThread depend on events being delivered.
 */
#include "zel_async/zel_async.h"

#include <QThread>
#include <QtTest>

#include <memory>

using namespace zel_async;

/** Where continuations run, and when they must not. */
class ZelAsyncTest : public QObject
{
    Q_OBJECT

private slots:
    void continuationRunsOnItsContextsThread()
    {
        QThread worker;
        worker.start();
        QObject *context = new QObject;
        context->moveToThread(&worker);
        // The context lives on the worker, so it is deleted there as the thread finishes, not from
        // the test's thread.
        connect(&worker, &QThread::finished, context, &QObject::deleteLater);

        // Written on the worker and read here, hence atomic.
        std::atomic<QThread *> ranOn{nullptr};
        const auto note = [&ranOn](int) { ranOn = QThread::currentThread(); };
        Promise<int> pending;
        pending.getFuture().then(context, note);
        pending.setValue(7);
        QTRY_COMPARE(ranOn.load(), &worker);

        // Cleared so that the second half, where the value is there before then(), cannot pass on
        // the first half's result.
        ranOn = nullptr;
        Promise<int> done;
        done.setValue(7);
        done.getFuture().then(context, note);
        QTRY_COMPARE(ranOn.load(), &worker);

        worker.quit();
        worker.wait();
    }

    void continuationOnItsOwnThreadRunsAtOnce()
    {
        Promise<int> done;
        done.setValue(7);
        int got = 0;
        done.getFuture().then(this, [&got](int value) { got = value; });
        QCOMPARE(got, 7);
    }

    void nothingRunsWithoutContext()
    {
        int runs = 0;
        Promise<int> promise;
        auto context = std::make_unique<QObject>();
        // next hangs on a continuation that is dropped with its context, so what follows it must
        // stay silent too, though it has no context itself.
        Future<void> next = promise.getFuture().then(context.get(), [&runs](int) { ++runs; });
        next.then([&runs] { ++runs; });
        context.reset();
        promise.setValue(1);

        Promise<int> done;
        done.setValue(1);
        // A null context suppresses the call, unlike a then() that is given no context at all.
        done.getFuture().then(static_cast<QObject *>(nullptr), [&runs](int) { ++runs; });

        // Posted to a thread that has not come to it yet when the context goes.
        QThread stopped;
        auto *remote = new QObject;
        remote->moveToThread(&stopped);
        Promise<int> posted;
        posted.getFuture().then(remote, [&runs](int) { ++runs; });
        posted.setValue(1);
        delete remote;
        // Asked to quit from outside, the thread might end without a look at what was posted.
        QObject last;
        last.moveToThread(&stopped);
        // Queued, because last belongs to another thread. Events of equal priority arrive in the
        // order posted, so quit() comes after whatever setValue() left there.
        QMetaObject::invokeMethod(&last, [&stopped] { stopped.quit(); });
        stopped.start();
        stopped.wait();
        QCOMPARE(runs, 0);
    }

    void exceptionsReachTheNextFuture()
    {
        // Needs a settled future: the continuation has to run inside then(), since succeeded is
        // gone once the lambda returns.
        const auto outcome = [](Future<void> future) {
            // An exception skips the continuation.
            bool succeeded = false;
            future.then([&succeeded] { succeeded = true; });
            return succeeded;
        };
        bool called = false;
        Promise<int> failed;
        Future<void> next = failed.getFuture().then(this, [&called](int) { called = true; });
        failed.setException(std::make_exception_ptr(std::runtime_error("broken")));
        QVERIFY(!called);
        QVERIFY(next.state()->result.isException());
        QVERIFY(!outcome(next));

        Promise<int> fine;
        // Thrown while setValue() runs the continuation; it must end up in the future called
        // thrown and not reach the caller of setValue().
        Future<void> thrown = fine.getFuture().then(this, [](int) { throw std::runtime_error("thrown"); });
        fine.setValue(1);
        QVERIFY(thrown.state()->result.isException());
        QVERIFY(!outcome(thrown));

        Promise<int> third;
        Future<void> good = third.getFuture().then(this, [](int) {});
        third.setValue(1);
        QVERIFY(outcome(good));
    }

    void onlyTheFirstOutcomeCounts()
    {
        QVector<int> got;
        Promise<int> promise;
        promise.getFuture().then([&got](int value) { got.append(value); });
        promise.setValue(1);
        // Ignored without an exception, whereas SharedPromise throws on a second value.
        promise.setValue(2);
        QCOMPARE(got, QVector<int>{1});
        QVERIFY_EXCEPTION_THROWN(promise.getFuture(), std::runtime_error);
    }

    void timeoutClimbsToTheProducer()
    {
        Promise<int> promise;
        Future<int> root = promise.getFuture();
        bool ran = false;
        Future<void> derived = root.then([&ran](int) { ran = true; });
        int actions = 0;
        // Asked of the derived state, yet it settles root as well: the later value runs nothing,
        // and of two requests only one action runs.
        derived.state()->timeOut([&actions] { ++actions; });
        derived.state()->timeOut([&actions] { ++actions; });
        promise.setValue(1);
        QCOMPARE(actions, 1);
        QVERIFY(!ran);
        QVERIFY_EXCEPTION_THROWN(root.then([](int) {}), std::runtime_error);
    }

    void sharedPromiseServesEarlyAndLateFutures()
    {
        QStringList got;
        SharedPromise<QString> shared;
        for (const QString &name : {QStringLiteral("a"), QStringLiteral("b")})
            shared.getFuture().then([&got, name](const QString &value) { got.append(name + value); });
        // Serves both waiting futures in the order they were requested; the one requested
        // afterwards finds the value already there.
        shared.setValue("1");
        shared.getFuture().then([&got](const QString &value) { got.append("late" + value); });
        QCOMPARE(got, QStringList({"a1", "b1", "late1"}));
        QVERIFY_EXCEPTION_THROWN(shared.setValue("2"), std::runtime_error);
    }

    void emptyTryHasNoValue()
    {
        using Empty = Try<int>;
        QVERIFY_EXCEPTION_THROWN(Empty().value(), Empty::UninitializedTry);
        QVERIFY_EXCEPTION_THROWN(Empty(1).exception(), std::runtime_error);
    }
};

QTEST_GUILESS_MAIN(ZelAsyncTest)
#include "tst_zel_async.moc"
