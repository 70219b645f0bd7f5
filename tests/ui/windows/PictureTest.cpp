/*
 * Checks how pictures and films reach a RawImage: fetched over HTTP from a local server, copied
 * from the game's own content, or drawn by a VideoPlayer. Most tests watch which texture is on
 * view, how the rect is fitted to it, and whether the texture is released once it has no more use.
 * Those that judge the drawn result capture the screen instead. Since the server answers while the
 * world runs, tests wait on a condition rather than for a fixed time.
 */
#include "engine/canvas/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/video/VideoWriter.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "support/PictureWorld.h"
#include "support/WebServer.h"
#include "ui/windows/NetworkRawImage.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {
namespace {

struct PictureTest : TestWorld {
  // Atomic because the server's handler reads it while the test writes it. It is declared before
  // the server, so it is destroyed after it.
  std::atomic<bool> holdsSmall = false;  // the smallest picture is slow
  WebServer server{[this](const std::string& path) {
    // The path carries the height, and stoi stops at the dot: "/20.png" gives 20, hence a picture
    // of 40 by 20.
    int size = std::stoi(path.substr(1));
    while (size == 10 && holdsSmall) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Bytes png = Picture(2 * size, size, Color32(255, 0, 0)).ToPng();
    return WebServer::Answer(std::string(png.begin(), png.end()));
  }};
  Canvas* canvas = Add<Canvas>();

