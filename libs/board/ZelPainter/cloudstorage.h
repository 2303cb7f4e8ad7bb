#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

class QImage;
class QObject;

/** How boards put pictures into the cloud storage, and where its files are. */
namespace CloudStorage {

/** From a path in the storage. A full address stays as it is. */
QString addressOf(const QString &path);

/** PNG when the picture has see-through parts, else JPG. May be called on any thread. */
QByteArray encode(const QImage &picture);
/** Whether the file has one of these formats, which all boards read. */
bool isEncoded(const QByteArray &file);

/**
 * The function gets the address of the file, or an empty one when the cloud refuses: once, after this has returned, and
 * not at all when the context object has gone. GUI thread only.
 */
void upload(const QByteArray &picture, QObject *context, const std::function<void(const QString &url)> &done);

} // namespace CloudStorage
