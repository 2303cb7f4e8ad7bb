#include "interface/zelmixdefault.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/rc4.h"
#include "ZelUtils/zelsettings.h"
#include "zelpainterlog.h"

#include <QDateTime>
#include <QDebug>

#include <algorithm>

#include <zlib.h>

namespace {

const QString documentKeySetting = QStringLiteral("Blackboard/DocumentKey");
const int documentKeyLetters = 29;
const int documentKeyBytes = 32;

const int gzipWindow = 31; // a 32 KiB window with the gzip wrapper
const int chunkSize = 64 * 1024;
const int largestBlock = 1 << 30;
const int usualBlock = 1 << 27;
const int usualRatio = 50;

/** The 32 bytes of the cipher, or nothing when the setting is missing or malformed. */
QByteArray documentKey()
{
    const QString text = ZelSettings::instance()->getSetting(documentKeySetting).toString();
    const auto printable = [](QChar letter) { return letter.unicode() >= 0x20 && letter.unicode() < 0x7F; };
    if (text.size() != documentKeyLetters || !std::all_of(text.cbegin(), text.cend(), printable))
        return QByteArray();
    return text.toLatin1() + QByteArray(documentKeyBytes - documentKeyLetters, '\0');
}

/** A cipher of its own for every call: the GUI thread and a saving thread may meet here. */
template <typename Run>
QByteArray withCipher(const Run &run)
{
    const QByteArray key = documentKey();
    if (key.isEmpty()) {
        qCWarning(logDocuments) << "no document key: the setting" << documentKeySetting << "needs" << documentKeyLetters
                                << "printable ASCII characters";
        return QByteArray();
    }
    Rc4 cipher;
    cipher.setKey(key);
    return run(cipher);
}

/** A small hostile document could unpack to more than any memory holds. */
int mostUnpacked(int packed)
{
    return int(qMin<qint64>(largestBlock, usualBlock + qint64(packed) * usualRatio));
}

/** Makes room for the next chunk behind what is there and points the stream at it. */
void offerChunk(z_stream &stream, QByteArray &output, int used)
{
    output.resize(used + chunkSize);
    stream.next_out = reinterpret_cast<Bytef *>(output.data() + used);
    stream.avail_out = chunkSize;
}

void setInput(z_stream &stream, const QByteArray &bytes)
{
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.constData()));
    stream.avail_in = uInt(bytes.size());
}

} // namespace

QByteArray ZelMixDefault::crypt(QByteArray bytes)
{
    return withCipher([&bytes](Rc4 &cipher) { return cipher.crypt(std::move(bytes)); });
}

QByteArray ZelMixDefault::cryptFile(const QString path)
{
    return withCipher([&path](Rc4 &cipher) { return cipher.cryptFile(path); });
}

bool ZelMixDefault::hasDocumentKey()
{
    return !documentKey().isEmpty();
}

QByteArray ZelMixDefault::GZipCompress(QByteArray &bytes)
{
    // What could not be unpacked again is stored as it is.
    if (bytes.isEmpty() || bytes.size() >= largestBlock)
        return QByteArray();
    z_stream stream = {};
    setInput(stream, bytes);
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        return QByteArray();
    QByteArray output;
    int used = 0;
    int state = Z_OK;
    while (state == Z_OK) {
        offerChunk(stream, output, used);
        state = deflate(&stream, Z_FINISH);
        used += chunkSize - int(stream.avail_out);
    }
    deflateEnd(&stream);
    output.resize(state == Z_STREAM_END && bytes.size() < mostUnpacked(used) ? used : 0);
    return output;
}

QByteArray ZelMixDefault::GZipUnCompress(QByteArray &bytes)
{
    z_stream stream = {};
    setInput(stream, bytes);
    if (inflateInit2(&stream, gzipWindow) != Z_OK)
        return QByteArray();
    const int most = mostUnpacked(bytes.size());
    QByteArray output;
    int used = 0;
    int state = Z_OK;
    // A full chunk ends in Z_BUF_ERROR. With room left over, the same answer means that the input ended too early.
    do {
        offerChunk(stream, output, used);
        state = inflate(&stream, Z_FINISH);
        used += chunkSize - int(stream.avail_out);
    } while ((state == Z_OK || state == Z_BUF_ERROR) && stream.avail_out == 0 && used < most);
    inflateEnd(&stream);
    output.resize(state == Z_STREAM_END ? used : 0);
    return output;
}

qint64 ZelMixDefault::currentTime()
{
    if (ZelEngine::CoreEngine *engine = ZelEngine::CoreEngine::instance())
        return engine->serverTimeSeconds();
    return QDateTime::currentSecsSinceEpoch();
}
