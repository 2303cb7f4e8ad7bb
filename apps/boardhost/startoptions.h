#pragma once

#include <QCoreApplication>

#include <optional>

/** What the command line asks for. */
class StartOptions
{
    Q_DECLARE_TR_FUNCTIONS(StartOptions)

public:
    /** Ends the program when it was only asked for help or its version. */
    static StartOptions read();

    /** The classroom keeps a shared board, not this program. */
    bool isShared() const { return hasSecondBoard || students; }
    bool isKept() const { return !isShared() && !hasSlides && !isHomework && !picture; }

    /** The first argument that belongs to no option. */
    QString surplus;
    /** The file for a scripted drawing. */
    std::optional<QString> picture;
    std::optional<QString> panel;
    std::optional<QString> cloud;
    /** So many have a small board each. */
    std::optional<int> students;
    bool hasSecondBoard = false;
    bool hasSlides = false;
    bool isHomework = false;
    bool isXBoard = false;
    bool hasPressure = false;
    bool isVerbose = false;
    /** Shows only a kept board that nobody else does, beside the start that shows the latest. */
    bool isFurther = false;
};
