/*
 * Makes and checks Ed25519 signatures with OpenSSL. PublicHalf and Make build the private key anew
 * from its raw bytes at each call and throw a Fault where a step fails; IsGood needs only the
 * public half and answers false instead.
 */
#include "engine/storage/Signature.h"

#include <openssl/evp.h>

#include <memory>

namespace engine {
namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Digest = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

constexpr int kSignatureSize = 64;

// Holds null if the key isn't 32 bytes long, which the callers' Check turns into a Fault.
Key PrivateKey(std::string_view key) {
  auto bytes = reinterpret_cast<const uint8_t*>(key.data());
  return {EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytes, key.size()), EVP_PKEY_free};
}

Digest NewDigest() { return {EVP_MD_CTX_new(), EVP_MD_CTX_free}; }

void Check(bool isDone) {
  if (!isDone) throw Fault("It can't be signed with that key.");
}

}  // namespace

Bytes Signature::PublicHalf(std::string_view key) {
  Bytes half;
  half.Resize(kKeyLength);
  size_t size = kKeyLength;
  Key whole = PrivateKey(key);
  Check(whole && EVP_PKEY_get_raw_public_key(whole.get(), half.begin(), &size) == 1);
  return half;
}

Bytes Signature::Make(std::string_view key, std::span<const uint8_t> message) {
  Bytes signature;
  signature.Resize(kSignatureSize);
  size_t size = kSignatureSize;
  Key whole = PrivateKey(key);
  Digest digest = NewDigest();
  // Ed25519 brings its own hash, so no digest is named, and the message has to go in whole with
  // one call.
  Check(whole && EVP_DigestSignInit(digest.get(), nullptr, nullptr, nullptr, whole.get()) == 1 &&
        EVP_DigestSign(digest.get(), signature.begin(), &size, message.data(), message.size()) == 1);
  return signature;
}

bool Signature::IsGood(const Bytes& signature, const Bytes& publicHalf, std::span<const uint8_t> message) {
  Key half(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, publicHalf.begin(), size_t(publicHalf.Count())),
           EVP_PKEY_free);
  Digest digest = NewDigest();
  // The comparisons with 1 matter: the library may also answer with a negative number, which would
  // count as true by itself.
  return half && EVP_DigestVerifyInit(digest.get(), nullptr, nullptr, nullptr, half.get()) == 1 &&
         EVP_DigestVerify(digest.get(), signature.begin(), size_t(signature.Count()), message.data(), message.size()) ==
             1;
}

}  // namespace engine
