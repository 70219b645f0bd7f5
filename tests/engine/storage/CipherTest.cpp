/*
 * Checks the cipher, Base64 and SHA-1 against known results, by round trips and with input they
 * must refuse. Encrypting and decoding give back a value that may be missing, so bad input is
 * tested as false and not as an exception.
 */
#include "engine/storage/Cipher.h"

#include <gtest/gtest.h>

#include "engine/storage/Base64.h"
#include "engine/storage/Sha1.h"

namespace engine {
namespace {

// 16 characters each, the length of one block.
constexpr std::string_view kKey = "0123456789abcdef", kVector = "fedcba9876543210";

std::span<const uint8_t> Raw(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

TEST(Cipher, AgreesWithTheStandard) {
  // NIST SP 800-38A, F.2.1, first block.
  Bytes key = *Base64::Decode("K34VFiiu0qar9xWICc9PPA==");
  Bytes plain = *Base64::Decode("a8G+4i5An5bpPX4Rc5MXKg==");
  const uint8_t vector[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
  // The length is given outright because these are plain bytes with no end mark, and the vector
  // even begins with a 0.
  auto view = [](const uint8_t* bytes) { return std::string_view(reinterpret_cast<const char*>(bytes), 16); };
  Bytes secret = *Cipher::Encrypt(plain, view(key.begin()), view(vector));
  // A full block still gets a block of padding, so 16 bytes become 32. The standard's example has
  // no padding, hence only the first 16 are compared.
  EXPECT_EQ(secret.Count(), 32);
  EXPECT_EQ(Base64::Encode(std::span(secret).first(16)), "dkcsrWLRivdT9S2mMhpLtQ==");
}

TEST(Cipher, GivesBackWhatWentIn) {
  for (int size : {0, 1, 15, 16, 17, 100000}) {
    Bytes plain(std::vector<uint8_t>(size_t(size), 7));
    auto secret = Cipher::Encrypt(plain, kKey, kVector);
    ASSERT_TRUE(secret);
    // Always rounded up past the input: 0 and 15 give 16, while 16 and 17 give 32.
    EXPECT_EQ(secret->Count(), size / 16 * 16 + 16);
    EXPECT_EQ(Cipher::Decrypt(*secret, kKey, kVector), plain);
  }
}

TEST(Cipher, FailsAsAValue) {
  Bytes secret = *Cipher::Encrypt(Raw("attack at dawn"), kKey, kVector);
  // The 14 letters make one block of 16, and 15 bytes of it are not a whole block.
  EXPECT_FALSE(Cipher::Decrypt(std::span(secret).first(15), kKey, kVector));
  EXPECT_FALSE(Cipher::Decrypt({}, kKey, kVector));
  EXPECT_FALSE(Cipher::Decrypt(secret, "another key, 16.", kVector));
  EXPECT_FALSE(Cipher::Decrypt(secret, "short", kVector));
  EXPECT_FALSE(Cipher::Encrypt(secret, kKey, ""));
}

TEST(Base64, TakesOnlyItsOwnKind) {
  struct {
    // The lengths go through each kind of ending, with two, one or no signs of padding. The last
    // pair brings in + and /, which plain letters seldom reach.
    std::string_view plain, text;
  } good[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xFB\xFF\xBF", "+/+/"}};
  for (auto& [plain, text] : good) {
    EXPECT_EQ(Base64::Encode(Raw(plain)), text);
    auto bytes = Base64::Decode(text);
    ASSERT_TRUE(bytes) << text;
    EXPECT_EQ(std::string(bytes->begin(), bytes->end()), plain);
  }
  // Decoding is strict: padding that is short, surplus or misplaced fails, and so do white space
  // and the - and _ of the URL alphabet.
  for (std::string_view bad :
       {"Zg", "Zg=", "Zg===", "Z===", "====", "Zg==Zg==", "Z=g=", " Zm9v", "Zm9v\n", "Zm9\0", "Zm-_", "hello"})
    EXPECT_FALSE(Base64::Decode(bad)) << bad;
}

TEST(Sha1, IsThePublishedDigest) {
  // The digest is written as 40 hexadecimal digits in capitals, and the comparison depends on
  // their case.
  EXPECT_EQ(Sha1("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
  EXPECT_EQ(Sha1(""), "DA39A3EE5E6B4B0D3255BFEF95601890AFD80709");
}

}  // namespace
}  // namespace engine
