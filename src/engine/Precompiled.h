// What nearly every source file of the project includes anyway.
#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Maths.h"
#include "engine/base/Registry.h"
#include "engine/world/Asset.h"
#include "engine/world/Component.h"
#include "engine/world/Object.h"
#include "engine/world/Transform.h"
