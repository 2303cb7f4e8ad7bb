#include "interface/zelmix.h"

ZelMix::ZelMix() = default;
ZelMix::~ZelMix() = default;

QByteArray ZelMix::crypt(QByteArray bytes)
{
    return bytes;
}

QByteArray ZelMix::cryptFile(const QString)
{
    return QByteArray();
}

QByteArray ZelMix::GZipCompress(QByteArray &bytes)
{
    return bytes;
}

QByteArray ZelMix::GZipUnCompress(QByteArray &bytes)
{
    return bytes;
}

qint64 ZelMix::currentTime()
{
    return 0;
}

bool ZelMix::hasDocumentKey()
{
    return true;
}

QPixmap ZelMix::loadFromPath(const QString &path, QSize)
{
    return QPixmap(path);
}

QPixmap ZelMix::loadPixmap(const QString &path)
{
    return QPixmap(path);
}
