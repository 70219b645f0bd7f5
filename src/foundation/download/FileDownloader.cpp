/*
 * Finds the picture for an address in the game's content, in the cache folder or on the web, and
 * hands over a texture. A cached file is found by the hash of its address; without one, Fetch goes
 * through DownloadManager and Keep stores the result. Both ways meet in Unpack, whose queue turns
 * files into textures, and end in Deliver, which records what is held so that HasRoom can limit
 * it. The folder and the map of expiry moments must change together, and Initialize has to run
 * before the folder is listed.
 */
#include "foundation/download/FileDownloader.h"

#include <deque>

#include "engine/base/Log.h"
#include "engine/base/Post.h"
#include "engine/graphics/Sprite.h"
#include "engine/storage/Sha1.h"
#include "engine/world/Resources.h"
#include "foundation/core/Tools.h"
#include "foundation/download/DownloadManager.h"
#include "foundation/download/RawTex.h"
#include "foundation/download/TextureConversion.h"
#include "foundation/prefs/FileUtil.h"
#include "foundation/prefs/PersistentObject.h"
#include "foundation/time/Time.h"

namespace game {
namespace {

constexpr std::string_view kContentScheme = "res:";

PerWorld<bool> s_IsInitialized;
// The last moment of each cached file, in milliseconds since 1970.
const PersistentObject<Map<Text, int64_t>> s_CachedFilesTTL{"cached_files_ttl", Map<Text, int64_t>::Empty()};

Files::Path Folder() { return Files::DataFolder() / *FileDownloader::DownloadTexturesPath; }

// Of: attachment; filename="banner.png"
Text FileNameOf(const Text& disposition) {
  Text plain, encoded;
  // "attachment" has no equals sign and is skipped; the next part gives the name filename and,
  // without its quotes, the value banner.png. The form with the asterisk may keep its charset
  // prefix, which does no harm, as ExtensionOf looks at the ending alone.
  for (const Text& part : disposition.Split(';')) {
    size_t sign = part.View().find('=');
    if (sign == std::string_view::npos) continue;
    Text name = Text(part.View().substr(0, sign)).Trim().ToLower(), value = Text(part.View().substr(sign + 1)).Trim();
    if (value.Size() >= 2 && value.StartsWith("\"") && value.EndsWith("\""))
      value = value.View().substr(1, size_t(value.Size()) - 2);
    if (name == "filename") plain = value;
    if (name == "filename*") encoded = value;
  }
  return plain.IsEmpty() ? encoded : plain;
}

// An address such as "banner.png?v=2" doesn't end in an extension, so the file name in the
// answer's header decides. The throw happens inside a download callback, where SafeInvoke catches
// it, and the picture is never queued.
Text ExtensionOf(const Text& url, const WebRequest& request) {
  Text extension = TextureConversion::GetTextureExtension(url);
  if (extension.IsAbsent())
    extension = TextureConversion::GetTextureExtension(FileNameOf(request.Header("Content-Disposition")));
  if (extension.IsAbsent()) throw FormatFault("Unknown texture format");
  return extension;
}

// Those that are held, by whomever. Somebody else has chosen them, and how many there are.
PerWorld<std::vector<Ref<Texture>>> s_Unpacked;

bool HasRoom() {
  constexpr int64_t kMostBytes = 128 << 20;  // the last one may go beyond
  // Textures that are gone are dropped first, so unloading makes room again.
  std::erase_if(*s_Unpacked, [](const Ref<Texture>& texture) { return !texture; });
  int64_t bytes = 0;
  for (const Ref<Texture>& texture : *s_Unpacked) bytes += texture->Raw().Count();
  return bytes < kMostBytes;
}

void Deliver(const Ref<Texture>& texture, const Callback<Ref<Texture>>& onComplete) {
  if (!onComplete.CanRun()) return Resources::Unload(texture);  // nobody else would
  // Recorded before the callback runs, so that the texture counts even if the callback throws.
  s_Unpacked->push_back(texture);
  Tools::SafeInvoke(onComplete, texture);
}

// One after the other, so that each knows what room the others have left. A file is read when its turn comes: any
// number may wait for the same large one.
struct Unpacking {
  Text url;
  std::function<void(const Callback<Bytes>& then)> read;
  Text extension;
  Callback<Ref<Texture>> onComplete;
};
PerWorld<std::deque<Unpacking>> s_Waiting;
PerWorld<bool> s_IsUnpacking;

void UnpackNext() {
  while (!s_IsUnpacking && !s_Waiting->empty()) {
    Unpacking next = std::move(s_Waiting->front());
    s_Waiting->pop_front();
    // The request ends here without a call of onComplete. A null texture would tell FetchTexture
    // that its cached file is damaged, and it would delete the file and fetch it again.
    if (!HasRoom()) {
      Log::Error("There is no room for another picture : " + next.url);
      continue;
    }
    *s_IsUnpacking = true;
    // Runs for a null texture too, or the queue would stop at the first damaged file. SafeInvoke
    // keeps a fault of the receiver from skipping the call that starts the next one.
    auto onUnpacked = [onComplete = next.onComplete](const Ref<Texture>& texture) {
      *s_IsUnpacking = false;
      Tools::SafeInvoke(onComplete, texture);
      UnpackNext();
    };
    next.read(
        [=, extension = next.extension](const Bytes& file) { RawTex::ExtractAsync(file, onUnpacked, extension); });
  }
}

void Unpack(Unpacking picture) {
  s_Waiting->push_back(std::move(picture));
  UnpackNext();
}

void RemoveExpiredTextures() {
  auto expiries = s_CachedFilesTTL.Value();
  for (const auto& file : std::filesystem::directory_iterator(Folder())) {
    Text name = file.path().filename().string();
    if (!file.is_regular_file() || expiries.Get(name) >= Time::UtcNow()) continue;
    std::filesystem::remove(file);
    expiries.Remove(name);
  }
  s_CachedFilesTTL.SetValue(expiries);
}

// Each has a block of the disk and an entry among the preferences, however small it is.
int64_t RoomFor(int64_t fileSize) { return std::max<int64_t>(fileSize, 64 << 10); }

// Takes the bytes about to be added and deletes files until these and the remaining ones fit. With
// 250 MiB kept, 10 MiB wanted and a limit of 256 MiB, the total is 260, so at least 4 MiB must go.
// The files that expire soonest go first; with equal lifetimes these are the ones unused for
// longest.
void MakeRoom(int64_t bytes) {
  auto files = Files::List(Folder());
  for (const Files::Entry& file : files) bytes += RoomFor(file.size);
  if (bytes <= *FileDownloader::MostBytesKept) return;
  auto expiries = s_CachedFilesTTL.Value();
  std::ranges::sort(files, {}, [&](const Files::Entry& file) { return expiries.Get(file.name); });
  for (const Files::Entry& file : files) {
    if (bytes <= *FileDownloader::MostBytesKept) break;
    std::filesystem::remove(Folder() / file.name.Str());
    expiries.Remove(file.name);
    bytes -= RoomFor(file.size);
  }
  s_CachedFilesTTL.SetValue(expiries);
}

// The folder must exist before it is listed. The flag is set last, so that a throw on the way lets
// the next call try again.
void Initialize() {
  if (*s_IsInitialized) return;
  std::filesystem::create_directories(Folder());
  RemoveExpiredTextures();
  MakeRoom(0);  // earlier versions kept whatever came
  *s_IsInitialized = true;
}

void RemoveCachedTexture(const Files::Path& filePath) {
  // Guarded, so that the entry goes even when the file can't be removed.
  Guard("the texture cache", [&] { std::filesystem::remove(filePath); });
  auto expiries = s_CachedFilesTTL.Value();
  expiries.Remove(filePath.filename().string());
  s_CachedFilesTTL.SetValue(expiries);
}

void SetTimeToLive(const Text& fileName, int seconds) {
  auto expiries = s_CachedFilesTTL.Value();
  // Widened before the multiplication: 30 days are 2,592,000 seconds, and their milliseconds would
  // overflow an int.
  expiries.Set(fileName, Time::UtcNow() + int64_t(seconds) * 1000);
  s_CachedFilesTTL.SetValue(expiries);
}

// A PNG takes up to twice the room of its texture. What else a file holds, such as where a photo was taken, is small.
bool IsPictureAlone(const Bytes& file, const Texture& texture) {
  constexpr int64_t kMostBeside = 64 << 10;
  // A texture of 40,000 raw bytes allows a file of 80,000 + 65,536 = 145,536 bytes. A larger one
  // is still shown but not kept.
  return file.Count() <= 2 * int64_t(texture.Raw().Count()) + kMostBeside;
}

PerWorld<int64_t> s_BytesOnTheirWay;  // to the disk

void Keep(const Text& url, const Text& extension, const Bytes& file, const Texture& texture, int cacheTimeToLive) {
  if (!IsPictureAlone(file, texture)) return;
  const bool isRaw = *FileDownloader::TEXTURE_CACHE_FORCE_RAW;
  // The name must begin with the hash of the address, since FetchTexture searches by that prefix;
  // the extension later tells how to read the file.
  const Text name = Sha1(url) + (isRaw ? TextureConversion::RAW_EXTENSION : extension.c_str());
  Bytes data = isRaw ? RawTex::CreateRaw(texture).Serialize() : file;
  const int64_t room = RoomFor(data.Count());
  // Tested before MakeRoom, so that no kept file is deleted for one that won't be written. Writes
  // still under way are subtracted, as the disk may not show them yet.
  if (Files::FreeBytes() - *s_BytesOnTheirWay - room < *FileDownloader::LeastBytesFree) return;
  MakeRoom(*s_BytesOnTheirWay + room);
  SetTimeToLive(name, cacheTimeToLive);
  *s_BytesOnTheirWay += room;
  // The room stays reserved until the write reports back; other calls of Keep may come in between.
  FileUtil::SaveToFileAsync(std::move(data), Folder() / name.Str(),
                            [room](const Files::Path&) { *s_BytesOnTheirWay -= room; });
}

void Fetch(const Text& url, const Callback<Ref<Texture>>& onComplete, int cacheTimeToLive) {
  DownloadManager::Download(url, [=](const WebRequest& request) {
    Text extension = ExtensionOf(url, request);
    auto read = [request](const Callback<Bytes>& then) { then(request.Body()); };
    Unpack({url, read, extension, [=](const Ref<Texture>& texture) {
              if (!texture) return;
              // Keep comes before Deliver because it reads the texture, which the receiver may
              // unload at once. The guard lets the picture arrive even when the disk fails.
              if (cacheTimeToLive > 0)
                Guard("the texture cache", [&] { Keep(url, extension, request.Body(), *texture, cacheTimeToLive); });
              Deliver(texture, onComplete);
            }});
  });
}

// A copy, since the caller unloads it; and in a later frame, like every other answer, once its photos have been taken.
void DeliverCopy(const Ref<Texture>& texture, const Callback<Ref<Texture>>& onComplete) {
  Post([=] {
    if (!texture || !onComplete.CanRun()) return;
    // Posts itself again until the texture can be painted, and checks the receiver anew each time.
    if (!texture->CanPaintNow()) return DeliverCopy(texture, onComplete);
    Deliver(Texture::Create(texture->Pixels()), onComplete);
  });
}

void FetchContent(const Text& path, const Callback<Ref<Texture>>& onComplete) {
  Ref<Sprite> sprite = Resources::Load<Sprite>(path);
  // A sprite of that path wins over a plain texture. What is delivered is the sprite's whole
  // texture, not its part of it.
  Ref<Texture> texture = sprite ? sprite->texture : Resources::Load<Texture>(path);
  if (!texture) return Log::Error("There is no picture " + path);
  DeliverCopy(texture, onComplete);
}

}  // namespace

void FileDownloader::FetchTexture(const Text& url, Callback<Ref<Texture>> onComplete, int cacheTimeToLive) {
  if (url.StartsWith(kContentScheme)) {
    Guard("the texture cache", &Initialize);  // nothing else may ever clear what a backend of former days has left
    return FetchContent(url.View().substr(kContentScheme.size()), onComplete);
  }
  Initialize();
  if (cacheTimeToLive < 0) cacheTimeToLive = DEFAULT_CACHE_TIME_TO_LIVE;
  auto files = Files::List(Folder());
  // Compares only the start of the name, so a file is found whether it was kept raw or as fetched,
  // even if that setting has changed since.
  auto cached =
      std::find_if(files.begin(), files.end(), [name = Sha1(url)](auto& file) { return file.name.StartsWith(name); });
  if (cached == files.end()) return Fetch(url, onComplete, cacheTimeToLive);

  // Each use sets the expiry anew. With a lifetime of 0 the cached file is still served, but its
  // expiry becomes the present moment.
  SetTimeToLive(cached->name, cacheTimeToLive);
  Files::Path path = Folder() / cached->name.Str();
  Text extension = TextureConversion::GetTextureExtension(cached->name);
  auto read = [path](const Callback<Bytes>& then) { FileUtil::LoadFromFileAsync(path, then); };
  Unpack({url, read, extension, [=](const Ref<Texture>& texture) {
            if (texture) return Deliver(texture, onComplete);
            // Removed before the new fetch, or the next request would find the same unreadable
            // file.
            RemoveCachedTexture(path);
            Fetch(url, onComplete, cacheTimeToLive);
          }});
}

}  // namespace game
