/*
 * Exports the library's classes and functions while ZELPAINTER_LIBRARY is defined, and imports
 * them otherwise.
 */
#pragma once

#include <QtGlobal>

#ifdef ZELPAINTER_LIBRARY
#define ZELPAINTER_EXPORT Q_DECL_EXPORT
#else
#define ZELPAINTER_EXPORT Q_DECL_IMPORT
#endif
