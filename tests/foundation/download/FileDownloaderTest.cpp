/*
 * Tests how textures are fetched from the web, kept on the device and served from there, and how
 * the headers of packed textures are read. The fixture keeps one device directory and one server
 * for a whole test, while Game objects come and go on them; ending one and making another stands
 * for a restart. Whether a texture came from the web or the disk shows in the server's count of
 * requests. Callbacks unload their texture unless a test wants to hold it, and one more frame
 * after the last answer lets the file be written before the test looks for it.
 */
#include "foundation/download/FileDownloader.h"

#include <sanitizer/allocator_interface.h>

#include "engine/graphics/Texture.h"
#include "engine/storage/Sha1.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "foundation/Restart.h"
#include "foundation/download/RawTex.h"
#include "foundation/download/SlowServer.h"
#include "foundation/fastio/FixedWidth.h"

namespace game {
namespace {

// A texture file of 8 x 4 pixels: a header with numbers at some places, then the data.
std::string File(int header, const std::vector<std::pair<int, uint32_t>>& numbers, int data) {
  std::string file(size_t(header + data), '\x55');
  std::fill_n(file.begin(), header, '\0');
  // Never writes past the header: the raw kind has only 7 bytes, so its number at 4 gets just
  // three of them.
  for (auto [at, number] : numbers) std::memcpy(file.data() + at, &number, std::min(4, header - at));
  return file;
}
// The 67 bytes are 52 of header and 15 of metadata. The data is one level: 8 x 4 pixels are two
// blocks of 8 bytes.
const std::string kPvr = File(67, {{8, 22}, {24, 4}, {28, 8}, {44, 1}, {48, 15}}, 16);  // with metadata of 15 bytes
// Four levels, from 8 x 4 down to 1 x 1, take 16 + 8 + 8 + 8 = 40 bytes, as even the smallest
// fills a block of 8.
const std::string kDds = File(128, {{12, 4}, {16, 8}, {28, 4}, {84, 0x31545844}}, 40);  // with all levels
// Height and width share the first four bytes, the height in the lower half. Two blocks of 16
// bytes make the 32 bytes of data.
const std::string kRaw = File(7, {{0, 4 | 8 << 16}, {4, 47}}, 32);

struct FileDownloaderTest : Restart {
  SlowServer slow;
  std::vector<std::string> paths = {"/a.png", "/b.png", "/c.pvr", "/d.dds", "/e.rawtex", "/f"};

  FileDownloaderTest() {
    Bytes bytes = Picture(8, 4, Color32(255, 0, 0)).ToPng();
    std::string png(bytes.begin(), bytes.end());
    const std::string files[] = {png, png, kPvr, kDds, kRaw};
    for (size_t i = 0; i < 5; ++i) slow.answers[paths[i]] = WebServer::Answer(files[i]);
    // This address has no extension, so the kind has to come from the header. The first name there
    // is empty, and the one in the extended notation must be used.
    slow.answers["/f"] =
        WebServer::Answer(png, "200 OK", "Content-Disposition: inline; filename=\"\"; filename*=UTF-8''f.png\r\n");
  }

