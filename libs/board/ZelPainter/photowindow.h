#pragma once

#include <QSize>

class QToolButton;
class QVBoxLayout;
class QWidget;

/**
 * The look that the windows for photos from the phone share: a dark panel with a title bar, in a soft shadow. They have
 * no frame, and the title bar drags them.
 */
namespace PhotoWindow {

/** Builds the panel into the window and fixes its size. Whatever it shows goes below the title. */
QVBoxLayout *build(QWidget *window, QSize panelSize);
QToolButton *closeButton(const QWidget *window);
/** For the window's paint event. */
void paintShadow(QWidget *window);

} // namespace PhotoWindow
