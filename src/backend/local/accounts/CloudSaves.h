#pragma once

#include "engine/base/List.h"
#include "engine/base/Map.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

class Database;

struct CloudSaves {
  static Bytes Read(Database& store, const Text& userId, const Text& key);               // absent without one
  static bool Write(Database& store, const Text& userId, const Map<Text, Bytes>& data);  // false above his limits
};

}  // namespace game::tessel
