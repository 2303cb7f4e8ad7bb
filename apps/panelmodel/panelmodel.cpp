/*
 * Imitates a panel from two sides that meet in m_activity, m_trail and m_line. Pointer events of
 * the whole program go through eventFilter() to feel(), which gathers the points of one stroke.
 * Bytes from the cable go to hear(), which cuts them into frames of two kinds; a valid one changes
 * the state and is sent back, slightly altered, as the answer unless the panel is silent. The
 * stroke becomes the visible line only while the computer has set the panel to drawing.
 */
#include "panelmodel.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QTabletEvent>
#include <QTouchEvent>

#include <algorithm>

namespace {

// A plain char can be signed, and 0x9A would then be negative and not be recognised as the start
// of a frame.
quint8 byteAt(const QByteArray &bytes, int place)
{
    return quint8(bytes.at(place));
}

/** High byte first. */
int wordAt(const QByteArray &bytes, int place)
{
    return byteAt(bytes, place) << 8 | byteAt(bytes, place + 1);
}

QRect areaIn(const QByteArray &payload)
{
    const QPoint topLeft(wordAt(payload, 0), wordAt(payload, 2));
    // The second corner is exclusive, so its distance from the first is the size: 100 to 300 gives
    // a width of 200, not 201.
    return QRect(topLeft, QSize(wordAt(payload, 4) - topLeft.x(), wordAt(payload, 6) - topLeft.y()));
}

/** The length of each command's payload; 0 for what is none. */
int payloadOf(int command)
{
    switch (command) {
    case 1:
    case 2:
    case 6:
    case 8:
    case 16:
        return 1;
    case 9:
        return 2;
    case 3:
    case 7:
        return 4;
    case 4:
    case 5:
        return 8;
    default:
        return 0;
    }
}

} // namespace

PanelModel::PanelModel(QObject *parent)
    : QObject(parent)
{
    connect(&m_cable, &PanelCable::received, this, &PanelModel::hear);
    qApp->installEventFilter(this);
}

bool PanelModel::eventFilter(QObject *watched, QEvent *event)
{
    // The filter sits on the application and sees events for all its objects. Counting windows
    // alone keeps an event that is handed on to a widget from being felt twice.
    if (!watched->isWindowType())
        return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
        feel(Mouse, event->type(), static_cast<QMouseEvent *>(event)->screenPos());
        break;
    case QEvent::TabletPress:
        feel(Stylus, QEvent::MouseButtonPress, static_cast<QTabletEvent *>(event)->globalPosF());
        break;
    case QEvent::TabletMove:
        feel(Stylus, QEvent::MouseMove, static_cast<QTabletEvent *>(event)->globalPosF());
        break;
    case QEvent::TabletRelease:
        feel(Stylus, QEvent::MouseButtonRelease, static_cast<QTabletEvent *>(event)->globalPosF());
        break;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd: {
        const QPointF first = static_cast<QTouchEvent *>(event)->touchPoints().constFirst().screenPos();
        feel(Finger,
             event->type() == QEvent::TouchBegin ? QEvent::MouseButtonPress
             : event->type() == QEvent::TouchEnd ? QEvent::MouseButtonRelease
                                                 : QEvent::MouseMove,
             first);
        break;
    }
    default:
        break;
    }
    return false;
}

void PanelModel::feel(Pointer pointer, QEvent::Type type, const QPointF &global)
{
    const bool isPress = type == QEvent::MouseButtonPress;
    // A press needs a free panel, and a move or release needs the pointer that pressed. So while a
    // finger is down, the mouse press that is made from its touch is dropped, and so are the moves
    // after it.
    if (m_pointer != (isPress ? NoPointer : pointer))
        return;
    const QScreen *screen = QGuiApplication::screenAt(global.toPoint());
    if (!screen)
        screen = QGuiApplication::primaryScreen();
    // Relative to its screen, then in device pixels: with a ratio of 2 and a screen that starts at
    // 1920, a global x of 2020 becomes 200.
    const QPointF place = (global - screen->geometry().topLeft()) * screen->devicePixelRatio();
    if (isPress) {
        m_pointer = pointer;
        m_trail.clear();
    }
    m_trail.append(place.toPoint());
    if (type == QEvent::MouseButtonRelease)
        m_pointer = NoPointer;
    // The trail has grown all the same, so that obey() can show the points from before the word to
    // draw.
    if (m_activity != Drawing)
        return;
    m_line = m_trail;
    emit changed();
}

