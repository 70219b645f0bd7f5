/*
 * Tests the queue of downloads against a local server that can hold back its answers. Each path is
 * answered with its own two letters, and the callbacks append what they receive to one string, so
 * its length tells how many were answered and its content in what order. Closing the server before
 * asking keeps the running downloads in place, which makes the state of the queue certain while a
 * test pauses it or changes the scene.
 */
#include "foundation/download/DownloadManager.h"

#include "engine/graphics/Texture.h"
#include "foundation/SceneWorld.h"
#include "foundation/download/MultyUrl.h"
#include "foundation/download/SlowServer.h"

namespace game {
namespace {

struct DownloadManagerTest : SceneWorld {
  SlowServer slow;
  std::string story;

  DownloadManagerTest() {
    for (const char* path : {"/a", "/b", "/c", "/d", "/e"}) slow.answers[path] = WebServer::Answer(path);
  }
  void Get(const std::string& path) {
    DownloadManager::Download(slow.server.Url(path), [this](const WebRequest& request) {
      story += std::string(request.Body().begin(), request.Body().end());
    });
  }
  void Await(const std::function<bool()>& condition) { WebServer::Await(world, condition); }
};

TEST_F(DownloadManagerTest, ThreeRunAtOnceInOrder) {
  slow.isOpen = false;
  for (const char* path : {"/a", "/b", "/c", "/d", "/d", "/e", "/a"}) Get(path);
  Await([&] { return slow.waiting == 3; });
  // Neither the running downloads nor the waiting ones may be lost with the scene: all seven
  // calls, of two letters each, are answered afterwards.
  ChangeScene();
  slow.isOpen = true;
  Await([&] { return story.size() == 14; });
  EXPECT_EQ(slow.mostWaiting, 3);
  // Seven calls make six requests: the two for "/d" wait together and share one, but the last "/a"
  // is requested again, as the first is already running.
  EXPECT_EQ(slow.server.Requests(), 6) << "those who wait for the same share it";
  EXPECT_NE(story.find("/d/d"), std::string::npos);
}

TEST_F(DownloadManagerTest, PausesWhatHasNotBegun) {
  slow.isOpen = false;
  for (const char* path : {"/a", "/b", "/c", "/d", "/e"}) Get(path);
  Await([&] { return slow.waiting == 3; });
  DownloadManager::SetIsPaused(true);
  slow.isOpen = true;
  // The three that were running finish, which makes six letters; "/d" and "/e" stay behind until
  // the pause ends.
  Await([&] { return story.size() == 6; });
  Run(1);
  EXPECT_EQ(slow.server.Requests(), 3);
  DownloadManager::SetIsPaused(false);
  Await([&] { return story.size() == 10; });
}

TEST_F(DownloadManagerTest, OfVeryManySomeAreTurnedAway) {
  DownloadManager::SetIsPaused(true);
  for (int i = 0; i < 1'000; ++i) Get(i % 2 == 0 ? "/a" : "/b");
  DownloadManager::SetIsPaused(false);
  // A thousand letters are 500 answers, so half of the calls are dropped. While paused nothing
  // starts, so the rest share one request for "/a" and one for "/b".
  Await([&] { return story.size() == 1'000; });
  // An address of this length is turned away too: the count of 3 below covers only "/a", "/b" and
  // "/c".
  Get("/" + std::string(700'000, 'x'));
  Get("/c");
  Await([&] { return story.ends_with("/c"); });
  EXPECT_EQ(story.size(), 1'002) << "two letters each";
  EXPECT_EQ(slow.server.Requests(), 3);
}

TEST_F(DownloadManagerTest, FailuresAnswerNobody) {
  ExpectLine("HTTP status 404 : " + slow.server.Url("/missing"));
  ExpectLine(" : file:///etc/hostname");
  ExpectLine("Who asked? (in a callback)");
  Get("/missing");
  DownloadManager::Download("file:///etc/hostname", [](const WebRequest&) { ADD_FAILURE(); });
  slow.isOpen = false;
  Get("/a");
  // A callback that throws costs only a logged line; the other one for "/b" still gets its answer,
  // which makes four letters with "/a".
  DownloadManager::Download(slow.server.Url("/b"), [](const WebRequest&) { throw InvalidOperation("Who asked?"); });
  Get("/b");
  slow.isOpen = true;
  Await([&] { return story.size() == 4; });
  // Leaves time for a wrong late callback to show itself.
  Run(0.1);
}

TEST_F(DownloadManagerTest, ABackendFromOutsideNamesNothingInThePlayersNetwork) {
  *DownloadManager::AllowedHosts = WebRequest::Hosts::Public;
  // The test server stands in the machine's own network, so an address there is refused before any
  // request goes out.
  ExpectLine("its own network. : " + slow.server.Url("/a"));
  Get("/a");
  Await([&] { return !lines.empty(); });
  EXPECT_EQ(slow.server.Requests(), 0);
}

TEST_F(DownloadManagerTest, DecodesPictures) {
  Bytes png = Picture(3, 2, Color32(255, 0, 0)).ToPng();
  slow.answers["/picture"] = WebServer::Answer({png.begin(), png.end()});
  std::vector<Ref<Texture>> textures;
  auto take = [&](const Ref<Texture>& texture) { textures.push_back(texture); };
  DownloadManager::DownloadTexture(slow.server.Url("/picture"), take);
  Await([&] { return textures.size() == 1; });
  EXPECT_EQ(textures[0]->Size(), Vector2(3, 2));
  DownloadManager::DownloadTexture(slow.server.Url("/a"), take);
  Await([&] { return textures.size() == 2; });
  // The body of "/a" is no picture, yet the callback is still called, with an empty reference, so
  // callers have to check it.
  EXPECT_FALSE(textures[1]);
}

TEST(MultyUrl, StandsForAFileForEachPhone) {
  // A null in the last column means that the address is written back just as it was stored. A part
  // that begins with an underscore replaces the extension of the url: "banner.png" with
  // "_android.pvr" gives "banner_android.pvr". An empty or absent part falls back on the url
  // itself.
  struct {
    const char *stored, *url, *ios, *shortest;
  } cases[] = {
      {"https://a.b/banner.png", "https://a.b/banner.png", nullptr, nullptr},
      {"", "", nullptr, nullptr},
      {R"({"url":"https://a.b/banner.png","android":"_android.pvr","ios":null})", "https://a.b/banner_android.pvr",
       nullptr, nullptr},
      {R"({"url":"https://a.b/banner","android":"","ios":"_ios.pvr"})", "https://a.b/banner",
       "https://a.b/banner_ios.pvr", R"({"url":"https://a.b/banner","android":"","ios":"https://a.b/banner_ios.pvr"})"},
      {R"({"url":"x.png","android":"https://c.d/other.pvr","ios":"x_ios.pvr"})", "https://c.d/other.pvr", "x_ios.pvr",
       R"({"url":"x.png","android":"https://c.d/other.pvr","ios":"_ios.pvr"})"},
  };
  for (auto& [stored, url, ios, shortest] : cases) {
    MultyUrl address = MultyUrl::Create(stored);
    EXPECT_EQ(address.Url(), url);
    EXPECT_EQ(address.ios, ios);
    // Writing shortens where it can: "x_ios.pvr" beside "x.png" comes out as "_ios.pvr".
    EXPECT_EQ(MultyUrl::AsString(address), shortest ? shortest : stored);
  }
}

}  // namespace
}  // namespace game
