#include "boardtest.h"
