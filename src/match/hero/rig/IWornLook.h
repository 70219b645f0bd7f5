#pragma once

namespace game {

// How a piece looks that heroes wear or carry: another way on the local player's than on others.
struct IWornLook {
  virtual ~IWornLook() = default;
  virtual void Check() = 0;  // whenever it has come to another hero
};

}  // namespace game
