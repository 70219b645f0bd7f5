#pragma once

#include <string>

#include "engine/base/Text.h"

namespace game {

// One idle builder for each thread, for texts that are put together from pieces.
class StringBuilderCache {
 public:
  static constexpr int MAX_BUILDER_SIZE = 360;  // larger ones are not kept

  static std::string Acquire(int capacity) {
    std::string builder;
    if (capacity <= MAX_BUILDER_SIZE && size_t(capacity) <= CachedInstance.capacity()) builder.swap(CachedInstance);
    builder.clear();
    builder.reserve(size_t(capacity));
    return builder;
  }
  static void Release(std::string&& builder) {
    if (builder.capacity() <= MAX_BUILDER_SIZE) CachedInstance = std::move(builder);
  }
  static engine::Text GetStringAndRelease(std::string&& builder) {
    engine::Text text = std::string_view(builder);
    Release(std::move(builder));
    return text;
  }

 private:
  static inline thread_local std::string CachedInstance;
};

}  // namespace game
