#pragma once

#include "interface/zelmix.h"

/**
 * RC4 under the document key, gzip, and the clock of the core engine. The key is the setting "Blackboard/DocumentKey",
 * 29 printable ASCII characters; programs that exchange documents need the same one.
 */
class ZelMixDefault : public ZelMix
{
public:
    QByteArray crypt(QByteArray bytes) override;
    QByteArray cryptFile(const QString path) override;
    QByteArray GZipCompress(QByteArray &bytes) override;
    QByteArray GZipUnCompress(QByteArray &bytes) override;
    qint64 currentTime() override;
    bool hasDocumentKey() override;
};
