/*
 * Plays a serial device by means of a pseudo-terminal. The constructor opens both ends and has a
 * notifier report what programs write to the device, which read() passes on as a signal; send()
 * goes the other way. When a step fails, unplug() closes what is open, and send() and setReading()
 * have no effect from then on.
 */
#include "panelcable.h"

#include <QFile>
#include <QSocketNotifier>

#include <cstdlib>
#include <utility>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

PanelCable::PanelCable(QObject *parent)
    : QObject(parent)
    , m_end(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC))
{
    char name[128];
    // The device can be opened only after grantpt() and unlockpt(), so the order matters.
    if (m_end < 0 || grantpt(m_end) != 0 || unlockpt(m_end) != 0 || ptsname_r(m_end, name, sizeof name) != 0) {
        unplug();
        return;
    }
    m_deviceEnd = open(name, O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios line{};
    if (m_deviceEnd < 0 || tcgetattr(m_deviceEnd, &line) != 0) {
        unplug();
        return;
    }
    cfmakeraw(&line); // otherwise the panel hears its own bytes
    tcsetattr(m_deviceEnd, TCSANOW, &line);
    m_device = QFile::decodeName(name);
    m_notifier = new QSocketNotifier(m_end, QSocketNotifier::Read, this);
    connect(m_notifier, &QSocketNotifier::activated, this, &PanelCable::read);
}

PanelCable::~PanelCable()
{
    unplug();
}

void PanelCable::unplug()
{
    // The notifier goes first, as it must not watch a closed descriptor. The -1 lets the
    // destructor call this again without harm.
    delete std::exchange(m_notifier, nullptr);
    for (int *end : {&m_deviceEnd, &m_end}) {
        if (*end >= 0)
            close(std::exchange(*end, -1));
    }
}

void PanelCable::send(const QByteArray &bytes)
{
    // Like a real one, the panel does not care whether anybody listens.
    if (isPlugged() && write(m_end, bytes.constData(), size_t(bytes.size())) < 0)
        return;
}

void PanelCable::setReading(bool on)
{
    if (m_notifier)
        m_notifier->setEnabled(on);
}

void PanelCable::read()
{
    char bytes[1024];
    const ssize_t count = ::read(m_end, bytes, sizeof bytes);
    if (count > 0)
        emit received(QByteArray(bytes, int(count)));
}
