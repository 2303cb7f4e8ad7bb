#pragma once

#include <QObject>
#include <QPointer>
#include <QThread>

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <new>
#include <stdexcept>
#include <utility>
#include <vector>

/**
 * Futures for background work. A request hands out a future at once; a continuation attached to it runs later, on the
 * thread of a Qt object and never after that object is gone. The library that fulfils a future and the one that waits
 * for it compile the same definitions, so the layout of the shared state is part of the interface.
 *
 * A future takes one continuation: a second one replaces the first. Another thread may delete the context object
 * between test and use, so fulfil futures on the thread on which their context objects live.
 */
namespace zel_async {

/** The outcome of a computation: a value, an exception or, before it came, nothing. */
template <typename T>
class Try
{
public:
    struct UninitializedTry
    {};

    Try() {}
    explicit Try(T value)
        : m_tag(HoldsValue)
    {
        new (&m_value) T(std::move(value));
    }
    explicit Try(std::exception_ptr exception)
        : m_tag(HoldsException)
    {
        new (&m_exception) std::exception_ptr(std::move(exception));
    }
    Try(const Try &other)
        : m_tag(other.m_tag)
    {
        if (m_tag == HoldsValue)
            new (&m_value) T(other.m_value);
        else if (m_tag == HoldsException)
            new (&m_exception) std::exception_ptr(other.m_exception);
    }
    Try(Try &&other) { take(std::move(other)); }
    Try &operator=(const Try &other)
    {
        if (this != &other)
            *this = Try(other);
        return *this;
    }
    /** The source keeps its tag and is left with a moved-from value. */
    Try &operator=(Try &&other)
    {
        if (this != &other) {
            clear();
            take(std::move(other));
        }
        return *this;
    }
    ~Try() { clear(); }

    bool isException() const { return m_tag == HoldsException; }
    std::exception_ptr &exception()
    {
        if (m_tag != HoldsException)
            throw std::runtime_error("Not exception state");
        return m_exception;
    }
    T &value()
    {
        if (m_tag == HoldsException)
            std::rethrow_exception(m_exception);
        if (m_tag == Empty)
            throw UninitializedTry();
        return m_value;
    }

private:
    enum Tag : int { Empty = 0, HoldsException = 1, HoldsValue = 2 };

    void take(Try &&other)
    {
        // The tag comes last: a value whose move throws leaves nothing to destroy.
        if (other.m_tag == HoldsValue)
            new (&m_value) T(std::move(other.m_value));
        else if (other.m_tag == HoldsException)
            new (&m_exception) std::exception_ptr(std::move(other.m_exception));
        m_tag = other.m_tag;
    }
    void clear()
    {
        if (m_tag == HoldsValue)
            m_value.~T();
        else if (m_tag == HoldsException)
            m_exception.~exception_ptr();
        m_tag = Empty;
    }

    Tag m_tag = Empty;
    union {
        T m_value;
        std::exception_ptr m_exception;
    };
};

/** Success or an exception. A new one is a success. */
template <>
class Try<void>
{
public:
    Try() = default;
    explicit Try(std::exception_ptr exception)
        : m_tag(HoldsException)
        , m_exception(std::move(exception))
    {}

    bool isException() const { return m_tag == HoldsException; }
    std::exception_ptr &exception()
    {
        if (m_tag != HoldsException)
            throw std::runtime_error("Not exception state");
        return m_exception;
    }
    void value() const
    {
        if (m_tag == HoldsException)
            std::rethrow_exception(m_exception);
    }

private:
    enum Tag : int { HoldsException = 0, Success = 1 };

    Tag m_tag = Success;
    std::exception_ptr m_exception;
};

namespace internal {

enum Status : int { Pending = 0, Timeout = 1, Done = 2 };

/** What a promise and its future share. */
template <typename T>
struct State
{
    std::mutex mutex;
    Try<T> result;
    std::function<void(Try<T> &&)> callback;
    Status status = Pending;
    /** Set on the state of a future that then() returned while its source was pending: the way up to that source. */
    std::function<void(std::function<void()> &&)> timeoutForwarder;
    std::atomic<bool> futureRetrieved{false};

    /** A producer's state takes one outcome, and none after a timeout; a continuation's state always takes its own. */
    void fulfil(Try<T> &&outcome)
    {
        std::unique_lock<std::mutex> lock(mutex);
        if (!timeoutForwarder && status != Pending)
            return;
        status = Done;
        result = std::move(outcome);
        lock.unlock();
        if (callback)
            callback(std::move(result));
    }

    /** Gives up on a pending outcome. The action runs once, when the way up has reached the producer's state. */
    void timeOut(std::function<void()> &&action)
    {
        std::unique_lock<std::mutex> lock(mutex);
        if (status != Pending)
            return;
        status = Timeout;
        lock.unlock();
        if (timeoutForwarder)
            timeoutForwarder(std::move(action));
        else
            action();
    }
};

} // namespace internal

template <typename T>
class Promise;

template <typename T>
class Future
{
public:
    explicit Future(std::shared_ptr<internal::State<T>> state)
        : m_state(std::move(state))
    {}

