#pragma once

#include <QObject>
#include <QString>

class QWidget;

/**
 * Tells the user why the board refused something. This class stays silent; the view owns one of the two forms below
 * and passes the widget over which the box opens. Each warning blocks in an event loop of its own.
 */
class ZelMsgBox : public QObject
{
public:
    ZelMsgBox();
    ~ZelMsgBox() override;

    virtual void showExceedCopyCount(QWidget *parent);
    virtual void showExceedPixmapCount(QWidget *parent);
    virtual void showExceedItemCount(QWidget *parent);
    virtual void showNotSupportDoubleTeacher(QWidget *parent);
    virtual void showNotExistFile(QWidget *parent);
    virtual void showFileEncounteredProblem(QWidget *parent);

    static void showInformation(QWidget *parent, QString text);
};

/** Shows the warnings: dark boxes for theme 0, light ones for 1. A few look the same in both. */
template <int theme>
class ZelThemedMsgBox : public ZelMsgBox
{
public:
    void showExceedCopyCount(QWidget *parent) override;
    void showExceedPixmapCount(QWidget *parent) override;
    void showExceedItemCount(QWidget *parent) override;
    void showNotSupportDoubleTeacher(QWidget *parent) override;
    void showNotExistFile(QWidget *parent) override;
    void showFileEncounteredProblem(QWidget *parent) override;
};

class ZelMsgBoxInClassRoom : public ZelThemedMsgBox<0>
{};

class ZelMsgBoxOutClassRoom : public ZelThemedMsgBox<1>
{};
