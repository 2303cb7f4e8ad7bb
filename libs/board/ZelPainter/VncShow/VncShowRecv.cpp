/*
 * Turns each message into a marker for its sender: two doubles give the place, and an empty
 * message takes the marker away.
 */
#include "VncShow/VncShowRecv.h"

#include <QDataStream>

#include <cmath>

namespace {

constexpr int PrefixLength = 3;

/** Somewhat beside the screen is allowed. */
bool isUsable(double share)
{
    return std::isfinite(share) && share >= -1 && share <= 2;
}

} // namespace

VncShowRecv::VncShowRecv(QWidget *parent)
    : MarkerOverlay(QStringLiteral("VncShowRecv"), QStringLiteral(":/images/toolbar/VncShow_student.png"), parent)
{}

void VncShowRecv::recvVncShowData(quint64, QString moleName, int dataLen, char *dataPtr)
{
    // "vnc12" gives 12. The prefix is skipped without being compared, and a rest that is no number
    // gives 0.
    const quint64 person = moleName.mid(PrefixLength).toULongLong();
    if (dataLen <= 0 || !dataPtr)
        return removeMarker(person);
    // The bytes are not copied, so they must stay valid during this call.
    QDataStream stream(QByteArray::fromRawData(dataPtr, dataLen));
    double x = 0;
    double y = 0;
    stream >> x >> y;
    if (isUsable(x) && isUsable(y))
        setMarker(person, {x, y});
    else
        removeMarker(person);
}
