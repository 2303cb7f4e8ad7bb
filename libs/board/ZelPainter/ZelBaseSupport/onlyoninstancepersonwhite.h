#pragma once

#include "zelpainterglobal.h"

#include "ZELServerProxy/footpath.h"

#include <QObject>

/**
 * Collects what the classroom channel delivers for small boards that are not open yet, for all of them at once. One for
 * the process; the first receiver makes it.
 */
class ZELPAINTER_EXPORT OnlyOnInstancePersonWhite : public QObject
{
    Q_OBJECT

public:
    static OnlyOnInstancePersonWhite *instance();

private slots:
    void onMoleFootpath(MessageProcessor::FootpathUnit_s *unit);

private:
    OnlyOnInstancePersonWhite();
};
