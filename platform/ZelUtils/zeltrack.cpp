/*
 * Keeps the latest usage events in memory and, if logging asks for it, prints each as a line.
 * Events, menu parameters and the forward page share one mutex, and readers receive copies.
 */
#include "ZelUtils/zeltrack.h"

#include "zel_guard/networkaccess.h"

#include <QLoggingCategory>
#include <QMutexLocker>

namespace {

const std::size_t keptEvents = 200;

// Information messages are off by default; a logging rule such as zel.usage.info=true turns them
// on.
Q_LOGGING_CATEGORY(logUsage, "zel.usage", QtWarningMsg)

/** A line for whoever wants to watch. Addresses lose what would open the cloud. */
void print(const QString &event, const QMap<QString, QVariant> &params)
{
    QStringList values;
    for (auto param = params.begin(); param != params.end(); ++param) {
        const QString value = param.value().toString();
        const QUrl address(value);
        // Only web addresses are shortened for the log. Other values appear as they are, and the
        // stored event keeps the full address.
        const bool isAddress = NetworkAccess::isWebAddress(address);
        values.append(param.key() + ": " + (isAddress ? NetworkAccess::loggable(address) : value));
    }
    qCInfo(logUsage).noquote() << event << values.join(", ");
}

} // namespace

ZelTrack *ZelTrack::instance()
{
    static ZelTrack track;
    return &track;
}

void ZelTrack::track(QString event, QMap<QString, QVariant> params)
{
    // Printed before the arguments are moved away below, and outside the mutex, so that slow
    // output holds up nobody else.
    if (logUsage().isInfoEnabled())
        print(event, params);
    QMutexLocker locker(&m_mutex);
    // Makes room first: event 201 pushes out event 1.
    if (m_events.size() == keptEvents)
        m_events.pop_front();
    m_events.push_back({std::move(event), std::move(params)});
}

void ZelTrack::trackDrawEvent(QString board, OPerationMode mode, DeviceType device)
{
    track(QStringLiteral("DrawEvent"), {{QStringLiteral("board"), board},
                                        {QStringLiteral("operation_mode"), int(mode)},
                                        {QStringLiteral("device_type"), int(device)}});
}

void ZelTrack::setDrawingMenuParams(QString first, QString second, QString third)
{
    QMutexLocker locker(&m_mutex);
    m_drawingMenuParams = QStringList{first, second, third};
}

void ZelTrack::setOpenLocalFileForwardPage(QString page)
{
    QMutexLocker locker(&m_mutex);
    m_forwardPage = page;
}

QVector<ZelTrack::Event> ZelTrack::events()
{
    QMutexLocker locker(&m_mutex);
    // Copied under the mutex, so the caller can walk through it while new events arrive.
    return QVector<Event>(m_events.cbegin(), m_events.cend());
}

QStringList ZelTrack::drawingMenuParams()
{
    QMutexLocker locker(&m_mutex);
    return m_drawingMenuParams;
}

void ZelTrack::clear()
{
    QMutexLocker locker(&m_mutex);
    m_events.clear();
    m_drawingMenuParams.clear();
    m_forwardPage.clear();
}
