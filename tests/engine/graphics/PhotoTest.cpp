/*
 * Tests textures that are rendered from a described subject, and when that rendering happens. In a
 * driven world a photo is taken at need, so asking for its pixels is enough. With driven off,
 * CanPaintNow or TakeAhead requests it and the frames that follow complete it, which is why those
 * tests loop over Frame. Photos share one budget of held pixels, from which ones not shown for
 * long are dropped. The last test covers layered recipes without photos.
 */
#include "engine/graphics/Photo.h"

#include <thread>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/RawImage.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/TextureRecipe.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/WorldSettings.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

Ref<Texture> Made(const Text& recipe) {
  return static_cast<Texture*>(ContentBuilder("Test").BuildAsset(ClassOf<Texture>(), ParseJson(recipe)));
}

// The place is pasted into the subject's JSON as it is, so it must consist of complete fields
// without a comma at the end.
Ref<Texture> PhotoOfBall(const Text& place = R"("scale": 1)") {
  return Made(R"({ "class": "Photo", "width": 64, "height": 64, "subject": { )" + place + R"(, "components": {
    "MeshRenderer": { "mesh": { "parts": [{ "shape": "Sphere", "color": "#FF0000" }] } } } } })");
}

// Loose limits, since light shades the ball; alpha must be full, as the photo's background is
// clear.
bool IsRed(Color32 color) { return color.r > 120 && color.g < 70 && color.a == 255; }

using PhotoTest = PictureWorld;

TEST_F(PhotoTest, FramesItsSubjectWhereverItIsAndWhateverTheSceneHas) {
  // Haze that begins this far behind the viewer would cover everything, so a photo that picked up
  // the scene's sky would lose its red.
  Add<Sky>()->hazeFrom = -1000;
  for (const char* place : {R"("scale": 0.1)", R"("scale": 20, "position": [30, -8, 5])"}) {
    Picture picture = PhotoOfBall(place)->Pixels();
    // The ball fills the picture from about 7 to 56 of 64 pixels at both scales, so the framing
    // adapts to the subject. The outermost pixels and the corner stay clear.
    for (auto [x, y] : {std::pair(32, 32), {7, 32}, {56, 32}, {32, 7}, {32, 56}})
      EXPECT_TRUE(IsRed(picture.At(x, y))) << place << ": " << x << ", " << y;
    for (auto [x, y] : {std::pair(0, 32), {63, 32}, {32, 0}, {32, 63}, {4, 4}})
      EXPECT_EQ(picture.At(x, y).a, 0) << place;
  }
}

TEST_F(PhotoTest, ManyComeOneAfterTheOther) {
  Canvas* canvas = Add<Canvas>();
  std::vector<Image*> images;
  for (int i = 0; i < 7; ++i) {
    images.push_back(Add<Image>("Cell", canvas));
    images.back()->sprite = Sprite::FromTexture(PhotoOfBall());
    // The last image, i = 6, lands at 0 in the middle of the screen, so the pixel read there
    // belongs to the photo that waits longest.
    images.back()->GetRect()->SetAnchoredPosition({float(6 - i) * 100, 0});
  }
  Frame();
  EXPECT_EQ(Screen::Capture().At(320, 180), Screen::Capture().At(0, 0)) << "the last one waits, unseen";
  Run(0.1);
  EXPECT_TRUE(IsRed(Screen::Capture().At(320, 180)));
}

TEST_F(PhotoTest, ThoseNotShownForLongAreDroppedAndTakenAgain) {
  Canvas* canvas = Add<Canvas>();
  Image *steady = Add<Image>("Steady", canvas), *browsed = Add<Image>("Browsed", canvas);
  steady->sprite = Sprite::FromTexture(PhotoOfBall());
  steady->GetRect()->SetAnchoredPosition({300, 0});
  Frame();
  static_cast<Photo&>(*steady->sprite->texture).subject = ParseJson("{}");  // taken again, it would be clear
  std::vector<Ref<Sprite>> sprites;
  for (int i = 0; i < 4; ++i) {
    Ref<Texture> photo = PhotoOfBall();
    // 640,000 pixels each, to fill the budget with few photos.
    photo->width = photo->height = 800;
    // Time passes before each new photo, so the earlier ones count as not shown for long.
    Run(3);
    browsed->sprite = sprites.emplace_back(Sprite::FromTexture(photo));
    Frame();
  }
  Frame();
  EXPECT_LE(Photo::PixelsHeld(), Photo::kKeptPixels);
  browsed->sprite = sprites.front();
  Frame();
  // The first photo must be back after a single frame, while the steady one is still red and so
  // was never taken again with its emptied subject.
  EXPECT_TRUE(IsRed(Screen::Capture().At(320, 180)));
  EXPECT_TRUE(IsRed(Screen::Capture().At(int(steady->GetTransform()->Position().x), 180)));
}

