/*
 * Enciphers preference values with a password and IV that belong to this installation. A text
 * travels as UTF-16 bytes through the cipher and is stored as Base64; reading goes the same way
 * back. Numbers are turned into text first and share that path. The pair comes from a file that is
 * created when it is absent or unusable.
 */
#include "foundation/prefs/SecurePlayerPrefs.h"

#include <mutex>
#include <random>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/storage/Base64.h"
#include "engine/storage/Cipher.h"
#include "engine/storage/Files.h"
#include "foundation/core/Tools.h"

namespace game {
namespace {

// What this installation enciphers with: 16 characters each, made at the first use. Stored values can only be read with
// the pair that they were written with.
struct CipherSettings {
  DESCRIBED(CipherSettings)
  FIELD(PASSWORD, Text);
  FIELD(IV, Text);

  // Settings that failed to parse keep their empty texts and so don't pass.
  bool IsWhole() const { return PASSWORD.Size() == kLength && IV.Size() == kLength; }
  static constexpr int kLength = 16;
};
REGISTER(CipherSettings);

constexpr const char* kFile = "cipher.json";

Text RandomCharacters() {
  std::random_device random;  // not the world's numbers, which anyone can foretell
  // Both ends are included, which leaves out the space and all control characters.
  std::uniform_int_distribution<int> printable('!', '~');
  std::string text(CipherSettings::kLength, ' ');
  for (char& c : text) c = char(printable(random));
  return text;
}

CipherSettings ReadSettings() {
  static std::mutex mutex;  // a worker job may come as early as the main thread
  // Held from the look at the file until it is written. Otherwise two threads at the first use
  // could each make a pair, and whatever was enciphered with the overwritten one would be lost.
  std::lock_guard lock(mutex);
  CipherSettings settings;
  if (std::filesystem::exists(Files::DataFolder() / kFile)) {
    Text text = Files::ReadText(kFile);
    Guard("the password of this installation", [&] { settings = FromJson<CipherSettings>(text); });
    if (settings.IsWhole()) return settings;
    // The damaged file is moved away rather than overwritten, and a new pair takes its place
    // below.
    Log::Error("What was enciphered can't be read any more: " + Files::SetAside(kFile).string());
  }
  settings.PASSWORD = RandomCharacters();
  settings.IV = RandomCharacters();
  // Stored before anybody gets the pair, as values enciphered with it must be readable after a
  // restart.
  Files::WriteText(kFile, ToJson(settings));
  return settings;
}

// Reads the file on construction, so that the world's value is filled at its first use.
struct KnownSettings : CipherSettings {
  KnownSettings() : CipherSettings(ReadSettings()) {}
};
PerWorld<KnownSettings> s_Settings;

// A thread without a current world can't reach the kept pair and reads the file at each call.
CipherSettings Settings() { return WorldValues::HasCurrent() ? *s_Settings : ReadSettings(); }

// Tests the shape only, not the password: Base64 of one or more whole 16-byte blocks. "abcd"
// decodes to 3 bytes and doesn't count, while 24 characters that decode to 16 bytes do.
bool IsEnciphered(const Text& stored) {
  std::optional<Bytes> bytes = Base64::Decode(stored);
  return bytes && !bytes->IsEmpty() && bytes->Count() % CipherSettings::kLength == 0;
}

// A stored number, or the default.
template <class Number>
Number GetNumber(const Text& key, Number defaultValue) {
  Text stored = Preferences::GetText(key);
  if (stored.IsEmpty()) return defaultValue;
  // A text that can't be deciphered may still parse, if the number was stored in plain. Otherwise
  // the default is returned.
  std::optional<Number> number = Tools::ParseNumber<Number>(SecurePlayerPrefs::Decrypt(stored));
  if (!number) Log::Error("The preference " + key + " holds no such number.");
  return number.value_or(defaultValue);
}

}  // namespace

// An empty text stays empty, and the getters take that for a missing value.
Text SecurePlayerPrefs::Encrypt(const Text& text) {
  if (text.IsEmpty()) return text;
  Text secret = text;
  Guard("enciphering", [&] {
    CipherSettings settings = Settings();
    std::u16string units = ToUtf16(text);
    // Two bytes for each UTF-16 unit, in the machine's own byte order: "abc" gives 6 bytes.
    auto bytes = Cipher::Encrypt({reinterpret_cast<const uint8_t*>(units.data()), units.size() * 2}, settings.PASSWORD,
                                 settings.IV);
    // Thrown for Guard to catch, which leaves the result at the plain text it began with.
    if (!bytes) throw InvalidOperation("The cipher fails.");
    secret = Base64::Encode(*bytes);
  });
  return secret;
}

Text SecurePlayerPrefs::Decrypt(const Text& text) {
  if (text.IsEmpty()) return text;
  Text plain = text.Replace(" ", "+");  // forms and addresses turn one into the other
  Guard("deciphering", [&] {
    CipherSettings settings = Settings();
    std::optional<Bytes> bytes = Base64::Decode(plain);
    if (bytes) bytes = Cipher::Decrypt(*bytes, settings.PASSWORD, settings.IV);
    // An odd number of bytes can't be UTF-16, so it counts as a failure like a refused password.
    if (!bytes || bytes->Count() % 2) throw FormatFault("Not enciphered, or with another password.");
    std::u16string units(size_t(bytes->Count()) / 2, u' ');
    std::memcpy(units.data(), bytes->begin(), size_t(bytes->Count()));
    plain = ToUtf8(units);
  });
  return plain;
}

void SecurePlayerPrefs::SetString(const Text& key, const Text& value) { Preferences::SetText(key, Encrypt(value)); }
void SecurePlayerPrefs::SetInt(const Text& key, int32_t value) { SetString(key, std::to_string(value)); }
void SecurePlayerPrefs::SetFloat(const Text& key, float value) { SetString(key, Tools::NumberText(value, 7)); }

Text SecurePlayerPrefs::GetString(const Text& key, const Text& defaultValue) {
  Text stored = Preferences::GetText(key);
  // A stored text equal to the default is returned without an attempt to decipher it, which also
  // spares an error line.
  if (stored.IsEmpty() || stored == defaultValue) return defaultValue;
  Text plain = Decrypt(stored);
  // An unchanged text means that deciphering failed. If it looks enciphered, the caller gets the
  // default instead of gibberish; if not, it was stored in plain and is passed on.
  bool isLost = plain == stored && IsEnciphered(stored);  // with a password that is gone
  return isLost ? defaultValue : plain;
}
int32_t SecurePlayerPrefs::GetInt(const Text& key, int32_t defaultValue) { return GetNumber(key, defaultValue); }
float SecurePlayerPrefs::GetFloat(const Text& key, float defaultValue) { return GetNumber(key, defaultValue); }

}  // namespace game