void PanelModel::hear(const QByteArray &bytes)
{
    m_unread += bytes;
    while (!m_unread.isEmpty()) {
        const int done = byteAt(m_unread, 0) == 0x9A ? takeSwitchFrame() : takeFrame();
        if (done == 0)
            return;
        m_unread.remove(0, done);
    }
}

int PanelModel::takeFrame()
{
    constexpr int HeaderSize = 7;
    // A start that is cut short still fits, so it waits for more bytes. With other bytes just one
    // is dropped, and hear() looks for a frame from the next.
    if (!QByteArray::fromHex("E0018020").startsWith(m_unread.left(4)))
        return 1;
    if (m_unread.size() < HeaderSize)
        return 0;
    const int command = wordAt(m_unread, 4);
    const int count = byteAt(m_unread, 6);
    // Tested before waiting for the payload, so a wrong count can't stall the line. It also
    // ensures that obey() finds all the bytes it reads.
    if (count == 0 || count != payloadOf(command))
        return 1;
    const int size = HeaderSize + count + 2;
    if (m_unread.size() < size)
        return 0;
    quint8 sum = 0;
    for (int place = 3; place < HeaderSize + count; ++place)
        sum ^= byteAt(m_unread, place);
    if (byteAt(m_unread, size - 2) != sum || byteAt(m_unread, size - 1) != 0xF0)
        return 1;

    obey(command, m_unread.mid(HeaderSize, count));
    if (!m_isSilent) {
        // The same frame, from the panel to the computer.
        QByteArray answer = m_unread.left(size);
        answer.replace(1, 3, QByteArray::fromHex("800110"));
        // Of the three replaced bytes only the last lies within the checksum, which starts at
        // place 3. XOR takes the old 0x20 out and puts 0x10 in: 0x21 becomes 0x11.
        answer[size - 2] = char(sum ^ 0x20 ^ 0x10);
        m_cable.send(answer);
    }
    return size;
}

int PanelModel::takeSwitchFrame()
{
    if (m_unread.size() < 6)
        return 0;
    // Low byte first here, unlike in wordAt(): 1A 00 is 26. The sizes that pass are 26, 34 and so
    // on up to 98.
    const int size = byteAt(m_unread, 2) | byteAt(m_unread, 3) << 8;
    if (byteAt(m_unread, 1) != 0x0B || size < 26 || size >= 100 || size % 8 != 2)
        return 1;
    if (m_unread.size() < size)
        return 0;
    quint8 sum = 0;
    for (int place = 1; place < size - 2; ++place)
        sum = quint8(sum + byteAt(m_unread, place));
    if (byteAt(m_unread, size - 2) != sum || byteAt(m_unread, size - 1) != 0xAA)
        return 1;
    m_heard.append(0x0B);
    m_activity = Ready;
    emit changed();
    if (!m_isSilent) {
        QByteArray answer = m_unread.left(size);
        answer[1] = char(0xB0);
        // This checksum adds up modulo 256, so the changed byte is swapped by subtraction: 0x25
        // becomes 0xCA.
        answer[size - 2] = char(sum - 0x0B + 0xB0);
        m_cable.send(answer);
    }
    return size;
}

void PanelModel::obey(int command, const QByteArray &payload)
{
    const int first = byteAt(payload, 0);
    m_heard.append(command);
    switch (command) {
    case 1:
        m_activity = Ready;
        break;
    case 2:
        // The stroke may have begun before this command came, so the line starts with what was
        // felt since the press.
        if (first == 1)
            m_line = m_trail;
        m_activity = first == 1 ? Drawing : Ready;
        break;
    case 3:
        m_settings.screen = QSize(wordAt(payload, 0), wordAt(payload, 2));
        break;
    case 4:
        m_settings.board = areaIn(payload);
        break;
    case 5:
        m_settings.keptFree = areaIn(payload);
        break;
    case 6:
        m_settings.penWidth = first;
        break;
    case 7:
        m_settings.colour = QColor(byteAt(payload, 1), byteAt(payload, 2), byteAt(payload, 3), first);
        break;
    case 8:
        m_settings.isDashed = first == 2;
        break;
    case 9:
        m_settings.frameRate = wordAt(payload, 0);
        break;
    case 16:
        m_activity = first == 1 ? Erasing : first == 3 ? Cleared : Ready;
        if (m_activity == Cleared)
            m_line.clear();
        break;
    }
    emit changed();
}
