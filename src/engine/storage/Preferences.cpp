/*
 * Keeps a world's preferences in memory and writes them to one JSON file. Each change raises a
 * counter; at the end of a frame a worker writes a copy of the values under that number, while
 * Save writes at once on the calling thread. StoreFile remembers the newest number that reached
 * the disk, which tells Save and Unsaved whether there is anything left to keep.
 */
#include "engine/storage/Preferences.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Frame.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr const char* kFile = "preferences.json";

// Written by workers, since a disk may take longer than a frame, and by whoever can't wait for them.
class StoreFile {
 public:
  // Save may overtake a worker: once change 7 is written, a job that comes later with change 5
  // leaves the file alone.
  void Write(int change, const std::string& text) {
    std::lock_guard lock(m_Mutex);
    if (change <= newest) return;  // a later state is there already
    Files::WriteText(kFile, text);
    // Raised only after the write, so a failed one still counts as unsaved.
    newest = change;
  }
  std::atomic<int> newest = 0;  // the change up to which it has everything

 private:
  std::mutex m_Mutex;
};

// Each value is an int32_t, a float or a present Text.
class Store : public Tracked {
 public:
  Store() : m_IsKept(!WorldSettings::Current->data.empty()) {
    if (!m_IsKept) return;
    Guard("the preferences", [&] {
      try {
        if (std::filesystem::exists(Files::DataFolder() / kFile)) Read();
      } catch (const DeviceFault& fault) {
        m_IsKept = false;  // they may be whole, and a folder lets its owner replace what he can't read
        Breakdown::End(fault);
      }
    });
    Frame::OnEnd->Add(this, &Store::SaveWhenDue);
    App::OnClosed->Add(this, &Store::Save);
    App::OnPaused->Add(this, [this](bool isPaused) {
      if (isPaused) Save();
    });
  }

  template <class T>
  T Get(const Text& key, const T& fallback) const {
    const Value* value = m_Values.Find(key);
    const T* known = value ? value->As<T>() : nullptr;
    return known ? *known : fallback;
  }
  bool Has(const Text& key) const { return m_Values.Contains(key); }

  void Set(const Text& key, Value value) {
    const Value* former = m_Values.Find(key);
    // Setting the same value again causes no write.
    if (former && *former == value) return;
    m_Values.Set(key, std::move(value));
    OnChange();
  }
  void Delete(const Text& key) {
    if (m_Values.Remove(key)) OnChange();
  }
  void DeleteAll() {
    m_Values.Clear();
    OnChange();
  }

  Text Unsaved() const { return m_IsKept && m_File->newest < m_Changes ? ToJson(m_Values) : Text(); }
  void GoOnWith(const Text& unsaved) {
    if (unsaved.IsEmpty()) return;
    // Replaces what was read from disk, and counts as a change so that it gets saved.
    m_Values = Parse(unsaved);
    OnChange();
  }

  // Waits for the disk, and for a worker that is writing just then. After a failure newest stays
  // behind m_Changes, so the next call tries again.
  void Save() {
    m_IsDue = false;
    if (m_IsKept && m_File->newest < m_Changes) TellFaults([&] { m_File->Write(m_Changes, ToJson(m_Values).Str()); });
  }

 private:
  void SaveWhenDue() {
    // One job at a time: while it runs, m_IsDue stays set, and a later frame writes all changes
    // since then in one go.
    if (!m_IsDue || !m_Saving.IsDone()) return;
    m_IsDue = false;
    // The job gets a finished text and a share of the StoreFile, so it doesn't touch the Store,
    // whose values may change meanwhile. A fault comes back as a value for the second function to
    // report.
    m_Saving = Workers::Run(
        this,
        [file = m_File, change = m_Changes, text = ToJson(m_Values).Str()]() -> std::exception_ptr {
          try {
            file->Write(change, text);
          } catch (...) { return std::current_exception(); }
          return nullptr;
        },
        [](const std::optional<std::exception_ptr>& fault) {
          if (fault && *fault) TellFaults([&] { std::rethrow_exception(*fault); });
        });
  }
  // What can't be written is tried again with the next change, and at a pause and the end.
  static void TellFaults(FunctionRef<void()> write) {
    Guard("saving the preferences", [&] {
      try {
        write();
      } catch (const DeviceFault& fault) {
        if (fault.trouble == DeviceTrouble::NoFolder) Breakdown::End(fault);
        throw;
      }
    });
  }
  // Numbers arrive from JSON as int64_t or double and are brought to int32_t and float, the kinds
  // that Get looks for. Values of other kinds are dropped.
  static Value::Object Parse(const Text& text) {
    auto values = Value::Object::Empty();
    for (auto& [key, value] : FromJson<Value::Object>(text)) {
      if (value.Is<int64_t>())
        values.Set(key, int32_t(value.ToInt()));
      else if (value.Is<double>())
        values.Set(key, float(value.ToNumber()));
      else if (value.Is<Text>())
        values.Set(key, value);
    }
    return values;
  }
  void Read() {
    // A device fault goes on to the constructor with the file untouched. After any other fault the
    // file makes way and the store starts empty, as m_Values is assigned only once Parse is
    // through.
    try {
      m_Values = Parse(Files::ReadText(kFile));
    } catch (const DeviceFault&) { throw; } catch (const std::exception& fault) {
      Log::Error("The preferences can't be read and start anew. The old file is set aside. " +
                 std::string(fault.what()));
      Files::SetAside(kFile);
    }
  }
  void OnChange() {
    ++m_Changes;
    m_IsDue = true;
  }

  bool m_IsKept;
  Value::Object m_Values = Value::Object::Empty();
  // With 3 here and 2 in StoreFile::newest, the latest change isn't on disk yet.
  int m_Changes = 0;
  bool m_IsDue = false;
  std::shared_ptr<StoreFile> m_File = std::make_shared<StoreFile>();
  Workers::Job m_Saving;
};
PerWorld<Store> s_Store;

}  // namespace

int32_t Preferences::GetInt(const Text& key, int32_t fallback) { return s_Store->Get(key, fallback); }
float Preferences::GetFloat(const Text& key, float fallback) { return s_Store->Get(key, fallback); }
Text Preferences::GetText(const Text& key, const Text& fallback) { return s_Store->Get(key, fallback); }

void Preferences::SetInt(const Text& key, int32_t value) { s_Store->Set(key, value); }
void Preferences::SetFloat(const Text& key, float value) { s_Store->Set(key, value); }
void Preferences::SetText(const Text& key, const Text& value) {
  // An absent text must not get into the store, whose texts are all present.
  if (value.IsAbsent())
    Delete(key);
  else
    s_Store->Set(key, value);
}

bool Preferences::Has(const Text& key) { return s_Store->Has(key); }
void Preferences::Delete(const Text& key) { s_Store->Delete(key); }
void Preferences::DeleteAll() { s_Store->DeleteAll(); }
void Preferences::Save() { s_Store->Save(); }

Text Preferences::Unsaved() { return s_Store->Unsaved(); }
void Preferences::GoOnWith(const Text& unsaved) { s_Store->GoOnWith(unsaved); }

}  // namespace engine
