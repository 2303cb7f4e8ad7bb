#include "zelx/taskpool.h"

#include "zelpainterlog.h"

#include <QDebug>

#include <algorithm>

namespace TP {

TaskPool::TaskPool(unsigned short workers)
    : m_workerCount(std::max<std::size_t>(workers, 1))
{}

TaskPool::~TaskPool()
{
    stop();
}

void TaskPool::enqueue(std::function<void()> task)
{
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        if (m_stopped) {
            qCInfo(logDocuments) << "task pool is stoped";
            return;
        }
        m_tasks.push(std::move(task));
        while (m_workers.size() < m_workerCount)
            m_workers.emplace_back([this] { work(); });
    }
    m_wakeUp.notify_one();
}

void TaskPool::work()
{
    do {
        std::function<void()> task;
        {
            std::unique_lock<std::mutex> lock(m_mutex);
            m_wakeUp.wait(lock, [this] { return m_stopped || !m_tasks.empty(); });
            // A worker that was free when the pool stopped still takes one task: the save that closes a board.
            if (m_tasks.empty())
                return;
            task = std::move(m_tasks.front());
            m_tasks.pop();
        }
        task();
    } while (!m_stopped);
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
