#pragma once

#include "backend/local/Limits.h"
#include "engine/base/List.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Whether these may be passed on to other players.
inline bool AreSmall(const List<Bytes>& payloads) {
  return std::ranges::all_of(payloads, [](const Bytes& payload) { return payload.Count() <= limits::kPayload; });
}

// Whether a request's range, with both ends, holds this one of so many stored messages. -1 is the last.
inline bool IsInRange(const auto& request, int index, int count) {
  auto fromStart = [&](int end) { return end < 0 ? count + end : end; };
  return fromStart(request.startIndex) <= index && index <= fromStart(request.stopIndex);
}

}  // namespace game::tessel
