/*
 * Pins down the order in which the pool runs its tasks and what becomes of their futures when it
 * stops. Each commit hands back a future, through which a test sees whether its task ran. Where
 * timing matters, promises hold a task at a known point until the other thread has caught up.
 */
#include "zelx/taskpool.h"

#include <QtTest>

using TP::TaskPool;

/** Saves run one after another, and stopping waits only for the one that runs. */
class TaskPoolTest : public QObject
{
    Q_OBJECT

private slots:
    void oneWorkerKeepsTheOrder()
    {
        // A size of 0 still gives a worker. The list has no lock, so it relies on there being just
        // one.
        TaskPool pool(0);
        QVector<int> order;
        std::vector<std::future<bool>> results;
        for (int i = 0; i < 100; ++i)
            results.push_back(pool.commit([&order, i] {
                order.append(i);
                return i % 2 == 0;
            }));
        for (int i = 0; i < 100; ++i)
            QCOMPARE(results[std::size_t(i)].get(), i % 2 == 0);
        for (int i = 0; i < 100; ++i)
            QCOMPARE(order[i], i);
    }

    void stopFinishesTheRunningTaskAndDropsTheRest()
    {
        // These outlive the pool, because its tasks refer to them and the results are read after
        // it is gone.
        std::promise<void> started;
        std::promise<void> release;
        std::future<bool> running;
        std::future<bool> waiting;
        {
            TaskPool pool(1);
            running = pool.commit([&] {
                started.set_value();
                release.get_future().wait();
                return true;
            });
            waiting = pool.commit([] { return true; });
            started.get_future().wait();
            std::thread stopper([&pool] { pool.stop(); });
            // Once stop has begun, commits are refused; their futures break at once.
            while (pool.commit([] { return true; }).wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                std::this_thread::yield();
            // Released only once stop is seen to have begun; otherwise the waiting task could
            // still get its turn.
            release.set_value();
            stopper.join();
            pool.stop();
        }
        QVERIFY(running.get());
        // A task dropped without a result breaks its promise, which get reports by throwing.
        QVERIFY_EXCEPTION_THROWN(waiting.get(), std::future_error);
    }

    /** Its worker has not begun yet. */
    void firstTaskIsDoneAlthoughThePoolStops()
    {
        // Repeated to catch the short moment between the commit and the worker taking the task.
        for (int i = 0; i < 100; ++i) {
            TaskPool pool(1);
            std::future<bool> saved = pool.commit([] { return true; });
            pool.stop();
            QVERIFY(saved.get());
        }
    }
};

QTEST_GUILESS_MAIN(TaskPoolTest)
#include "tst_taskpool.moc"