  // All six, and how many requests that took.
  int FetchAll(Game& game, int lifetime = -1) {
    int before = slow.server.Requests();
    size_t answers = 0;
    for (const std::string& path : paths)
      FileDownloader::FetchTexture(
          slow.server.Url(path),
          [&](const Ref<Texture>& texture) {
            EXPECT_EQ(texture->Size(), Vector2(8, 4));
            // Without this the textures would go on taking room that later fetches need.
            Resources::Unload(texture);
            ++answers;
          },
          lifetime);
    WebServer::Await(game.world, [&] { return answers == paths.size(); });
    game.Frame();  // the last file is written
    return slow.server.Requests() - before;
  }
  // One, and whether it had to be requested.
  bool Fetch(Game& game, const std::string& path) {
    int before = slow.server.Requests();
    bool isShown = false;
    FileDownloader::FetchTexture(slow.server.Url(path), [&](const Ref<Texture>& texture) {
      Resources::Unload(texture);
      isShown = true;
    });
    WebServer::Await(game.world, [&] { return isShown; });
    game.Frame();
    return slow.server.Requests() > before;
  }
  Files::Path Cached(const std::string& path, const std::string& extension) {
    // A file is named by the hash of its whole address plus the extension of its kind, which lets
    // the tests find, damage or remove a certain one.
    return device.data / "downloads/textures" / (Sha1(slow.server.Url(path)) + extension).Str();
  }
  bool IsKept(const std::string& path) { return std::filesystem::exists(Cached(path, ".png")); }
};

TEST_F(FileDownloaderTest, PicturesOutliveTheGame) {
  {
    Game game(device);
    EXPECT_EQ(FetchAll(game), 6);
    EXPECT_LE(slow.mostWaiting, 3);
    EXPECT_EQ(FetchAll(game), 0);
    EXPECT_EQ(Files::ReadText(Cached("/c.pvr", ".pvr")), kPvr) << "kept as it came";
    EXPECT_TRUE(std::filesystem::exists(Cached("/f", ".png")));
  }
  {
    Game game(device);
    // Damage is done while the second game runs, before it fetches anything. The picture keeps 20
    // bytes, the second file 12 of its 40 bytes of data, the third nothing at all; each gives one
    // of the lines expected below.
    std::filesystem::resize_file(Cached("/a.png", ".png"), 20);
    std::filesystem::resize_file(Cached("/d.dds", ".dds"), 140);
    std::filesystem::resize_file(Cached("/e.rawtex", ".rawtex"), 0);
    // Belongs to no address that is fetched here; the count of six below shows that it has been
    // cleared away.
    Files::WriteText(Cached("/stranger", ".png"), "left over");
    for (const char* line : {"no picture", "can't be shown", "cut off"}) game.ExpectLine(line);
    EXPECT_EQ(FetchAll(game), 3) << "the damaged ones come anew";
    EXPECT_EQ(FetchAll(game), 0);
    EXPECT_EQ(Files::List(device.data / "downloads/textures").size(), 6u);
  }
  Game game(device);
  // Eight days later, with a lifetime of 0, all six are requested again and no file is left,
  // neither old nor new.
  Clock::SetUtc(Clock::UtcMs() + 8LL * 24 * 60 * 60 * 1000);
  EXPECT_EQ(FetchAll(game, 0), 6) << "all have expired";
  EXPECT_TRUE(Files::List(device.data / "downloads/textures").empty());
}

TEST_F(FileDownloaderTest, UnknownKindsAreNotKept) {
  Game game(device);
  // The same bytes as "/a.png", but the kind is judged by the spelling of the extension, so
  // capitals make it unknown. The other one has a known extension and a body that is no picture.
  slow.answers["/picture.PNG"] = slow.answers["/a.png"];
  slow.answers["/broken.png"] = WebServer::Answer("<html>");
  game.ExpectLine("Unknown texture format");
  game.ExpectLine("no picture");
  for (const char* path : {"/picture.PNG", "/broken.png"})
    FileDownloader::FetchTexture(slow.server.Url(path), [](const Ref<Texture>&) { ADD_FAILURE(); });
  WebServer::Await(game.world, [&] { return game.lines.size() >= 2; });
  // Time for a wrong callback to arrive, since failures must not call back at all.
  game.Run(0.1);
  EXPECT_TRUE(Files::List(device.data / "downloads/textures").empty());
}

TEST_F(FileDownloaderTest, WhatFollowsAPictureTakesNoRoomOnTheDisk) {
  // Cuts off the status line and headers, which end with an empty line, so that zeros can be added
  // behind the picture itself.
  const std::string png = slow.answers["/a.png"].substr(slow.answers["/a.png"].find("\r\n\r\n") + 4);
  slow.answers["/described.png"] = WebServer::Answer(png + std::string(50'000, '\0'));
  slow.answers["/padded.png"] = WebServer::Answer(png + std::string(1'000'000, '\0'));
  Game game(device);
  // Both are shown; what follows the picture decides only whether the file is kept. 50,000 bytes
  // are tolerated, a million are not.
  for (const char* path : {"/described.png", "/padded.png"}) EXPECT_TRUE(Fetch(game, path));
  EXPECT_TRUE(IsKept("/described.png"));
  EXPECT_FALSE(IsKept("/padded.png"));
}

TEST_F(FileDownloaderTest, AllThatIsKeptHasABound) {
  for (const char* path : {"/1.png", "/2.png", "/3.png"}) slow.answers[path] = slow.answers["/a.png"];
  {
    Game game(device);
    *FileDownloader::MostBytesKept = 200'000;  // three, since each counts as 64 KB at least
    for (const char* path : {"/a.png", "/b.png", "/1.png"}) EXPECT_TRUE(Fetch(game, path));
    // Served from the disk, but this use counts: "/b.png" is now the one longest out of use and
    // has to give way to "/2.png".
    EXPECT_FALSE(Fetch(game, "/a.png"));
    EXPECT_TRUE(Fetch(game, "/2.png"));
    EXPECT_FALSE(IsKept("/b.png")) << "the longest out of use";
    for (const char* path : {"/a.png", "/1.png", "/2.png"}) EXPECT_FALSE(Fetch(game, path)) << path;

    *FileDownloader::LeastBytesFree = std::numeric_limits<int64_t>::max();
    // No disk has that much free, so nothing new is written, while files already kept are still
    // read.
    EXPECT_TRUE(Fetch(game, "/3.png")) << "shown all the same";
    EXPECT_FALSE(IsKept("/3.png"));
    EXPECT_FALSE(Fetch(game, "/a.png")) << "what is there serves on";
  }
  Game game(device);
  *FileDownloader::MostBytesKept = 100'000;  // as if an earlier version had kept more
  // Any fetch is enough to bring the directory within the bound, even one that needs neither web
  // nor cache. At 64 KB each, 100,000 bytes have room for one file, and "/a.png" was used last.
  FileDownloader::FetchTexture("res:RedAboveBlue", [](const Ref<Texture>&) {});
  EXPECT_EQ(Files::List(device.data / "downloads/textures").size(), 1u);
  EXPECT_TRUE(IsKept("/a.png"));
}

TEST_F(FileDownloaderTest, LargePicturesShareTheirRoom) {
  Game game(device);
  Bytes png = Picture(2000, 2000).ToPng();
  const std::string answer = WebServer::Answer(std::string(png.begin(), png.end()));
  // Holding the references without unloading them is what fills the room.
  std::vector<Ref<Texture>> held;
  auto pathOf = [](int i) { return "/" + std::to_string(i) + ".png"; };
  auto fetch = [&](int i) {
    FileDownloader::FetchTexture(slow.server.Url(pathOf(i)),
                                 [&](const Ref<Texture>& texture) { held.push_back(texture); });
  };
  for (int i = 0; i < 10; ++i) slow.answers[pathOf(i)] = answer;
  for (int i = 0; i < 3; ++i) game.ExpectLine("There is no room for another picture");
  for (int i = 0; i < 10; ++i) fetch(i);
  WebServer::Await(game.world, [&] { return game.lines.size() == 3; });
  // 2000 x 2000 pixels at 4 bytes are 16 MB, and the smaller levels add a third. Seven take about
  // 149 MB; an eighth would make 171.
  EXPECT_EQ(held.size(), 7u) << "of 21 MB each";

  // Unloading one gives its room back, so a picture fetched again now fits.
  Resources::Unload(held[0]);
  fetch(9);
  WebServer::Await(game.world, [&] { return held.size() == 8; });
}

#if __has_feature(address_sanitizer)
// A pop-up may name the same one many times.
TEST_F(FileDownloaderTest, APictureTakesNoMemoryForEachWhoWaits) {
  constexpr int kTimes = 20, kBytes = 4 * 1000 * 1000;
  slow.answers["/large.rawtex"] = WebServer::Answer(File(7, {{0, 1000 | 1000 << 16}, {4, 4}}, kBytes));
  Game game(device);
  // The first round has to request the file, and the second reads the copy that was kept.
  for (const char* place : {"the web", "the device"}) {
    const size_t before = __sanitizer_get_current_allocated_bytes();
    size_t most = before;
    int answers = 0;
    for (int i = 0; i < kTimes; ++i)
      FileDownloader::FetchTexture(slow.server.Url("/large.rawtex"), [&](const Ref<Texture>& texture) {
        Resources::Unload(texture);
        ++answers;
      });
    WebServer::Await(game.world, [&] {
      // The condition is checked again and again while waiting, so this catches the peak and not
      // only the final state.
      most = std::max(most, __sanitizer_get_current_allocated_bytes());
      return answers == kTimes;
    });
    // Twenty separate copies would take 80 MB; the limit of 40 MB can be met only if those who
    // wait share the data.
    EXPECT_LT(most - before, size_t(10 * kBytes)) << "from " << place;
  }
}
#endif

TEST_F(FileDownloaderTest, WhoWaitsGetsHisPictureAlsoIfItIsRemovedOrReplacedMeanwhile) {
  Game game(device);
  for (const char* path : {"/a.png", "/b.png"}) Fetch(game, path);
  std::vector<float> widths;
  for (const char* path : {"/a.png", "/a.png", "/b.png", "/b.png"})
    FileDownloader::FetchTexture(slow.server.Url(path), [&](const Ref<Texture>& texture) {
      widths.push_back(texture->Size().x);
      Resources::Unload(texture);
    });
  game.Frame();  // the first one is read
  // Both files change while callers still wait for them. The removed one has to be had from the
  // web again, and the other now holds a picture 3 pixels wide.
  std::filesystem::remove(Cached("/a.png", ".png"));
  const Bytes other = Picture(3, 3).ToPng();
  Files::Write(Cached("/b.png", ".png"), {other.begin(), other.end()});
  for (const char* line : {"No such file", "no picture"}) game.ExpectLine(line);
  WebServer::Await(game.world, [&] { return widths.size() == 4; });
  // Only the set of answers matters, not their order: both callers for "/b.png" see the new width
  // 3, both for "/a.png" the usual 8.
  std::ranges::sort(widths);
  EXPECT_EQ(widths, (std::vector<float>{3, 3, 8, 8}));
}

TEST_F(FileDownloaderTest, TexturesCanBeKeptUnpacked) {
  Game game(device);
  *FileDownloader::TEXTURE_CACHE_FORCE_RAW = true;
  EXPECT_EQ(FetchAll(game), 6);
  // This one arrives unpacked already, so it is kept byte for byte.
  EXPECT_EQ(Files::ReadText(Cached("/e.rawtex", ".rawtex")), kRaw);
  EXPECT_EQ(Files::List(device.data / "downloads/textures").size(), 6u);
  EXPECT_EQ(FetchAll(game), 0);
}

TEST(RawTex, ReadsHeadersOfEachKind) {
  auto read = [](const std::string& file, const char* extension) {
    return RawTex::Deserialize(Bytes(file.begin(), file.end()), extension);
  };
  RawTex pvr = read(kPvr, ".pvr"), dds = read(kDds, ".dds"), raw = read(kRaw, ".rawtex");
  EXPECT_EQ(pvr.format, TextureFormat::Etc2);
  EXPECT_TRUE(pvr.linear);
  EXPECT_FALSE(pvr.mipChain);
  EXPECT_EQ(pvr.texureData.Count(), 16);
  EXPECT_EQ(dds.format, TextureFormat::Bc1);
  EXPECT_TRUE(dds.mipChain);
  EXPECT_EQ(raw.format, TextureFormat::Etc2Alpha);
  EXPECT_EQ(raw.width, 8);

  std::string huge = kPvr;
  // Byte 51 is the highest of the four at 48, so the length becomes 0xFF00000F. Read as a signed
  // number it would be negative, and a careless check of the bounds would let it pass.
  huge[51] = '\xFF';  // metadata of 4 GB
  EXPECT_THROW(read(huge, ".pvr"), FormatFault);
  // A file shorter than its header must throw for each kind, and ".png" throws because it isn't
  // one of the raw kinds.
  for (const char* extension : {".pvr", ".dds", ".rawtex", ".png"})
    EXPECT_THROW(read("short", extension), FormatFault) << extension;
  EXPECT_THROW(read("", ".pvr"), FormatFault);
}

}  // namespace
}  // namespace game
