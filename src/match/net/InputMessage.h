#pragma once

#include "foundation/core/Engine.h"
#include "foundation/core/Flags.h"
#include "net/Message.h"

namespace game {

enum class PackedInput : uint8_t { None = 0, Jump = 1, Dive = 2, Lift = 4, Hit = 8, Super = 16, Aim = 32 };

// What a player does at present: a byte of held buttons and one for each axis, those for aiming only while he aims.
struct InputMessage : net::Message {
  NET_MESSAGE("Match.InputMessage")

  float HoriMove = 0, VertMove = 0;  // world x and z, -1..1
  float HoriAim = 0, VertAim = 0;
  PackedInput PackedDigtal = PackedInput::None;

  void SetFlag(PackedInput flag, bool value) {
    PackedDigtal = PackedInput(value ? int(PackedDigtal) | int(flag) : int(PackedDigtal) & ~int(flag));
  }
  bool HasFlag(PackedInput flag) const { return IsFlagSet(PackedDigtal, flag); }

  static uint8_t PackAnalog(float value);
  static float UnpackAnalog(uint8_t packed) { return float(packed) / 254 * 2 - 1; }

  void Serialize(net::Writer& writer) const override;
  void Deserialize(net::Reader& reader) override;
  void Reset() override { *this = {}; }
};

}  // namespace game
