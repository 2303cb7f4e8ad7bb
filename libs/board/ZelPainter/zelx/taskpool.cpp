#include "zelx/taskpool.h"

#include <QDebug>

#include <algorithm>

namespace TP {

TaskPool::TaskPool(unsigned short workers)
{
    const int count = std::max<int>(workers, 1);
    m_workers.reserve(std::size_t(count));
    for (int i = 0; i < count; ++i)
        m_workers.emplace_back([this] { work(); });
}

TaskPool::~TaskPool()
{
    stop();
}

void TaskPool::enqueue(std::function<void()> task)
{
    if (m_stopped) {
        qInfo() << "task pool is stoped";
        return;
    }
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        m_tasks.push(std::move(task));
    }
    m_wakeUp.notify_one();
}

void TaskPool::work()
{
    while (!m_stopped) {
        std::function<void()> task;
        {
            std::unique_lock<std::mutex> lock(m_mutex);
            m_wakeUp.wait(lock, [this] { return m_stopped || !m_tasks.empty(); });
            // A worker that waited when the pool stopped still takes one task: the save that closes a board.
            if (m_tasks.empty())
                return;
            task = std::move(m_tasks.front());
            m_tasks.pop();
        }
        task();
    }
}

void TaskPool::stop()
{
    {
        // Under the mutex: a worker between its test and its wait would miss the wake-up.
        std::lock_guard<std::mutex> lock(m_mutex);
        if (m_stopped.exchange(true))
            return;
    }
    m_wakeUp.notify_all();
    for (std::thread &worker : m_workers)
        worker.join();
}

} // namespace TP
