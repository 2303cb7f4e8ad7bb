#pragma once

#include <QString>

#include <functional>

class QObject;

/** The service of the classroom's cloud that removes the background of a picture. */
namespace BackgroundRemoval {

/**
 * The function gets the address of the result, or an empty one when there is none: once, after this has returned, and
 * not at all when the context object has gone. The id is for the server only. GUI thread only.
 */
void request(const QString &id, const QString &picture, QObject *context,
             const std::function<void(const QString &result)> &done);

} // namespace BackgroundRemoval
