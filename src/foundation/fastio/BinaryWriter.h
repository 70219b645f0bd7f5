#pragma once

#include <span>

#include "engine/base/Fault.h"
#include "engine/base/Text.h"
#include "foundation/fastio/Characters.h"
#include "foundation/fastio/FixedWidth.h"

namespace game {

// The values that `Writer` can write, given its `Write` of bytes.
template <class Writer>
class BinaryWriter {
 public:
  template <FixedWidth T>
  void Write(T value) {
    WriteBytes(ToBytes(value));
  }
  template <FixedWidth T>
  void Write2(T x, std::type_identity_t<T> y) {
    WriteBytes(ToBytes(x, y));
  }
  template <FixedWidth T>
  void Write3(T x, std::type_identity_t<T> y, std::type_identity_t<T> z) {
    WriteBytes(ToBytes(x, y, z));
  }
  template <FixedWidth T>
  void Write4(T x, std::type_identity_t<T> y, std::type_identity_t<T> z, std::type_identity_t<T> w) {
    WriteBytes(ToBytes(x, y, z, w));
  }

  void Write(char32_t ch) { WriteText(EncodeCharacter(ch)); }  // as UTF-8

  void Write(const engine::Text& value) {
    if (value.IsAbsent()) throw engine::ArgumentRangeFault("value", "Argument is absent");
    Write7BitEncodedInt(value.Size());
    WriteText(value);
  }

  // Groups of 7 bits, low ones first; the top bit says that more follow.
  void Write7BitEncodedInt(int value) {
    auto rest = uint32_t(value);
    for (; rest >= 0x80; rest >>= 7) Write(uint8_t(rest | 0x80));
    Write(uint8_t(rest));
  }

 private:
  void WriteText(std::string_view text) { WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()}); }
  void WriteBytes(std::span<const uint8_t> bytes) { static_cast<Writer*>(this)->Write(bytes); }
};

}  // namespace game