    /** Calls f with the value on the thread of the context object, as long as that exists. */
    template <typename F>
    Future<void> then(QObject *context, F f);
    /** Calls f with the value on the thread that fulfils the future. */
    template <typename F>
    Future<void> then(F f);

    /** For the producer's library, which may time a future out. */
    const std::shared_ptr<internal::State<T>> &state() const { return m_state; }

private:
    template <typename Continuation>
    Future<void> attach(const Promise<void> &next, Continuation continuation);

    std::shared_ptr<internal::State<T>> m_state;
};

/** The producer's handle. Destroying it unfulfilled leaves its future pending for ever. */
template <typename T>
class Promise
{
public:
    Promise()
        : m_state(std::make_shared<internal::State<T>>())
    {}

    Future<T> getFuture()
    {
        bool retrieved = false;
        if (!m_state->futureRetrieved.compare_exchange_strong(retrieved, true))
            throw std::runtime_error("Future already retrieved");
        return Future<T>(m_state);
    }

    void setTry(Try<T> &&outcome) const { m_state->fulfil(std::move(outcome)); }
    template <typename Value>
    void setValue(Value &&value) const
    {
        setTry(Try<T>(T(std::forward<Value>(value))));
    }
    void setException(std::exception_ptr exception) const { setTry(Try<T>(std::move(exception))); }

private:
    template <typename>
    friend class Future;

    std::shared_ptr<internal::State<T>> m_state;
};

namespace internal {

template <typename F, typename T>
void callWithValue(F &f, Try<T> &outcome)
{
    f(std::move(outcome.value()));
}

template <typename F>
void callWithValue(F &f, Try<void> &outcome)
{
    outcome.value();
    f();
}

/** Runs f unless the outcome is an exception, and passes success or the exception on. */
template <typename T, typename F>
void run(Try<T> &outcome, F &f, const Promise<void> &next)
{
    Try<void> result;
    try {
        callWithValue(f, outcome);
    } catch (const std::exception &) {
        result = Try<void>(std::current_exception());
    }
    next.setTry(std::move(result));
}

/** Brings the outcome to the thread of the context object. Without that object nothing runs. */
template <typename T, typename F>
void dispatch(const QPointer<QObject> &context, Try<T> &&outcome, F &f, const Promise<void> &next)
{
    if (!context)
        return;
    if (context->thread() == QThread::currentThread()) {
        run(outcome, f, next);
        return;
    }
    // Qt discards a queued call whose receiver has gone. A dying object is a signal that any thread can send.
    auto held = std::make_shared<Try<T>>(std::move(outcome));
    QObject messenger;
    QObject::connect(
        &messenger, &QObject::destroyed, context.data(), [held, f, next]() mutable { run(*held, f, next); },
        Qt::QueuedConnection);
}

} // namespace internal

template <typename T>
template <typename F>
Future<void> Future<T>::then(QObject *context, F f)
{
    const Promise<void> next;
    const QPointer<QObject> guard(context);
    return attach(
        next, [guard, f, next](Try<T> &&outcome) mutable { internal::dispatch(guard, std::move(outcome), f, next); });
}

template <typename T>
template <typename F>
Future<void> Future<T>::then(F f)
{
    const Promise<void> next;
    return attach(next, [f, next](Try<T> &&outcome) mutable { internal::run(outcome, f, next); });
}

template <typename T>
template <typename Continuation>
Future<void> Future<T>::attach(const Promise<void> &next, Continuation continuation)
{
    Future<void> result = Promise<void>(next).getFuture();
    std::unique_lock<std::mutex> lock(m_state->mutex);
    if (m_state->status == internal::Timeout)
        throw std::runtime_error("Wrong state : Timeout");
    if (m_state->status == internal::Pending) {
        const std::weak_ptr<internal::State<T>> source(m_state);
        next.m_state->timeoutForwarder = [source](std::function<void()> &&action) {
            if (const auto state = source.lock())
                state->timeOut(std::move(action));
        };
        m_state->callback = std::move(continuation);
        return result;
    }
    Try<T> outcome;
    try {
        outcome = std::move(m_state->result);
    } catch (const std::exception &) {
        outcome = Try<T>(std::current_exception());
    }
    lock.unlock();
    continuation(std::move(outcome));
    return result;
}

/** One value for any number of futures. */
template <typename T>
class SharedPromise
{
public:
    Future<T> getFuture()
    {
        std::lock_guard<std::mutex> lock(m_mutex);
        Promise<T> promise;
        Future<T> future = promise.getFuture();
        if (m_hasValue)
            promise.setValue(m_value.value());
        else
            m_waiting.push_back(promise);
        return future;
    }

    void setValue(T value)
    {
        std::vector<Promise<T>> waiting;
        {
            std::lock_guard<std::mutex> lock(m_mutex);
            if (m_hasValue)
                throw std::runtime_error("Value already set");
            m_hasValue = true;
            m_value = Try<T>(value);
            waiting.swap(m_waiting);
        }
        for (const Promise<T> &promise : waiting)
            promise.setValue(value);
    }

private:
    std::mutex m_mutex;
    Try<T> m_value;
    bool m_hasValue = false;
    std::vector<Promise<T>> m_waiting;
};

} // namespace zel_async
