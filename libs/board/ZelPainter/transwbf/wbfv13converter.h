#pragma once

#include "transwbf/wbfconverter.h"

/** Documents of the versions 13 and 14: Qt's binary JSON, with places in hundredths of the old board's width. */
class WbfV13Converter : public WbfConverter
{
public:
    QByteArray convert(QByteArray &document) override;
};
