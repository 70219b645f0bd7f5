#pragma once

namespace game {

// Stands beside the record of one who is no player, but a clone. A client has it before it knows that the record is
// ignored.
struct IStandIn {
  virtual ~IStandIn() = default;
};

}  // namespace game
