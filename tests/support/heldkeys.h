#pragma once

#include <private/qguiapplication_p.h>

/** Holds keys down for as long as it lives. */
class HeldKeys
{
public:
    explicit HeldKeys(Qt::KeyboardModifiers modifiers) { QGuiApplicationPrivate::modifier_buttons = modifiers; }
    ~HeldKeys() { QGuiApplicationPrivate::modifier_buttons = Qt::NoModifier; }
};
