#pragma once

#include <string>

/** Carries records between the classroom and its paths. */
struct MoleCourier
{
    /** True when units of the path may be taken. Any thread may ask. */
    static bool registerFootPath(std::string path, bool increment);
};