TEST_F(PhotoTest, ShowsInARawImageAndInAnotherRecipe) {
  Ref<Texture> card = Made(R"({ "width": 64, "height": 64, "layers": [{ "size": [0.5, 0.5] }] })");
  card->layers[0].texture = PhotoOfBall();
  Add<RawImage>("Card", Add<Canvas>())->texture = card;
  Frame();
  EXPECT_TRUE(IsRed(Screen::Capture().At(320, 180)));
  // The layer covers the middle half, x from 16 to 48, so the card is clear at x = 10.
  EXPECT_EQ(card->Pixels().At(10, 32).a, 0);
}

TEST_F(PhotoTest, NoPlayerWaitsForThem) {
  auto card = [] {
    Ref<Texture> made =
        Made(R"({ "width": 64, "height": 64, "layers": [{ "size": [0.5, 0.5] }, { "size": [1, 0.2] }] })");
    made->layers[0].texture = PhotoOfBall();
    return made;
  };
  // Taken while the world is driven, these bytes are the standard for the ones made in the
  // background below.
  const Bytes photoAtNeed = PhotoOfBall()->Raw(), cardAtNeed = card()->Raw();
  WorldSettings::Current->driven = false;
  Ref<Texture> photo = PhotoOfBall(), shownInCard = card();
  EXPECT_FALSE(photo->CanPaintNow() || shownInCard->CanPaintNow());
  // Waits for real time as well as frames, as the work goes on between them. The limit keeps a
  // photo that never arrives from hanging the test.
  for (const Ref<Texture>& each : {photo, shownInCard})
    for (int i = 0; i < 5000 && !each->CanPaintNow(); ++i) {
      Frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  EXPECT_TRUE(photo->CanPaintNow() && shownInCard->CanPaintNow());
  EXPECT_EQ(photo->Raw(), photoAtNeed);
  EXPECT_EQ(shownInCard->Raw(), cardAtNeed);

  PhotoOfBall()->CanPaintNow();  // one is on its way as the game ends
  Frame();
}

TEST_F(PhotoTest, WhatWillBeSeenIsTakenMeanwhileTheSoonestFirst) {
  WorldSettings::Current->driven = false;
  Ref<Texture> later = PhotoOfBall(), soon = PhotoOfBall();
  // The smaller size tells the two apart by the number of pixels held: 1024 after the sooner one,
  // 1024 + 4096 = 5120 after both. It is requested second, yet must come first.
  soon->width = soon->height = 32;
  Photo::TakeAhead(later, Photo::Ahead::Later);
  Photo::TakeAhead(soon, Photo::Ahead::Soon);
  // Returns as soon as the number has grown, so two photos finished in the same frame would give a
  // wrong sum.
  auto awaitMoreThan = [this](int pixels) {
    for (int i = 0; i < 5000 && Photo::PixelsHeld() <= pixels; ++i) {
      Frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return Photo::PixelsHeld();
  };
  EXPECT_EQ(awaitMoreThan(0), 32 * 32);
  EXPECT_EQ(awaitMoreThan(32 * 32), 32 * 32 + 64 * 64);
  EXPECT_TRUE(soon->CanPaintNow() && later->CanPaintNow());
}

// Without graphics a photo still yields pixels, all clear at the place of the ball, instead of
// failing.
TEST_F(TestWorld, PhotoStaysClearWithoutGraphics) { EXPECT_EQ(PhotoOfBall()->Pixels().At(32, 32).a, 0); }

TEST_F(TestWorld, GroupsShareLayersUnderOneOutline) {
  Picture picture = Made(R"({ "width": 100, "height": 100, "layers": [
    { "position": [0.25, 0.5], "size": [0.4, 0.4], "outline": 0.03, "outlineColor": "#0000FF", "mirror": true,
      "texture": { "layers": [
        { "stamp": "Box", "position": [0.25, 0.5], "size": [0.6, 1], "color": "#FF0000" },
        { "stamp": "Box", "position": [0.75, 0.5], "size": [0.5, 1], "color": "#00FF00",
          "layers": [{ "stamp": "Box", "position": [0.5, 1], "size": [9, 1] }] }] } }] })")
                        ->Pixels();
  Color32 red(255, 0, 0), green(0, 255, 0), blue(0, 0, 255), white(255, 255, 255);
  // The group covers x 5 to 45 and y 30 to 70. Red reaches x = 27, but green starts at 25 and lies
  // over it, without an outline between them. Blue follows outside the group, 3 pixels wide. The
  // white layer covers the upper half of green and is cut off at its edges despite its width of 9,
  // so (15, 60) stays red.
  const std::tuple<int, int, Color32> kSeen[] = {{23, 40, red},  {26, 40, green}, {46, 40, blue},
                                                 {20, 71, blue}, {35, 60, white}, {15, 60, red}};
  for (auto [x, y, color] : kSeen) {
    EXPECT_EQ(picture.At(x, y), color) << x << ", " << y;
    // Pixels run from 0 to 99, so the mirror image of x is 99 - x.
    EXPECT_EQ(picture.At(99 - x, y), color) << "mirrored " << x << ", " << y;
  }
}

}  // namespace
}  // namespace engine
