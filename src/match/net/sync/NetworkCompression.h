#pragma once

#include <span>

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"
#include "net/Forward.h"

namespace game {

// How a float travels: whole, or as the nearest of some steps over a range that both sides know.
enum class CompressionMethod : uint8_t { None, ToShort, ToByte, ToByte254 };
ENUM_NAMES(CompressionMethod, None, ToShort, ToByte, ToByte254)

struct CompressionSettings {
  DESCRIBED(CompressionSettings)
  FIELD(method, CompressionMethod) = CompressionMethod::None;
  FIELD(minRange, float) = 0;
  FIELD(maxRange, float) = 0;

  CompressionSettings() = default;
  CompressionSettings(CompressionMethod method, float minRange, float maxRange)
      : method(method), minRange(minRange), maxRange(maxRange) {}

  float MaxPrecisionLoss() const;
};

// 65535 steps; the middle of the range is one. What lies outside comes out at the other end.
struct ShortCompression {
  static constexpr float PRECISION_LOSS = 7.667542e-06f;  // of the range

  static int16_t Compress(float val, float minRange, float maxRange);
  static float Decompress(int16_t val, float minRange, float maxRange);
  static float MaxPrecisionLoss(float minRange, float maxRange);
};

// 256 steps, or 255 of which one is the middle of the range. What lies outside comes out at the other end.
struct ByteCompression {
  static constexpr float PRECISION_LOSS = 0.001960831f;

  static uint8_t Compress(float val, float minRange, float maxRange);
  static uint8_t Compress254(float val, float minRange, float maxRange);
  static float Decompress(uint8_t val, float minRange, float maxRange);
  static float Decompress254(uint8_t val, float minRange, float maxRange);
  static float MaxPrecisionLoss(float minRange, float maxRange);
};

// Keeps what it writes in its range.
struct NetworkCompression {
  static void WriteCompressed(net::Writer& writer, const CompressionSettings& settings, float value);
  // At `position`, which moves behind the value. What runs past the end throws.
  static void WriteCompressed(std::span<uint8_t> buffer, int& position, const CompressionSettings& settings,
                              float value);
  static float ReadCompressedSingle(net::Reader& reader, const CompressionSettings& settings);
};

// For whoever packs floats by hand.
struct FloatBytePacker {
  static uint8_t ScaleFloatToByte(float value, float minValue, float maxValue, uint8_t minTarget, uint8_t maxTarget);
  static float ScaleByteToFloat(uint8_t value, uint8_t minValue, uint8_t maxValue, float minTarget, float maxTarget);
  // 4 bits each, x in the high ones.
  static uint8_t ScaleVector2ToByte(Vector2 value, float minValue, float maxValue);
  static Vector2 ScaleByteToVector2(uint8_t compressed, float minTarget, float maxTarget);
  // 5 bits each, from the low ones on.
  static uint16_t PackThreeFloatsIntoUShort(float u, float v, float w, float minValue, float maxValue);
  static std::array<float, 3> UnpackUShortIntoThreeFloats(uint16_t combined, float minTarget, float maxTarget);
};

}  // namespace game
