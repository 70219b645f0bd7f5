/*
 * Makes file names out of free text and moves file work to worker threads. Each asynchronous
 * method hands its job one function for the disk and a second one that turns the outcome into the
 * caller's answer.
 */
#include "foundation/prefs/FileUtil.h"

#include "engine/world/Workers.h"

namespace game {

Text FileUtil::GetSafeFilename(const Text& filename) {
  std::string safe = filename.Str();
  // The cast to unsigned keeps UTF-8 bytes above 127 from counting as control characters. "a/b:c"
  // becomes "a_b_c", so different texts can end up with the same name.
  for (char& c : safe)
    if (uint8_t(c) < ' ' || std::string_view("/\\:*?\"<>|").find(c) != std::string_view::npos) c = '_';
  return safe;
}

void FileUtil::SaveToFile(const Bytes& data, const Files::Path& folder, const Text& fileName) {
  std::filesystem::create_directories(Files::DataFolder() / folder);
  Files::Write(folder / GetSafeFilename(fileName).Str(), data);
}

void FileUtil::SaveToFileAsync(Bytes data, Files::Path fullPath, Callback<Files::Path> onComplete) {
  Workers::Run(
      nullptr, [data = std::move(data), fullPath] { Files::Write(fullPath, data); },
      [fullPath, onComplete](bool isSaved) { onComplete(isSaved ? fullPath : Files::Path()); });
}

void FileUtil::LoadFromFileAsync(Files::Path fullPath, Callback<Bytes> onComplete) {
  // A failed read and an empty file give the same answer, empty bytes.
  Workers::Run(
      nullptr, [fullPath = std::move(fullPath)] { return Files::Read(fullPath); },
      [onComplete](const std::optional<Bytes>& bytes) { onComplete(bytes.value_or(Bytes())); });
}

void FileUtil::RemoveAllFilesAsync(Files::Path folder, Callback<> onComplete) {
  Workers::Run(
      nullptr,
      [folder = std::move(folder)] {
        for (const Files::Entry& entry : Files::List(folder))
          std::filesystem::remove(Files::DataFolder() / folder / entry.name.Str());
      },
      [onComplete](bool) { onComplete(); });
}

}  // namespace game
