#pragma once

#include "foundation/prefs/JsonFileStorage.h"

namespace game {

// An enciphered file of events that is read once in a run and loses none: neither those recorded while it is read, nor
// those of a file that can't be read, which is put aside. What the disk refuses waits among the preferences, which
// outlast the question to the player.
template <class T>
class HistoryFile : public JsonFileStorage<T> {
 public:
  explicit HistoryFile(const char* name) : JsonFileStorage<T>(name, true, T::Empty()), m_Stored(name, true, T()) {}

  void Fetch(const Callback<>& onLoaded) {
    if (m_IsMerged) return onLoaded();
    m_Stored.LoadAsync({this, [this, onLoaded] {
                          Merge();
                          onLoaded();
                        }});
  }

  void Store() {
    if (!m_IsMerged) {
      m_Stored.Load();
      Merge();
    }
    if (m_RunningSaves++ > 0) Workers::WaitForShortJobs();  // an older state must not arrive last
    this->SaveAsync({this, [this](bool isSaved) {
                       --m_RunningSaves;
                       SecurePlayerPrefs::SetString(SpareKey(), isSaved ? Text() : ToJson(this->Value));
                     }});
  }

  void Forget() {
    m_IsMerged = true;  // what is still being read goes, too
    this->Value = T::Empty();
    Store();
  }

 private:
  Text SpareKey() const { return this->Path.string(); }
  void Merge() {
    if (std::exchange(m_IsMerged, true)) return;
    if (Text spare = SecurePlayerPrefs::GetString(SpareKey(), {}); !spare.IsEmpty())
      Guard(SpareKey(), [&] { m_Stored.Value = FromJson<T>(spare); });
    if (m_Stored.Value.IsAbsent()) return PutAside();
    Append(m_Stored.Value, this->Value);
    this->Value = std::move(m_Stored.Value);
  }
  void PutAside() const {
    Files::Path file = Files::DataFolder() / this->Path;
    std::error_code isMissing;
    std::filesystem::rename(file, file.string() + ".damaged", isMissing);
  }

  template <class Entry>
  static void Append(List<Entry>& older, const List<Entry>& newer) {
    for (const Entry& entry : newer) older.Add(entry);
  }
  template <class Entry>
  static void Append(Map<Text, List<Entry>>& older, const Map<Text, List<Entry>>& newer) {
    for (const auto& list : newer) Append(older.GetOrAdd(list.key), list.value);
  }

  JsonFileStorage<T> m_Stored;
  bool m_IsMerged = false;
  int m_RunningSaves = 0;
};

}  // namespace game
