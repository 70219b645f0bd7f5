/*
 * Lets a test play a mode through the touch screen: fingers are pressed and moved on a device with
 * a hidden window, and the match reacts as it would to a player. A derived test sets the mode,
 * bots and goal first, since Begin() reads them, and gives its tactics in Act(). Play() then calls
 * Act() and lets the world run, in turn, until time is up or the match is over.
 */
#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Hero.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "support/PictureWorld.h"
#include "support/match/RoofMatch.h"
#include "ui/core/UIElement.h"

namespace game {

// Ann plays with two thumbs, by what her own device shows.
struct ByTouch : RoofMatch {
  static constexpr int kStick = 1, kButton = 2;
  Text mode;
  int bots = 0;
  float goal = 0;
  Peer *host = nullptr, *ann = nullptr;
  net::TestLine::Faults way;  // of her line
  bool isSteering = false;

  virtual void Act(NetworkCharacter& own) = 0;  // ten times in a second, on her device

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = bots;
    rules.maxPreperationDuration = 0.1f;
    rules.TargetScoreCountdown = 1;
    // A goal of 0 leaves the mode's own limit.
    if (goal > 0) rules.MaxTeamScore = goal;
  }

  // On a dedicated host she comes late.
  void Begin(bool isHosted, int width = 640) {
    if (!isHosted) {
      host = &Host("");
      host->In([&] { SceneData::Inst()->selectedGameMode = mode; });
      for (const char* id : {"bob", "cat"}) Join(id);
      Run(5);
    }
    AddAnn(isHosted, width);
    // Without bots she would have no opponent.
    if (isHosted && bots == 0) Join("bob");
    Run(5.5);
  }
  void AddAnn(bool isHosted, int width) {
    ann = &AddPeer();
    // Set before she connects, so that joining suffers from the faults too.
    line.Way(ann->world) = way;
    ann->In([&] {
      ASSERT_TRUE(Window::Open({.width = width, .height = width * 9 / 16, .isHidden = true}));
      // Painting is skipped until Look() needs a picture, which saves time.
      Painter::Current->isBlind = true;
      // The manager would otherwise be destroyed with the scene that is left.
      KeepAcrossScenes(ann->manager->GetObject());
      LocalPlayerInfo::SetPlayerID("ann");
      if (!isHosted) return Connect(*ann);
      Scenes::Load(arena);
      ann->world.Frame();
      SceneData::Inst()->selectedGameMode = mode;
    });
    if (isHosted) host = &Start(*ann, "ann");
  }

  bool IsOver() {
    return ann->In([] { return ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Finished; });
  }
  void Play(double seconds) {
    for (double left = seconds; left > 0 && !IsOver(); left -= 0.1) {
      ann->In([&] {
        // Looked up anew each time, as she has no character between a death and the next spawn,
        // and Act() is then left out.
        if (Ref<NetworkCharacter> own = PlayerData::FindById("ann")->Character()) Act(*own);
      });
      Run(0.1);
    }
  }

  static Vector2 PlaceOf(const char* name) { return PlaceOf(*Tools::FindChild<UiRect>(GameUI::Inst().Get(), {name})); }
  static Vector2 PlaceOf(UiRect& rect) {
    auto corners = rect.WorldCorners();
    // Opposite corners, so this is the centre.
    return Vector2((corners[0] + corners[2]) / 2);
  }
  void Steer(Vector3 from, Vector3 to) {
    NavPath path;
    if (Navigation::FindPath(from, to, -1, path))
      for (Vector3 corner : path.corners)
        if (to = corner; Length(Vector2(to.x - from.x, to.z - from.z)) > 0.4f) break;
    // The finger goes down once and then only moves. The stick's centre is remembered from that
    // moment.
    if (!std::exchange(isSteering, true)) Input::Press(kStick, stick = PlaceOf("Stick"));
    Input::MoveTo(kStick, stick + OnStick(to - from) * 90);
  }
  static Vector2 OnStick(Vector3 way) {  // some fields are seen from behind
    // Seen from behind, both axes turn round: a way along +x becomes a push to the left.
    return Normalized(Vector2(way.x, way.z)) * std::copysign(1.0f, Camera::Main()->GetTransform()->Forward().z);
  }

  Picture Look() {
    ann->In([] { Painter::Current->isBlind = false; });
    // One frame has to be painted before there is anything to capture.
    Frame();
    return ann->In([] {
      Picture picture = Screen::Capture();
      Painter::Current->isBlind = true;
      return picture;
    });
  }
  void Save(const std::string& name) { PictureWorld::Save(mode.Str() + "-" + name, Look()); }

  void ExpectHerToWin(bool isHosted) {
    Begin(isHosted);
    Play(60);
    ASSERT_TRUE(IsOver());
    // Time for the result to appear and for the last scores to reach everyone.
    Run(4);
    EXPECT_EQ(Record(*ann, "ann")->Score(), goal);
    ExpectSameRecords();
    ann->In([] { EXPECT_TRUE(GameUI::Inst()->finalResultUI->uiElement->IsVisible()); });
  }

  // build/pictures/MODE-*.png
  void Film() {
    bots = 5;
    Begin(true, 1280);
    // Sixteen pictures 0.8 seconds apart, then up to eight at 6 seconds. Counting from 10 keeps
    // the names in order.
    for (int i = 10; i < 34 && !IsOver(); ++i) {
      Play(i < 26 ? 0.8 : 6);
      Save(std::to_string(i));
      ann->In([&] { Input::Release(kStick), isSteering = false; });  // a knock-out takes the stick away
      Frame();
    }
  }

  Vector2 stick;
};

}  // namespace game
