// The films of emotes and of the missions' screen. tools/films shoots them.
#include "Reel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/graphics/Painter.h"
#include "engine/world/Frame.h"
#include "engine/world/Resources.h"
#include "missions/MissionManager.h"
#include "models/GD.h"
#include "support/PictureWorld.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

// How far an emote is off its rest at one moment: shift in canvas units, turn in degrees.
struct Pose {
  Vector2 shift, scale{1, 1};
  float turn = 0;
};

// Each ends as it begins, so that it can loop; t runs from 0 to 1.
float Wave(float t, float times) { return std::sin(t * times * 2 * std::numbers::pi_v<float>); }
// Half a sine: 0 at both ends and 1 in the middle. As a factor it lets a movement grow and fade
// within the loop.
float Swell(float t) { return Wave(t, 0.5f); }

// Three hops a loop. On the ground the face is 50 units low, 1.14 wide and 0.86 high; at the top
// it is 60 up and unsquashed. The fourth power keeps the squash close to the ground.
Pose Hop(float t) {
  float height = std::abs(Wave(t, 1.5f)), squash = 0.14f * std::pow(1 - height, 4.0f);
  return {{0, 110 * height - 50}, {1 + squash, 1 - squash}};
}
// Nine shakes against seven turns, so the two don't keep step; whole numbers bring both back to 0.
Pose Tremble(float t) { return {{34 * Wave(t, 9) * Swell(t), 0}, Vector2(1 + 0.1f * Swell(t)), 3 * Wave(t, 7)}; }
// Three beats between 0.95 and 1.12, kept short by the fourth power.
Pose Throb(float t) { return {{}, Vector2(0.95f + 0.17f * std::pow(std::abs(Wave(t, 1.5f)), 4.0f))}; }
Pose Sway(float t) { return {{-26 * Wave(t, 1), 0}, {1, 1}, 13 * Wave(t, 1)}; }
Pose Sob(float t) { return {{0, 26 * Wave(t, 5) * Swell(t)}, {1 + 0.05f * Swell(t), 1 - 0.07f * Swell(t)}}; }
// One full turn, slow at both ends: a quarter through the loop it has done 56 degrees, not 90.
Pose Roll(float t) { return {{}, Vector2(1 - 0.12f * Swell(t)), -360 * t * t * (3 - 2 * t)}; }

// By a word of the emote's id; all others hop.
const std::pair<Pose (*)(float), List<Text>> kMoods[] = {
    {Tremble,
     {"scream", "steam", "symbols", "pouting", "exploding", "grimacing", "vomiting", "weary_cat", "thermometer"}},
    {Throb, {"heart", "kiss", "biceps", "flushed", "open_mouth", "horns"}},
    {Sob, {"crying", "tears", "sad", "weary", "tired", "frowning", "nauseated"}},
    {Roll, {"on_the_floor", "upside_down", "zany"}},
    {Sway,
     {"thinking", "sleeping", "shaka", "sunglasses", "eyebrow", "monocle", "rolling_eyes", "smirking", "unamused",
      "neutral", "shushing", "bandage", "mouth", "mask"}},
};

// The first mood with a matching word wins, so the order of the table counts: "weary_cat" trembles
// before "weary" could make it sob, and "open_mouth" throbs before "mouth" could make it sway.
Pose PoseOf(const Text& emoteId, float t) {
  for (const auto& [mood, words] : kMoods)
    if (words.Find([&](const Text& word) { return emoteId.Contains(word); })) return mood(t);
  return Hop(t);
}

struct EmoteFilms : PictureWorld, testing::WithParamInterface<Text> {
  EmoteFilms() : PictureWorld(160, 160) {}

  Image& AddImage(Object& parent, float size) {
    Image& image = *NewObject("Image", &parent)->AddComponent<Image>();
    image.GetRect()->SetSizeDelta(Vector2(size));
    return image;
  }
};

INSTANTIATE_TEST_SUITE_P(Films, EmoteFilms, testing::ValuesIn(GD::IDs::EMOTE_IDS),
                         [](const auto& emote) { return emote.param.Str(); });

// On the white of a speech bubble.
TEST_P(EmoteFilms, DISABLED_Shoot) {
  constexpr int kPictures = 40;
  Object& frame = *NewObject("Frame", Add<Canvas>());
  frame.GetTransform()->SetLocalScale(Vector3(4.0f / 3));  // a square canvas has 1440 units
  // The plain image's 2000 units become about 2667 and cover the canvas; the face's 980 become
  // about 1307 and leave a margin.
  AddImage(frame, 2000);
  Image& face = AddImage(frame, 980);
  face.sprite = Resources::Load<Sprite>("Sprites/Emotes/" + GetParam());
  Reel reel("Emotes/" + GetParam().Str(), 110'000);
  for (int i = 0; i < kPictures; ++i) {
    // t stops at 39/40, since a picture at 1 would repeat the first one when the film loops.
    Pose pose = PoseOf(GetParam(), float(i) / kPictures);
    face.GetRect()->SetAnchoredPosition(pose.shift);
    face.GetRect()->SetLocalScale({pose.scale.x, pose.scale.y, 1});
    face.GetRect()->SetLocalRotation(Euler(0, 0, pose.turn));
    Frame();
    reel.Take();
  }
}

using MissionFilms = MenuTest;

TEST_F(MissionFilms, DISABLED_Shoot) {
  Enter();
  MissionContainer& day = *MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS];
  // The missions aren't there at once, and the search below dereferences what it finds.
  Await([&] { return !day.collection->missions.IsEmpty(); });
  ClaimRoadUpTo(50);
  Shared<tessel::Mission> mission = *day.collection->missions.Find([](const auto& each) { return each->target > 1; });
  mission->progress = mission->target / 2;
  Tap("Home/Missions");
  // Must come before the reel, which reads the screen's size when it is made.
  Screen::SetResolution(640, 360);
  Run(0.5);

  Reel reel("Features/missions", 200'000);
  Listener shutter = Frame::OnEnd->Add([&] {
    if (!Painter::Current->isBlind) reel.Take();
    Painter::Current->isBlind = !Painter::Current->isBlind;
  });
  Run(0.9);
  mission->progress = mission->target;
  // Setting the progress tells nobody, so the screen has to be notified before "Claim" is tapped.
  day.RaiseOnUpdated();
  Run(1.1);
  TapText("Claim");
  Run(1.8);
  EXPECT_FALSE(Shows("Error"));
  // The listener refers to the local reel and must go before it does.
  Frame::OnEnd->Remove(shutter);
}

}  // namespace
}  // namespace game
