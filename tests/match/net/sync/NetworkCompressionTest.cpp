/*
 * Checks how numbers are squeezed into shorts, bytes and parts of bytes for the network, and what
 * comes out again. The cases go from single conversions with known results, through a sweep of a
 * whole range against the promised loss, to several values in one buffer. The bytes don't say how
 * they were made, so a reader must use the writer's settings in the writer's order.
 */
#include "engine/base/Vector2.h"
#include "match/net/sync/NetworkCompression.h"
#include "net/Reader.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct NetworkCompressionTest : TestWorld {};

TEST_F(NetworkCompressionTest, QuantisesRanges) {
  EXPECT_EQ(ShortCompression::Compress(-0.7f, -0.7f, 0.7f), -32767);
  EXPECT_EQ(ShortCompression::Compress(0.7f, -0.7f, 0.7f), 32767);
  EXPECT_EQ(ShortCompression::Compress(0, -1, 1), 0);
  EXPECT_EQ(ShortCompression::Compress(INFINITY, -1, 1), 0);
  EXPECT_EQ(ShortCompression::Decompress(-32767, 0, 360), 0);
  EXPECT_EQ(ShortCompression::Decompress(0, 0, 360), 180);

  EXPECT_EQ(ByteCompression::Compress(0.5f, 0, 1), 128);  // 127.5 goes to the even one
  // 254 steps have a middle one, 0.5 * 254 = 127, so half a range survives exactly: 127 / 254 * 5
  // = 2.5.
  EXPECT_EQ(ByteCompression::Compress254(0.5f, 0, 1), 127);
  EXPECT_EQ(ByteCompression::Decompress254(127, 0, 5), 2.5f);
  // 1.2 * 255 = 306, of which a byte keeps 306 - 256 = 50.
  EXPECT_EQ(ByteCompression::Compress(1.2f, 0, 1), 50);  // it comes out at the other end
}

TEST_F(NetworkCompressionTest, LosesNoMoreThanItSays) {
  ExpectLine("Max Range can't be less or equal to Min Range");
  EXPECT_EQ(CompressionSettings(CompressionMethod::ToShort, 2, 2).MaxPrecisionLoss(), 0);
  EXPECT_GT(CompressionSettings().MaxPrecisionLoss(), 0);
  EXPECT_LT(CompressionSettings().MaxPrecisionLoss(), 1e-30f);
  for (auto method : {CompressionMethod::ToShort, CompressionMethod::ToByte, CompressionMethod::ToByte254}) {
    CompressionSettings settings(method, -3, 5);
    for (float value = -3; value <= 5; value += 0.0137f) {
      net::Writer writer;
      NetworkCompression::WriteCompressed(writer, settings, value);
      net::Reader reader(writer.Bytes());
      float most = 2 * settings.MaxPrecisionLoss() + 1e-6f;  // a short is cut, not rounded
      EXPECT_NEAR(NetworkCompression::ReadCompressedSingle(reader, settings), value, most);
    }
  }
}

TEST_F(NetworkCompressionTest, KeepsWhatTravelsInItsRange) {
  // A short, a byte and a whole float take 2 + 1 + 4 = 7 bytes, so one more write finds the buffer
  // full and throws.
  uint8_t buffer[7];
  int position = 0;
  // Values outside a range are drawn to its nearer end, 130 to 100 and -130 to -100; with the
  // default settings the float goes as it is.
  NetworkCompression::WriteCompressed(buffer, position, {CompressionMethod::ToShort, -100, 100}, 130);
  NetworkCompression::WriteCompressed(buffer, position, {CompressionMethod::ToByte, -100, 100}, -130);
  NetworkCompression::WriteCompressed(buffer, position, {}, 130);
  EXPECT_EQ(position, 7);
  EXPECT_THROW(NetworkCompression::WriteCompressed(buffer, position, {}, 1), IndexFault);
  net::Reader reader(buffer);
  EXPECT_NEAR(NetworkCompression::ReadCompressedSingle(reader, {CompressionMethod::ToShort, -100, 100}), 100, 0.01f);
  EXPECT_EQ(NetworkCompression::ReadCompressedSingle(reader, {CompressionMethod::ToByte, -100, 100}), -100);
  EXPECT_EQ(NetworkCompression::ReadCompressedSingle(reader, {}), 130);
}

TEST_F(NetworkCompressionTest, PacksSeveralFloats) {
  EXPECT_EQ(FloatBytePacker::ScaleVector2ToByte({1, 0}, -1, 1), 0xF8);  // 7.5 goes to the even one
  EXPECT_EQ(FloatBytePacker::ScaleByteToVector2(0xF0, -1, 1), Vector2(1, -1));
  // Each float gets five bits, the first the lowest: 31, 0, and 31 shifted by 10.
  EXPECT_EQ(FloatBytePacker::PackThreeFloatsIntoUShort(1, 0, 1, 0, 1), 31 | 31 << 10);
  EXPECT_EQ(FloatBytePacker::UnpackUShortIntoThreeFloats(31 | 31 << 10, 0, 2), (std::array<float, 3>{2, 0, 2}));
}

}  // namespace
}  // namespace game
