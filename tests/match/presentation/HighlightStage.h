/*
 * Builds the stage on which the chat and highlight tests play: a host whose screen and fingers are
 * used, two joined players and three heroes placed by hand. The helpers press, read and photograph
 * on the host, and some of them move time on through Run. Finger 1 belongs to the stick and finger
 * 2 to taps, so both can be down at once.
 */
#pragma once

#include "BrawlStage.h"
#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "ui/core/UIElement.h"

namespace game {

// Ann, who can revive, has her thumbs on the HUD. Cat is her teammate, bob her opponent.
struct HighlightStage : BrawlStage {
  HighlightStage() : BrawlStage(1280, 720) {
    client = &Join("bob", "h_shark");
    Join("cat", "h_bunny");
    Run(0.5);
    // Ability and hat go on the record before AddHero makes the hero who shows them.
    host.In([] {
      PlayerData& record = *PlayerData::FindById("ann");
      record.ragdollActions.Add("revive_teammates");
      record.skins.Add("s_top_hat");
    });
    ann = &AddHero("ann", 1, {1, 0, 0}, 90);
    bob = &AddHero("bob", 2, {2.2f, 0, 0}, -90, "h_shark");
    cat = &AddHero("cat", 1, {-2, 0, 0}, 90, "h_bunny");
    Run(0.5);
    host.In([&] {
      GameUI::Inst()->gameplayUI->uiElement->Show();
      GameUI::Inst()->gameplayUI->ShowGameplayUI();
      ann->Character()->SetControllerEnabled(true);
    });
    Run(0.3);
  }

  template <class T>
  static Ref<T> InHud(const std::string& path) {
    return GameUI::Inst()->GetTransform()->FindChild("Fight/Hud/" + path)->Get<T>();
  }
  static Vector2 PlaceOf(const std::string& path) {
    auto corners = InHud<UiRect>(path)->WorldCorners();
    return Vector2((corners[0] + corners[2]) / 2);
  }
  // Comes back empty when the hero has no such part, which tests use to show that it is missing.
  static Ref<Transform> Part(Hero* hero, const std::string& path) {
    return hero->Refs->rendering->GetTransform()->FindChild(path);
  }

  // Pushes the stick 100 pixels from its centre per unit of way and keeps the finger down until
  // LetGo.
  void Steer(Vector2 way) {
    host.In([&] {
      Input::Press(1, PlaceOf("Controls/Stick"));
      Input::MoveTo(1, PlaceOf("Controls/Stick") + way * 100);
    });
  }
  void LetGo() {
    host.In([] { Input::Release(1); });
  }
  void Tap(const std::string& path) {
    host.In([&] { Input::Press(2, PlaceOf(path)); });
    // Press and release need time between them to reach the HUD as two events; a tap costs 0.12
    // seconds in all.
    Run(0.06);
    host.In([] { Input::Release(2); });
    Run(0.06);
  }
  void KnockOut(Hero* aggressor, Hero* victim) {
    host.In([&] {
      victim->Status->SetHealth(0);
      victim->Status->KnockOut(DamageInfo::Create(aggressor, DamageType::RightPunch, {}, 20));
    });
  }
  void Fling(Hero* hero, Vector3 velocity) {
    host.In([&] {
      // The same velocity for each part moves the body as a whole.
      for (BodyPart* part : hero->Body->All) part->rigid->SetVelocity(velocity);
    });
  }
  // Adds pictures of half the size to a strip with three in a row.
  void Film(int pictures, double interval) {
    for (int i = 0; i < pictures; ++i) {
      Run(interval - kStep);
      Save("highlight-last");
      shots.push_back(host.In(Screen::Capture));
    }
  }
  void SaveFilm(const char* name) {
    // Rounds up, so 7 shots get (7 + 2) / 3 = 3 rows. The first shot gives the size for all, so
    // there must be one.
    int width = shots[0].width / 2, height = shots[0].height / 2, rows = (int(shots.size()) + 2) / 3;
    Picture strip(3 * width, rows * height);
    // Rows are filled from the highest y down: of 7 shots, number 4 lands in column 1 and starts
    // at y = 1 * height. Every second pixel is kept in both directions.
    for (int i = 0; i < int(shots.size()); ++i)
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
          strip.At(i % 3 * width + x, (rows - 1 - i / 3) * height + y) = shots[size_t(i)].At(2 * x, 2 * y);
    PictureWorld::Save(name, strip);
  }

  Peer* client;  // bob's
  Hero *ann, *bob, *cat;
  std::vector<Picture> shots;
};

}  // namespace game
