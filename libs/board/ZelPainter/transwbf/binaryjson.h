#pragma once

#include <QByteArray>
#include <QJsonObject>

/** Qt's binary JSON from files that anybody may have made. */
namespace BinaryJson {

/** The document's object. Empty when these bytes are none, or claim to hold more than they do. */
QJsonObject read(const QByteArray &data);

} // namespace BinaryJson
