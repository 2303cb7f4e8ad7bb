#pragma once

#include "ZELServerProxy/zelloopback.h"

#include <QStringList>

/** One text for each request: path, the field that a test is about, then the sizes of its records or "clear". */
template <typename Value>
QStringList sentRequests(Value ZelLoopback::SentRequest::*field)
{
    QStringList lines;
    for (const ZelLoopback::SentRequest &request : ZelLoopback::sent()) {
        const IRequest::Footpath_s &footpath = request.records.at(0);
        QStringList line{QString::fromStdString(footpath.path), QString::number(request.*field)};
        if (footpath.kind == FootpathDeleteAll)
            line += "clear";
        for (const IRequest::FootpathItem_s &item : footpath.items)
            line += QString::number(item.data.length);
        lines += line.join(' ');
    }
    return lines;
}
