#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <queue>
#include <thread>
#include <utility>
#include <vector>

namespace TP {

/**
 * Worker threads on one queue. Tasks start in the order in which they were committed. Stopping lets running tasks
 * finish and drops what is still queued; the futures of dropped tasks report a broken promise.
 */
class TaskPool
{
public:
    /** 0 is taken as 1. They start with the first task. */
    explicit TaskPool(unsigned short workers);
    ~TaskPool();
    TaskPool(const TaskPool &) = delete;
    TaskPool &operator=(const TaskPool &) = delete;

    template <typename Callable>
    std::future<bool> commit(Callable &&callable)
    {
        auto task = std::make_shared<std::packaged_task<bool()>>(std::forward<Callable>(callable));
        std::future<bool> result = task->get_future();
        enqueue([task] { (*task)(); });
        return result;
    }

    /** Returns when all workers have ended. Not to be called from a task. */
    void stop();

private:
    void enqueue(std::function<void()> task);
    void work();

    const std::size_t m_workerCount;
    std::mutex m_mutex;
    std::condition_variable m_wakeUp;
    std::queue<std::function<void()>> m_tasks;
    std::vector<std::thread> m_workers;
    std::atomic<bool> m_stopped{false};
};

} // namespace TP
