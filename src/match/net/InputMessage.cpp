/*
 * Packs a player's input into three bytes, or five while aiming. Both directions must keep the
 * same order.
 */
#include "match/net/InputMessage.h"

#include "foundation/math/MathX.h"

namespace game {

// 254 steps give zero an exact value: -1, 0 and 1 become 0, 127 and 254. The input must stay
// within -1..1, as 1.1 gives 267, which wraps to 11.
uint8_t InputMessage::PackAnalog(float value) { return uint8_t(MathX::RoundToInt((value + 1) * 0.5f * 254)); }

void InputMessage::Serialize(net::Writer& writer) const {
  writer.Write(PackedDigtal);
  writer.Write(PackAnalog(HoriMove));
  writer.Write(PackAnalog(VertMove));
  if (!HasFlag(PackedInput::Aim)) return;
  writer.Write(PackAnalog(HoriAim));
  writer.Write(PackAnalog(VertAim));
}

void InputMessage::Deserialize(net::Reader& reader) {
  // Comes first, since its Aim bit tells whether two more bytes follow.
  PackedDigtal = reader.Read<PackedInput>();
  HoriMove = UnpackAnalog(reader.Read<uint8_t>());
  VertMove = UnpackAnalog(reader.Read<uint8_t>());
  HoriAim = HasFlag(PackedInput::Aim) ? UnpackAnalog(reader.Read<uint8_t>()) : 0;
  VertAim = HasFlag(PackedInput::Aim) ? UnpackAnalog(reader.Read<uint8_t>()) : 0;
}

}  // namespace game
