#include "engine/base/Log.h"
