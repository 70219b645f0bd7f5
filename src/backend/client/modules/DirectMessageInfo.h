#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

struct DirectMessageInfo {
  Text userId;        // the partner, who sent it or gets it
  int64_t msgId = 0;  // the sender's number for it

  bool operator==(const DirectMessageInfo&) const = default;
};

}  // namespace game::tessel

template <>
struct std::hash<game::tessel::DirectMessageInfo> {
  size_t operator()(const game::tessel::DirectMessageInfo& info) const {
    return std::hash<game::Text>()(info.userId) ^ std::hash<int64_t>()(info.msgId);
  }
};
