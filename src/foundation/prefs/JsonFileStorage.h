#pragma once

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/Workers.h"
#include "foundation/prefs/SecurePlayerPrefs.h"

namespace game {

// A value with a file of its own in the data folder, as JSON or enciphered JSON. Failures are error lines.
//   JsonFileStorage<List<MatchEvent>> m_Matches{"matches.ejs", true, List<MatchEvent>::Empty()};
template <class T>
class JsonFileStorage : public Tracked {
 public:
  JsonFileStorage(Files::Path path, bool encrypt, T value)
      : Value(std::move(value)), Path(std::move(path)), UseEncryption(encrypt) {}

  T Value;
  const Files::Path Path;
  const bool UseEncryption;

  bool Save() const { return Write(Path, UseEncryption, Value); }
  bool Load() { return Take(Read(Path, UseEncryption)); }  // false leaves the value as it is, as does a missing file

  // On a worker thread, with a copy of the value. The callback comes in any case, and hears whether it is on the disk.
  void SaveAsync(Callback<bool> callback = {}) const {
    Workers::Run(
        nullptr, [path = Path, encrypt = UseEncryption, value = Value] { return Write(path, encrypt, value); },
        [callback](const std::optional<bool>& isSaved) { callback(isSaved.value_or(false)); });
  }
  void LoadAsync(Callback<> callback = {}) {
    Workers::Run(
        this, [path = Path, encrypt = UseEncryption] { return Read(path, encrypt); },
        [this, callback](const std::optional<std::optional<T>>& loaded) {
          Take(loaded.value_or(std::nullopt));
          callback();
        });
  }

 private:
  static bool Write(const Files::Path& path, bool encrypt, const T& value) {
    return Guard("saving " + path.string(), [&] {
      Text json = ToJson(value);
      std::filesystem::create_directories((Files::DataFolder() / path).parent_path());
      Files::WriteText(path, encrypt ? SecurePlayerPrefs::Encrypt(json) : json);
    });
  }
  static std::optional<T> Read(const Files::Path& path, bool encrypt) {
    std::optional<T> value;
    Guard("loading " + path.string(), [&] {
      if (!std::filesystem::exists(Files::DataFolder() / path)) return;
      Text json = Files::ReadText(path);
      if (!json.IsEmpty()) value = FromJson<T>(encrypt ? SecurePlayerPrefs::Decrypt(json) : json);
    });
    return value;
  }
  bool Take(std::optional<T> loaded) {
    if (loaded) Value = std::move(*loaded);
    return loaded.has_value();
  }
};

}  // namespace game
