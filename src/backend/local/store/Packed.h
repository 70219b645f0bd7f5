/*
 * Packs a record into a new vector, for callers without a buffer to fill.
 */
#pragma once

#include "engine/base/MessagePack.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

template <class T>
std::vector<uint8_t> Packed(const T& record) {
  std::vector<uint8_t> bytes;
  Pack(bytes, record);
  return bytes;
}

}  // namespace game::tessel
