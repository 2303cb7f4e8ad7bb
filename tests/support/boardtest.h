#pragma once

#include <QtTest>
