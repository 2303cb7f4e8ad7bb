#pragma once

#include "zelx/zelxtypes.h"

#include <QList>

class ZelGraphicsView;

/**
 * Nothing is selected or being typed while it lives, and no veil lies over a picture. Afterwards the same items are
 * selected again. For exports, which show the board without its handles.
 */
class SelectionPause
{
public:
    explicit SelectionPause(ZelGraphicsView &view);
    ~SelectionPause();
    SelectionPause(const SelectionPause &) = delete;
    SelectionPause &operator=(const SelectionPause &) = delete;

private:
    ZelGraphicsView &m_view;
    QList<ZelXUuid> m_selected;
};
