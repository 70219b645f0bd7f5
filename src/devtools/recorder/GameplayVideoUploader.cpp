#include "devtools/recorder/GameplayVideoUploader.h"

#include "backend/client/TesselClient.h"
#include "backend/client/modules/Authentication.h"
#include "devtools/recorder/GameplayVideoRecorder.h"
#include "engine/world/Clock.h"
#include "online/TesselManager.h"
#include "services/CloudFiles.h"

namespace game {

REGISTER(GameplayVideoUploader);

namespace {

constexpr float kMegabyte = 1'000'000;
constexpr int64_t kYoungMs = 10'000;  // such a file may still be growing

tessel::Authentication& Auth() { return *TesselManager::Inst()->Client->Auth; }

void Delete(const Text& name) {
  std::error_code ignored;  // the next pass meets it again
  std::filesystem::remove(GameplayVideoUploader::Folder() / name.Str(), ignored);
}

}  // namespace

void GameplayVideoUploader::OnCreate() {
  if (!GetObject()->IsActive()) return;  // a second one
  Get<GameplayVideoRecorder>()->OnVideoSaved.Add(this, [this](const Text&) { UploadFiles(); });
  Auth().OnLoggedIn.Add(this, &GameplayVideoUploader::OnLoggedIn);
  if (Auth().IsLoggedIn()) OnLoggedIn();
}

void GameplayVideoUploader::OnLoggedIn() {
  uploadReference = "gameplay_uploads/" + Auth().UserId();
  UploadFiles();
}

bool GameplayVideoUploader::IsSmall(const Files::Entry& file) const {
  return float(file.size) < minUploadSizeMb * kMegabyte;
}

std::vector<Files::Entry> GameplayVideoUploader::Candidates() const {
  std::vector<Files::Entry> candidates;
  for (const Files::Entry& file : Files::List(Folder())) {
    bool isFilm = Extensions.Find([&](const Text& ending) { return file.name.EndsWith(ending); });
    if (!isFilm || !Get<GameplayVideoRecorder>()->HasNamed(file.name)) continue;
    bool isOld = Clock::UtcMs() - file.created.ms > kYoungMs;
    if (deleteAllEmptyAndSmallFiles && isOld && (file.size == 0 || IsSmall(file)))
      Delete(file.name);
    else if (file.size > 0)
      candidates.push_back(file);
  }
  return candidates;
}

void GameplayVideoUploader::UploadFiles() {
  if (uploadReference.IsEmpty()) return;
  for (const Files::Entry& file : Candidates()) {
    if (uploading.Count() >= maxConcurrentUploads) break;
    if (IsSmall(file)) {
      Log::Info(Format("Skip uploading as the size is small: {0} Mb", float(file.size) / kMegabyte));
      Delete(file.name);
    } else if (uploading.Add(file.name)) {
      StartUploading(file.name);
    }
  }
}

void GameplayVideoUploader::StartUploading(const Text& name) {
  Log::Info("Start uploading: " + name);
  auto onEnd = [=, this](int64_t size, const Text& error) {
    uploading.Remove(name);
    if (!error.IsAbsent()) return Log::Warning(error);
    Delete(name);
    Log::Info(Format("Finished uploading... ({0} kb)", size / 1024));
    UploadFiles();
  };
  services::CloudFiles::Inst().Upload(Folder() / name.Str(), uploadReference + "/" + name, {this, onEnd});
}

}  // namespace game