  // Frees an answer that may still be sleeping in the handler, before the server is torn down.
  ~PictureTest() override { holdsSmall = false; }
  Text Url(int size) const { return server.Url("/" + std::to_string(size) + ".png"); }
  NetworkRawImage* AddView() {
    Object* object = NewObject("Banner", canvas);
    object->AddComponent<RawImage>();
    auto view = object->AddComponent<NetworkRawImage>();
    view->aspectMode = AspectMode::FitIn;
    return view;
  }
  void AwaitMore() {  // what is still on its way
    int frames = 0;
    // The condition turns true on its 101st check, which gives a late answer time to do harm
    // before a test claims that nothing changed.
    WebServer::Await(world, [&] { return ++frames > 100; });
  }
  // The height tells the served pictures apart, and 0 means that no texture is set.
  static int Shown(NetworkRawImage* view) {
    Ref<Texture> texture = view->Get<RawImage>()->texture;
    return texture ? texture->height : 0;
  }
};

TEST_F(PictureTest, LastAddressWins) {
  NetworkRawImage* view = AddView();
  int updates = 0;
  view->onTextureUpdated.Add([&] { ++updates; });
  // The first answer is held back until the second picture is on view. It then arrives late and
  // must change nothing, so there is one update, not two.
  holdsSmall = true;
  view->FetchTexture(Url(10));
  view->FetchTexture(Url(20));
  WebServer::Await(world, [&] { return Shown(view) == 20; });
  holdsSmall = false;
  AwaitMore();
  EXPECT_EQ(std::pair(Shown(view), updates), std::pair(20, 1));
  // The picture is twice as wide as high, so fitting it into 100 by 100 leaves a height of 50.
  // Clear gives the full square back.
  EXPECT_EQ(view->Get<RawImage>()->GetRect()->Size(), Vector2(100, 50));

  view->FetchTexture(Url(40));
  view->Clear();
  AwaitMore();
  EXPECT_EQ(Shown(view), 0) << "nobody wants it any more";
  EXPECT_EQ(view->Get<RawImage>()->GetRect()->Size(), Vector2(100, 100));
}

TEST_F(PictureWorld, NothingStandsInForAPictureThatIsOnItsWay) {
  NewObject("Banner", Add<Canvas>())->AddComponent<RawImage>();
  Frame();
  Picture seen = Screen::Capture();
  // The corner serves as the measure of the bare background.
  EXPECT_EQ(seen.At(seen.width / 2, seen.height / 2).r, seen.At(0, 0).r);
}

TEST_F(PictureWorld, AFilmsBackShowsUntilItsFirstPictureIsThere) {
  Object* object = NewObject("Film", Add<Canvas>());
  auto player = object->AddComponent<VideoPlayer>();
  object->AddComponent<RawImage>();
  auto film = object->AddComponent<UIVideoPlayer>();
  film->back = Color32(255, 0, 0);
  for (const char* path : {"Videos/Superpowers/bomber", "Videos/Superpowers/heal_tower"}) {  // of one size
    // A clip of the same size can keep the texture of the one before, so the second round would
    // reveal a picture left over from the first film.
    film->SetClip(Resources::Load<VideoClip>(path));
    ASSERT_TRUE(film->Clip()) << path;
    Frame();
    EXPECT_EQ(Screen::Capture().At(320, 180), Color32(255, 0, 0)) << path;
    player->Play();
    Run(0.2);
    EXPECT_NE(Screen::Capture().At(320, 180), Color32(255, 0, 0)) << path;
  }
}

TEST_F(PictureTest, TextureLivesWhileSomebodyShowsIt) {
  NetworkRawImage *first = AddView(), *second = AddView();
  first->FetchTexture(Url(10));
  WebServer::Await(world, [&] { return Shown(first) == 10; });
  // This Ref doesn't keep the texture alive: it turns false once the texture is gone, which the
  // last check relies on.
  Ref<Texture> texture = first->Get<RawImage>()->texture;
  second->SetTexture(texture);
  first->Clear();
  EXPECT_EQ(Shown(second), 10);
  DestroyNow(second->GetObject());
  EXPECT_FALSE(texture);
}

TEST_F(PictureTest, TextureGoesWithAScreenThatWasNeverOpened) {
  // Under an inactive canvas the view never becomes active, yet it fetches a texture, which has to
  // go when the scene does.
  canvas->GetObject()->SetActive(false);
  NetworkRawImage* view = AddView();
  view->FetchTexture("res:Sprites/Icons/coin");
  Frame();
  Ref<Texture> texture = view->Get<RawImage>()->texture;
  ASSERT_TRUE(texture);
  Scenes::Load("Empty");
  Frame();
  EXPECT_FALSE(texture);
}

TEST_F(PictureTest, AddressMayNameContent) {
  NetworkRawImage* view = AddView();
  Ref<Sprite> coin = Resources::Load<Sprite>("Sprites/Icons/coin");
  view->FetchTexture("res:Sprites/Icons/coin");
  Frame();
  ASSERT_EQ(Shown(view), coin->PixelHeight());
  EXPECT_EQ(view->Get<RawImage>()->texture->Raw(), coin->texture->Raw());
  // Moving to another address unloads the coin picture. That has to be the view's own copy, as the
  // sprite goes on using the original.
  view->FetchTexture("res:Textures/Advertisement");
  Frame();
  EXPECT_EQ(Shown(view), 288);
  EXPECT_TRUE(coin->texture) << "only a copy was unloaded";

  view->FetchTexture("res:../packages");
  ExpectLine("There is no picture ../packages");
}

TEST_F(PictureTest, VideoPausesWhileItCantBeSeen) {
  // The process id keeps test runs side by side from writing the same file.
  std::filesystem::path file = testing::TempDir() + "clip" + std::to_string(getpid()) + ".mp4";
  VideoWriter writer(file, {.width = 320, .height = 160});
  std::vector<uint8_t> grey(320 * 160 * 4, 128);
  // 24 frames at steps of 1/24 second make about one second of film, which loops to last through
  // the test.
  for (int i = 0; i < 24; ++i) writer.Write(grey, i / 24.0);
  writer.Finish();

  Object* object = NewObject("Clip", canvas);
  auto player = object->AddComponent<VideoPlayer>();
  player->loop = player->playOnCreation = true;
  auto image = object->AddComponent<RawImage>();
  auto view = object->AddComponent<UIVideoPlayer>();
  view->aspectMode = AspectMode::FitIn;
  view->SetClip(VideoClip::Open(file));
  Run(0.3);
  EXPECT_TRUE(player->IsPlaying());
  EXPECT_EQ(image->GetRect()->Size(), Vector2(100, 50));
  Ref<Texture> texture = image->texture;
  EXPECT_TRUE(texture);

  // Far outside the screen the player pauses by itself, and it goes on when the image returns.
  image->GetRect()->SetAnchoredPosition({5000, 0});
  Run(0.3);
  EXPECT_TRUE(player->IsPaused());
  image->GetRect()->SetAnchoredPosition({0, 0});
  Run(0.3);
  EXPECT_TRUE(player->IsPlaying());
  view->SetClip(VideoClip::Open(file));  // the next film has the same size
  EXPECT_TRUE(player->IsPlaying());
  EXPECT_EQ(image->texture, texture);

  image->GetRect()->SetAnchoredPosition({5000, 0});
  Run(0.3);
  view->SetClip(VideoClip::Open(file));
  Run(0.3);
  EXPECT_TRUE(player->IsPaused()) << "nor does one run that begins out of sight";
  image->GetRect()->SetAnchoredPosition({0, 0});
  // Switching the object off gives up both the texture and the player's target. Switching it on
  // must set them up again and resume, as the image is back in sight.
  object->SetActive(false);
  EXPECT_FALSE(image->texture || player->target);
  object->SetActive(true);
  EXPECT_TRUE(image->texture && player->IsPlaying());

  view->SetStill(Resources::Load<Sprite>("Sprites/Icons/coin"));
  // While there is a film, the still is only kept in reserve.
  EXPECT_NE(image->texture, view->still->texture);
  view->SetClip(Resources::Load<VideoClip>("Videos/Missing"));
  EXPECT_EQ(image->texture, view->still->texture) << "a picture stands in for a film that is missing";
  // The rect is fitted anew to the still and loses the film's 100 by 50.
  EXPECT_EQ(image->GetRect()->Size(), Vector2(100, 100));
  std::filesystem::remove(file);
}

}  // namespace
}  // namespace game
