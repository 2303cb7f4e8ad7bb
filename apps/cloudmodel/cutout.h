#pragma once

#include <QByteArray>

/** A picture as PNG, clear as far as the colours of its edge reach in. Null for what is no picture. Any thread. */
QByteArray cutOut(const QByteArray &picture);
