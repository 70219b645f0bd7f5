#pragma once

#include "backend/client/messaging/AnyMessage.h"

// Looks through the whole catalogue of messages for what costs a backend most.
namespace game::tessel {

struct DearRequest {
  const ClassInfo* type = nullptr;
  std::vector<uint8_t> entry;
  size_t times = 1;     // that it fits into a frame
  double seconds = 0;   // that a frame of them takes
  size_t answered = 0;  // bytes, for a frame of them
};

// Its lists have no more than `mostEntries` together. By what a frame of them costs, the dearest first and no class
// twice in a list.
struct DearRequests {
  std::vector<DearRequest> large;     // a list, map or text of any kind as long as it may be
  std::vector<DearRequest> small;     // as many as fit into one
  std::vector<DearRequest> answered;  // those with the largest answers
};
DearRequests FindDearRequests(size_t frame, size_t mostEntries, const std::function<bool(const ClassInfo&)>& isAnswered,
                              const std::function<size_t(const AnyMessage&)>& answer);

}  // namespace game::tessel
