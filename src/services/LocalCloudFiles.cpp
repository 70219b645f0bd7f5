/*
 * Stores an upload as a file below a local folder. Upload first checks the place in the reply,
 * then a worker runs Store, since moving a large file takes time, and the outcome goes to the
 * caller as a size or an error.
 */
#include "services/LocalCloudFiles.h"

#include "engine/storage/Files.h"
#include "engine/world/Workers.h"

namespace services {

CloudFiles& CloudFiles::Inst() { return *LocalCloudFiles::Current; }

namespace {

namespace fs = std::filesystem;

struct Stored {
  int64_t size = 0;
  Text error;
};

// To another disk. On a full one half a film would stay.
void Copy(const fs::path& file, const fs::path& target, std::error_code& fault) {
  const fs::path part = target.string() + ".part";
  fs::copy_file(file, part, fs::copy_options::overwrite_existing, fault);
  // The target gets its name only when the copy is complete, so a broken copy never stands under
  // it.
  if (!fault) fs::rename(part, target, fault);
  // An error code of its own, so that removing the part doesn't overwrite the fault to be
  // reported.
  std::error_code none;
  if (fault) fs::remove(part, none);
}

Stored Store(const fs::path& file, const fs::path& target) {
  std::error_code fault;
  fs::create_directories(target.parent_path(), fault);
  if (!fault) fs::rename(file, target, fault);
  // A rename can't cross file systems. Copy sets the fault anew, so a copy that succeeds also
  // clears this one.
  if (fault == std::errc::cross_device_link) Copy(file, target, fault);
  if (fault) return {0, fault.message()};
  return {int64_t(fs::file_size(target)), {}};
}

}  // namespace

void LocalCloudFiles::Upload(const fs::path& file, const Text& place, Callback<int64_t, Text> done) {
  Reply("Upload " + file.string() + " " + place.Str(), [this, file, place, done](const Text& error) {
    fs::path folder = engine::Files::DataFolder() / "cloud", target = (folder / place.Str()).lexically_normal();
    // The normalised target must begin with the whole folder: "films/a" does, while "../a" leaves
    // "cloud" and stops the comparison early. A place such as "films/" passes this but has no file
    // name, and is refused too.
    auto [end, none] = std::mismatch(folder.begin(), folder.end(), target.begin(), target.end());
    if (!error.IsAbsent()) return done(0, error);
    if (end != folder.end() || !target.has_filename()) return done(0, "\"" + place + "\" is no place in the store.");
    engine::Workers::Run(
        this, [file, target] { return Store(file, target); },
        [done](const std::optional<Stored>& stored) {
          done(stored ? stored->size : 0, stored ? stored->error : Text("The copy failed."));
        });
  });
}

}  // namespace services
