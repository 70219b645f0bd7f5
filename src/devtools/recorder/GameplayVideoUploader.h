#pragma once

#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"

namespace game {

// Moves the films that the recorder beside it has named from the data folder to the player's in the cloud.
class GameplayVideoUploader : public Component {
  DESCRIBED(GameplayVideoUploader, Component)

 public:
  FIELD(deleteAllEmptyAndSmallFiles, bool) = true;
  FIELD(maxConcurrentUploads, int) = 1;
  FIELD(minUploadSizeMb, float) = 3;  // smaller ones are deleted
  FIELD(Extensions, List<Text>) = {".mp4"};

  static Files::Path Folder() { return Files::DataFolder(); }

  void UploadFiles();

  void OnCreate() override;

 private:
  void OnLoggedIn();
  std::vector<Files::Entry> Candidates() const;
  bool IsSmall(const Files::Entry& file) const;
  void StartUploading(const Text& name);

  Text uploadReference;  // none before the log-in
  Set<Text> uploading;
};

}  // namespace game
