#pragma once

#include <QByteArray>
#include <QString>

/** The RC4 stream cipher. setKey starts the key stream afresh; one object must not serve two threads at once. */
class Rc4
{
public:
    void setKey(const QByteArray &key);
    /** Enciphers and deciphers alike. */
    QByteArray crypt(QByteArray bytes);
    /** The enciphered content of a file, empty when it cannot be read. */
    QByteArray cryptFile(const QString &path);

private:
    unsigned char m_state[256] = {};
    unsigned char m_i = 0;
    unsigned char m_j = 0;
};
