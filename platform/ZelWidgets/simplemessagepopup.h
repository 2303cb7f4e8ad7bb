#pragma once

class QString;
class QWidget;

/** A short message over a widget that goes by itself and lets the pointer through. The next one takes its place. */
class SimpleMessagePopup
{
public:
    static void popupSimpleMessage(const QString &text, QWidget *parent, int);
};
