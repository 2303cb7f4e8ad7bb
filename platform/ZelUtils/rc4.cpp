/*
 * Turns bytes into their RC4 form and back by XORing them with a key stream drawn from a shuffled
 * table of 256 bytes. The table and both indices outlive a call, so successive calls to crypt
 * continue one stream. To decipher, set the same key again and pass the bytes in the same order.
 */
#include "ZelUtils/rc4.h"

#include <QDebug>
#include <QFile>

#include <utility>

void Rc4::setKey(const QByteArray &key)
{
    m_i = 0;
    m_j = 0;
    for (int i = 0; i < 256; ++i)
        m_state[i] = static_cast<unsigned char>(i);
    if (key.isEmpty())
        return;
    unsigned char j = 0;
    for (int i = 0; i < 256; ++i) {
        // The cast keeps the sum within 256: 200 + 100 + 10 gives 54.
        j = static_cast<unsigned char>(j + m_state[i] + static_cast<unsigned char>(key[i % key.size()]));
        std::swap(m_state[i], m_state[j]);
    }
}

QByteArray Rc4::crypt(QByteArray bytes)
{
    // Plain locals keep the state in registers: boards of many megabytes pass here.
    unsigned char *state = m_state;
    unsigned char i = m_i;
    unsigned char j = m_j;
    auto *data = reinterpret_cast<unsigned char *>(bytes.data());
    const int size = bytes.size();
    for (int n = 0; n < size; ++n) {
        const unsigned char a = state[++i];
        j = static_cast<unsigned char>(j + a);
        const unsigned char b = state[j];
        state[i] = b;
        state[j] = a;
        data[n] ^= state[static_cast<unsigned char>(a + b)];
    }
    // Stored so that the next call goes on from here.
    m_i = i;
    m_j = j;
    return bytes;
}

QByteArray Rc4::cryptFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        qInfo() << "cryptFile: read file error " << file.errorString();
        return QByteArray();
    }
    return crypt(file.readAll());
}
