#pragma once

#include "transwbf/wbfconverter.h"

/** Documents of version 15: a list of items like that of version 30, in the units of the old board. */
class WbfV15Converter : public WbfConverter
{
public:
    QByteArray convert(QByteArray &document) override;

private:
    void convertItem(QDataStream &stream);
};
