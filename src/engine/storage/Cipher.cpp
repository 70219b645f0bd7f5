/*
 * Encrypts and decrypts whole buffers with OpenSSL. Both directions share Run, which takes one
 * context through init, update and final, where the last step writes or checks the padding.
 */
#include "engine/storage/Cipher.h"

#include <openssl/err.h>
#include <openssl/evp.h>

#include <memory>

namespace engine {
namespace {

const uint8_t* Raw(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }

std::optional<Bytes> Run(bool encrypt, std::span<const uint8_t> data, std::string_view key, std::string_view vector) {
  // The library takes bare pointers and would read past the end of a shorter key or vector.
  if (key.size() != 16 || vector.size() != 16) return {};
  std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  Bytes result;
  // Padding adds 1 to 16 bytes: 16 bytes of data become 32, and 17 become 32 too.
  result.Resize(int(data.size()) + 16);
  int size = 0, rest = 0;
  if (!EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, Raw(key), Raw(vector), encrypt) ||
      !EVP_CipherUpdate(context.get(), result.begin(), &size, data.data(), int(data.size())) ||
      !EVP_CipherFinal_ex(context.get(), result.begin() + size, &rest)) {
    ERR_clear_error();  // a connection on this thread would take it for its own
    return {};
  }
  result.Resize(size + rest);
  return result;
}

}  // namespace

std::optional<Bytes> Cipher::Encrypt(std::span<const uint8_t> plain, std::string_view key, std::string_view vector) {
  return Run(true, plain, key, vector);
}

std::optional<Bytes> Cipher::Decrypt(std::span<const uint8_t> secret, std::string_view key, std::string_view vector) {
  return Run(false, secret, key, vector);
}

}  // namespace engine
