/*
 * Turns floats into one or two bytes and back by scaling them linearly over a range, with the
 * method and range taken from CompressionSettings. Writing goes through Compress, which limits the
 * value to the range and hands the result to a message writer or a byte buffer;
 * ReadCompressedSingle is the reverse. Nothing in the data names the method or range, so both
 * sides need equal settings. FloatBytePacker does similar scaling for several small values in one
 * integer, without limiting them first.
 */
#include "match/net/sync/NetworkCompression.h"

#include "engine/base/Vector2.h"
#include "foundation/fastio/FastConverter.h"
#include "net/Log.h"
#include "net/Reader.h"

namespace game {

REGISTER(CompressionSettings);

namespace {

// The low bits of a number that may be none, or too large for an integer.
template <class T>
T Cut(float value) {
  // Converting a float that doesn't fit an integer is undefined, so such values give 0. NaN fails
  // the comparison and gives 0 too. Others keep their low bits: 306 as a byte is 50.
  return std::abs(value) < 2147483648.0f ? T(int32_t(value)) : T(0);
}

// 0 at min, 1 at max, and beyond these for values outside.
float Part(float val, float min, float max) { return (val - min) / (max - min); }

float PrecisionLoss(float min, float max, float loss) {
  if (max <= min) net::Log::Error("Max Range can't be less or equal to Min Range");
  return (max - min) * loss;
}

// Hands `write` the value as it travels.
template <class Write>
void Compress(const CompressionSettings& settings, float value, Write write) {
  // std::clamp needs its lower bound to be no greater than the upper one; with a reversed range
  // the inner max makes both equal to min.
  float min = settings.minRange, max = settings.maxRange, kept = std::clamp(value, min, std::max(min, max));
  switch (settings.method) {
    case CompressionMethod::ToShort:
      return write(ShortCompression::Compress(kept, min, max));
    case CompressionMethod::ToByte:
      return write(ByteCompression::Compress(kept, min, max));
    case CompressionMethod::ToByte254:
      return write(ByteCompression::Compress254(kept, min, max));
    default:
      // Goes out as a whole float, without the limits.
      return write(value);
  }
}

}  // namespace

int16_t ShortCompression::Compress(float val, float min, float max) {
  // Maps min to -32767, the middle to 0 and max to 32767. Over -10 to 10, 5 gives 0.75 * 65534 -
  // 32767 = 16383.5, which is cut to 16383 and comes back as about 4.99985.
  return Cut<int16_t>(Part(val, min, max) * 65534 + -32767);
}
float ShortCompression::Decompress(int16_t val, float min, float max) {
  return (max - min) * (float(val) / 65534 + 0.5f) + min;
}
float ShortCompression::MaxPrecisionLoss(float min, float max) { return PrecisionLoss(min, max, PRECISION_LOSS); }

uint8_t ByteCompression::Compress(float val, float min, float max) {
  // The middle of the range would be 127.5, which lies between two steps.
  return Cut<uint8_t>(RoundEven(Part(val, min, max) * 255));
}
uint8_t ByteCompression::Compress254(float val, float min, float max) {
  // With 254 the middle is exactly 127, so 0 in a range such as -10 to 10 comes back as 0.
  return Cut<uint8_t>(RoundEven(Part(val, min, max) * 254));
}
float ByteCompression::Decompress(uint8_t val, float min, float max) { return float(val) / 255 * (max - min) + min; }
float ByteCompression::Decompress254(uint8_t val, float min, float max) { return float(val) / 254 * (max - min) + min; }
float ByteCompression::MaxPrecisionLoss(float min, float max) { return PrecisionLoss(min, max, PRECISION_LOSS); }

float CompressionSettings::MaxPrecisionLoss() const {
  switch (method) {
    case CompressionMethod::ToShort:
      return ShortCompression::MaxPrecisionLoss(minRange, maxRange);
    case CompressionMethod::ToByte:
    case CompressionMethod::ToByte254:
      return ByteCompression::MaxPrecisionLoss(minRange, maxRange);
    default:
      // An uncompressed float reports the smallest positive float, not zero.
      return std::numeric_limits<float>::denorm_min();
  }
}

void NetworkCompression::WriteCompressed(net::Writer& writer, const CompressionSettings& settings, float value) {
  // The lambda is generic because the type it gets decides how much is written: int16_t, uint8_t
  // or float.
  Compress(settings, value, [&](auto compressed) { writer.Write(compressed); });
}
void NetworkCompression::WriteCompressed(std::span<uint8_t> buffer, int& position, const CompressionSettings& settings,
                                         float value) {
  Compress(settings, value, [&](auto compressed) { FastConverter().Write(compressed, buffer, position); });
}

float NetworkCompression::ReadCompressedSingle(net::Reader& reader, const CompressionSettings& settings) {
  float min = settings.minRange, max = settings.maxRange;
  // Each case must read the type that Compress hands out for the method, or all that follows in
  // the message is read from the wrong place.
  switch (settings.method) {
    case CompressionMethod::ToShort:
      return ShortCompression::Decompress(reader.Read<int16_t>(), min, max);
    case CompressionMethod::ToByte:
      return ByteCompression::Decompress(reader.Read<uint8_t>(), min, max);
    case CompressionMethod::ToByte254:
      return ByteCompression::Decompress254(reader.Read<uint8_t>(), min, max);
    default:
      return reader.Read<float>();
  }
}

uint8_t FloatBytePacker::ScaleFloatToByte(float value, float minValue, float maxValue, uint8_t minTarget,
                                          uint8_t maxTarget) {
  // There is no limit here: with 0 to 1 onto 0 to 15, 0.4 gives 6 but 1.2 gives 18. Callers who
  // pack the result must keep the value in its range.
  return Cut<uint8_t>(RoundEven(Part(value, minValue, maxValue) * float(maxTarget - minTarget)) + minTarget);
}
float FloatBytePacker::ScaleByteToFloat(uint8_t value, uint8_t minValue, uint8_t maxValue, float minTarget,
                                        float maxTarget) {
  return Part(value, minValue, maxValue) * (maxTarget - minTarget) + minTarget;
}

uint8_t FloatBytePacker::ScaleVector2ToByte(Vector2 value, float minValue, float maxValue) {
  // Over 0 to 1, x = 1 and y = 0.4 give 15 << 4 | 6 = 246. A y above the range would run into the
  // bits of x.
  return uint8_t(ScaleFloatToByte(value.x, minValue, maxValue, 0, 15) << 4 |
                 ScaleFloatToByte(value.y, minValue, maxValue, 0, 15));
}
Vector2 FloatBytePacker::ScaleByteToVector2(uint8_t compressed, float minTarget, float maxTarget) {
  return {ScaleByteToFloat(compressed >> 4, 0, 15, minTarget, maxTarget),
          ScaleByteToFloat(compressed & 15, 0, 15, minTarget, maxTarget)};
}

uint16_t FloatBytePacker::PackThreeFloatsIntoUShort(float u, float v, float w, float minValue, float maxValue) {
  auto scale = [&](float value) { return ScaleFloatToByte(value, minValue, maxValue, 0, 31); };
  // Over 0 to 1, the values 1, 0, 1 give 31 | 0 << 5 | 31 << 10 = 31775. For values in the range
  // the top bit stays clear, which is why unpacking needs no mask for the third.
  return uint16_t(scale(u) | scale(v) << 5 | scale(w) << 10);
}
std::array<float, 3> FloatBytePacker::UnpackUShortIntoThreeFloats(uint16_t combined, float minTarget, float maxTarget) {
  auto scale = [&](int value) { return ScaleByteToFloat(uint8_t(value), 0, 31, minTarget, maxTarget); };
  return {scale(combined & 31), scale(combined >> 5 & 31), scale(combined >> 10)};
}

}  // namespace game
