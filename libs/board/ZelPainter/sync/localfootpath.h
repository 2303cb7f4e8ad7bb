#pragma once

#include "ZELServerProxy/footpath.h"

#include <QByteArray>
#include <QList>
#include <QString>

/** What the class would deliver for records that do not go there. Without records it clears the path. */
MessageProcessor::FootpathUnit_s localFootpath(const QString &path, const QList<QByteArray> &records, quint64 uid,
                                               quint8 groupId, quint32 firstSequence = 0);
