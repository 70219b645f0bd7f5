/*
 * Checks what the host's player sees when a fight has its moments: the kill cam and its coloured
 * panel, afterimages, markers, names and stars. A test causes the event on the host, runs the
 * world for a measured time and then looks at the outcome. The kill cam still plays 0.6 seconds
 * after a knock-out and is over by 1.2, so tests of it look once during it and once after it, and
 * check that changes made meanwhile have survived.
 */
#include "HighlightStage.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/input/VirtualInput.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/hero/rig/Skin.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/afterimages/HeroBonesSnapshot.h"
#include "match/presentation/afterimages/HeroSnapshotPlayer.h"
#include "match/presentation/camera/AnchoredVirtualCamera.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/score/UITimerTextWithFilledImage.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/rules/arena/obstacles/DestructableObstacle.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "net/NetworkServer.h"
#include "support/match/MoveHero.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UINotification.h"

namespace game {
namespace {

struct HighlightTest : HighlightStage {
  // A renderer can be enabled and still not drawn, as the smoke is during the kill cam, so both
  // are asked. What is no Renderer, such as a canvas, goes by being active and enabled alone, and
  // an empty reference counts as unseen.
  static bool IsSeen(const Ref<Component>& part) {
    const auto* renderer = dynamic_cast<const Renderer*>(part.Get());
    return part && part->IsActiveAndEnabled() && !(renderer && !renderer->isDrawn);
  }
  Ref<Renderer> Hat() { return ann->GetInChildren<Skin>()->elements[0]->Renderer(); }
  bool IsPlaying() { return host.In(SuperCoolEffect::IsPlayingNow); }
  // The name of the panel now active under the effect's canvas, or an empty string when there is
  // none.
  std::string Panel() {
    return host.In([] {
      auto shown = SuperCoolEffect::Inst()->GetInChildren<Canvas>()->GetInChildren<Image>(ActiveOnly);
      return shown ? shown->Name().Str() : "";
    });
  }
  static auto Afterimages(Hero* hero) { return hero->GetAllInChildren<HeroBonesSnapshot>(ActiveOnly); }
};

TEST_F(HighlightTest, TheKillCamShowsOnlyTheFightersAndPutsAllBack) {
  Ref<Renderer> roof, dark, late;
  Ref<ParticleSystem> smoke;
  host.In([&] {
    roof = Scenes::FindObject("Roof")->GetInChildren<MeshRenderer>();
    dark = Scenes::FindObject("Vent")->GetInChildren<MeshRenderer>();
    // Dark is off before the kill cam, and late is switched off after its states were defined.
    // Neither may light up when everything is put back.
    dark->SetEnabled(false);
    late = NewObject("Gun", ann)->AddComponent<MeshRenderer>();
    SuperCoolEffect::DefineStates(late->GetObject());
    late->SetEnabled(false);
    smoke = NewObject("Smoke")->AddComponent<ParticleSystem>();
    smoke->Settings().playOnCreation = false;
    SuperCoolEffect::DefineStates(smoke->GetObject());
  });
  auto view = [&] { return host.In([] { return Scenes::Find<AnchoredVirtualCamera>()->GetTransform()->Rotation(); }); };
  Quaternion usual = view();
  KnockOut(ann, bob);
  Run(0.5);
  EXPECT_EQ(Panel(), "Blue");
  EXPECT_NE(view(), usual);
  EXPECT_FALSE(IsSeen(roof) || smoke->isDrawn || IsSeen(cat->Refs->skinnedMeshRenderer) ||
               IsSeen(ann->Refs->statusCanvas));
  EXPECT_TRUE(IsSeen(ann->Refs->skinnedMeshRenderer) && IsSeen(bob->Refs->skinnedMeshRenderer) && IsSeen(Hat()));
  Steer({1, 0});
  Run(0.1);
  EXPECT_EQ(host.In([] { return VirtualInput::Axis("horizontal"); }), 1) << "the controls are unseen, but work";
  // Hidden while the kill cam runs: its end must keep this and not bring back the look from its
  // start.
  host.In([&] { cat->Refs->rendering->SetHidden(true); });

  Run(0.6);
  EXPECT_FALSE(IsPlaying());
  EXPECT_LT(Angle(view(), usual), 0.1f);
  EXPECT_TRUE(IsSeen(roof) && smoke->isDrawn && smoke->IsPlaying() && IsSeen(ann->Refs->statusCanvas));
  EXPECT_FALSE(IsSeen(dark) || IsSeen(late) || IsSeen(cat->Refs->skinnedMeshRenderer));
  host.In([] {
    EXPECT_EQ(Scenes::Find<Light>()->intensity, 1);
    EXPECT_EQ(GameUI::Inst()->Get<CanvasGroup>()->alpha, 1);
  });
}

TEST_F(HighlightTest, WhatBreaksOrComesDuringTheKillCamLooksSoAfterwards) {
  auto addTile = [&](float x) {
    return host.In([&] {
      Object* tile = Clone(Resources::Load<Object>("Prefabs/Arena/Tile"), kMiddle + Vector3(x, 0.3f, 2), Quaternion());
      SuperCoolEffect::DefineStates(tile);
      Ref<DestructableObstacle> slab = tile->GetInChildren<DestructableObstacle>();
      slab->destructDelay = slab->reviveDelay = 0.3f;
      return slab;
    });
  };
  Ref<DestructableObstacle> breaking = addTile(-2), returning = addTile(2);
  // Breaks 0.3 seconds after Destruct and would be back 2 seconds later, so it is still gone at
  // the last look, 1.3 seconds after.
  breaking->reviveDelay = 2;
  Ref<Object> crate;
  Run(0.2);
  // Gone after 0.3 seconds and back after 0.6. The knock-out follows at 0.4, so the slab returns
  // in the middle of the kill cam.
  host.In([&] { returning->Destruct(); });
  Run(0.4);
  ASSERT_FALSE(returning->coll->IsEnabled());
  KnockOut(ann, bob);
  host.In([&] {
    breaking->Destruct();
    crate = Clone(Resources::Load<Object>("Prefabs/Props/Crate"), kMiddle + Vector3(0, 1, -1), Quaternion());
    net::NetworkServer::Spawn(crate.Get());
    cat->Character()->NetworkDestroy();
  });
  Run(0.1);
  // A new hero for the same player; the fixture's pointer has to follow, since the old one was
  // destroyed.
  cat = &AddHero("cat", 1, {-1, 0, 0}, 90, "h_bunny");
  Run(0.5);
  auto look = [](const Ref<Component>& thing) { return IsSeen(thing->GetInChildren<MeshRenderer>()); };
  // The colliders are already in their new state while the looks below stay hidden. Without this
  // the next checks would prove nothing.
  ASSERT_TRUE(IsPlaying() && returning->coll->IsEnabled() && !breaking->coll->IsEnabled());
  EXPECT_FALSE(look(breaking) || look(returning) || look(crate->GetTransform()));
  EXPECT_FALSE(IsSeen(cat->Refs->skinnedMeshRenderer) || IsSeen(cat->Refs->statusCanvas));
  Save("highlight-newcomers");
  Run(0.7);
  ASSERT_FALSE(IsPlaying() || breaking->coll->IsEnabled());
  EXPECT_FALSE(look(breaking)) << "nobody can stand on it";
  EXPECT_TRUE(look(returning) && look(crate->GetTransform()));
  EXPECT_TRUE(IsSeen(cat->Refs->skinnedMeshRenderer) && IsSeen(cat->Refs->statusCanvas));
  Save("highlight-afterwards");
}

TEST_F(HighlightTest, TheKillCamIsForThePlayersOwnMoments) {
  Ref<PlayerData> own = Record(host, "ann"), foe = Record(host, "bob"), mate = Record(host, "cat");
  auto panelAfter = [&](auto& event, Ref<PlayerData> aggressor, Ref<PlayerData> victim, DamageType type) {
    // Raises the event alone, with no blow behind it, and reads the panel at once. The wait lets a
    // kill cam end, so the next case begins without one.
    host.In([&] { event->Raise({aggressor, victim, type}); });
    std::string panel = Panel();
    if (IsPlaying()) Run(1.2);
    return panel;
  };
  auto &knockOut = ModeEventsBase::OnPlayerKnockedOut, &kill = ModeEventsBase::OnPlayerKilled;
  // Ann is in neither role, then has no opponent, then strikes by AgeDecay: none of these is her
  // moment. As victim she gets red, as aggressor blue, and being killed counts even without an
  // aggressor.
  EXPECT_EQ(panelAfter(knockOut, mate, foe, DamageType::LeftPunch), "");
  EXPECT_EQ(panelAfter(knockOut, {}, own, DamageType::KnockOutCollider), "");
  EXPECT_EQ(panelAfter(knockOut, own, foe, DamageType::AgeDecay), "");
  EXPECT_EQ(panelAfter(knockOut, foe, own, DamageType::ThrownObject), "Red");
  EXPECT_EQ(panelAfter(kill, {}, own, DamageType::DeadlyCollider), "Red");
  EXPECT_EQ(panelAfter(kill, own, foe, DamageType::DeadlyCollider), "Blue");
  // The last wait has cleared the earlier blue panel, so this one comes from the crown.
  host.In([&] {
    auto crown = Resources::Load<CrownObject>("Prefabs/Modes/Crown/Crown");
    CrownModeEvents::OnCrownOwnerChanged->Raise(own, foe, Clone(crown, kMiddle + Vector3::Up(), Quaternion()));
  });
  EXPECT_EQ(Panel(), "Blue");
}

TEST_F(HighlightTest, WhoFallsStillSeesTheCrown) {
  Ref<Object> crown, crate;
  host.In([&] {
    crown = Clone(Resources::Load<Object>("Prefabs/Modes/Crown/Crown"), kMiddle + Vector3(-4, 1, 0), Quaternion());
    crate = Clone(Resources::Load<Object>("Prefabs/Props/Crate"), kMiddle + Vector3(4, 1, 0), Quaternion());
    for (const Ref<Object>& thing : {crown, crate}) net::NetworkServer::Spawn(thing.Get());
    ann->Status->Kill(DamageInfo::Create({}, DamageType::DeadlyCollider, {}, 1000));
  });
  Run(0.3);
  EXPECT_TRUE(IsSeen(crown->GetInChildren<MeshRenderer>()));
  EXPECT_FALSE(IsSeen(crate->GetInChildren<MeshRenderer>()));
}

TEST_F(HighlightTest, TheHourglassFillsUntilTheHeroIsBack) {
  host.In([] {
    auto notices = Scenes::Find<GameplayTextNotificationsUI>();
    // Notice and timer are started separately with the same 2 seconds; after one of them the
    // picture is half full.
    notices->hourglassNotification->Show(2);
    notices->hourglassTimer->Begin(2);
  });
  Run(1);
  EXPECT_NEAR(host.In([] { return Scenes::Find<UITimerTextWithFilledImage>()->filledImage->fillAmount; }), 0.5f, 0.1f);
  Save("highlight-wait");
}

TEST_F(HighlightTest, TheHourglassGoesWhenTheNextHeroComes) {
  auto isShown = [&] {
    return host.In(
        [] { return Scenes::Find<GameplayTextNotificationsUI>()->hourglassNotification->Element()->IsVisible(); });
  };
  host.In([&] {
    ann->Character()->NetworkDestroy();
    // Shown for 60 seconds, so within the 0.6 that pass here it can't simply run out: the new hero
    // has to take it away.
    Scenes::Find<GameplayTextNotificationsUI>()->hourglassNotification->Show(60);
  });
  Run(0.3);
  EXPECT_TRUE(isShown());
  AddHero("ann", 1, {1, 0, 0}, 90);
  Run(0.3);
  EXPECT_FALSE(isShown());
}

TEST_F(HighlightTest, AfterimagesFollowSpeedAndAreUsedAgain) {
  int copies = ann->GetAllInChildren<HeroBonesSnapshot>().Count();
  for (Hero* hero : {ann, cat}) Fling(hero, {-9, 4, 0});
  Run(0.4);
  ASSERT_FALSE(Afterimages(ann).IsEmpty());
  EXPECT_TRUE(Afterimages(cat).IsEmpty()) << "she has not hit it";
  host.In([&] {
    for (int slot : {0, 1}) {
      Color color = Afterimages(ann)[0]->Get<Renderer>()->OwnMaterial(slot).MainColor();
      EXPECT_TRUE(color.r == 0 && color.b == 1 && color.a > 0 && color.a < 1) << slot;
    }
    // Seven calls leave five active and the total unchanged, so copies are used again and not
    // added.
    for (int i = 0; i < 7; ++i) ann->Refs->snapshotPlayer->Play(false);
    EXPECT_EQ(Afterimages(ann).Count(), 5);
    EXPECT_EQ(ann->GetAllInChildren<HeroBonesSnapshot>().Count(), copies);

    bob->Syncher()->SetScale(2);
    bob->Refs->rendering->SetScale(2);
    // Being disabled stops Play(false), which then returns nothing, but not Play(true).
    bob->Refs->snapshotPlayer->disabled = true;
    EXPECT_FALSE(bob->Refs->snapshotPlayer->Play(false));
    Ref<Renderer> image = bob->Refs->snapshotPlayer->Play(true)->Get<Renderer>();
    EXPECT_EQ(image->OwnMaterial().MainColor().r, 1);
    // Extents are half the size: 1.5 means about 3 units of height for a hero scaled to 2.
    EXPECT_NEAR(image->WorldBounds().extents.y, 1.5f, 0.35f) << "as large as the hero";
  });
  Run(1.5);
  EXPECT_TRUE(Afterimages(ann).IsEmpty());
}

TEST_F(HighlightTest, MarkersAreThePlayersOwnAndHideWithTheHero) {
  EXPECT_FALSE(Part(bob, "markers") || Part(cat, "markers") || Part(bob, "status/You"));
  Ref<Transform> circle = Part(ann, "markers/Shown/Circle"), arrow = Part(ann, "markers/Shown/Direction/Arrow");
  EXPECT_FALSE(arrow->GetObject()->IsActive());
  Steer({-1, 0});
  Run(0.3);
  // The pelvis dropped to the floor stands for the feet; the arrow lies one unit from there in the
  // steered direction.
  Vector3 pelvis = ann->Syncher()->RenderRig->pelvis->Position(), feet(pelvis.x, 0, pelvis.z);
  EXPECT_LT(Distance(circle->Position(), feet), 0.3f);
  EXPECT_LT(Distance(arrow->Position(), feet + Vector3(-1, 0, 0)), 0.1f);
  EXPECT_LT(arrow->Up().x, -0.99f);
  // The stick is still held, so the arrow stays active and its visibility depends on SetHidden.
  // Showing comes last to prove the way back.
  for (bool hidden : {true, false}) {
    host.In([&] { ann->Refs->rendering->SetHidden(hidden); });
    Run(0.1);
    for (const Ref<Component>& part : std::initializer_list<Ref<Component>>{
             ann->Refs->skinnedMeshRenderer, Hat(), ann->Refs->shadow, circle->Get<Renderer>(), arrow->Get<Renderer>()})
      EXPECT_NE(IsSeen(part), hidden) << part->Name().Str();
  }
}

TEST_F(HighlightTest, TheReviveMarkerIsForThoseWhoCanHelp) {
  EXPECT_FALSE(Part(bob, "status/Revive"));
  auto marker = Part(cat, "status/Revive")->Get<CanvasGroup>();
  KnockOut(bob, cat);
  // The marker waits: nothing at 1.9 seconds, nearly opaque at 2.4.
  Run(1.9);
  EXPECT_EQ(marker->alpha, 0);
  Run(0.5);
  EXPECT_GT(marker->alpha, 0.95f);
  // The walk ends within 1.3 units of cat, or as soon as the marker fades.
  Steer({-1, 0});
  while (Distance(ann->BreastPosition(), cat->BreastPosition()) > 1.3f && marker->alpha > 0.9f) Frame();
  LetGo();
  Run(0.4);
  EXPECT_NEAR(marker->GetTransform()->LocalScale().x, 1.6f, 0.05f);
  EXPECT_GT(Part(cat, "status/Revive/Health")->Get<Image>()->fillAmount, 0);
  Run(4);
  EXPECT_EQ(cat->Character()->HealthState(), HealthState::Healthy);
  EXPECT_LT(marker->alpha, 0.01f);

  KnockOut(cat, ann);
  // Bob is put 0.7 units beside her. At 2.6 seconds her marker would be up if he didn't matter, as
  // cat's was at 2.4.
  host.In([&] { MoveHero(*bob, ann->LiveBreastPosition() + Vector3(0, 0, 0.7f) - bob->LiveBreastPosition()); });
  Run(2.6);
  EXPECT_LT(Part(ann, "status/Revive")->Get<CanvasGroup>()->alpha, 0.01f) << "an opponent stands beside her";
}

TEST_F(HighlightTest, InAHeapOnlyTheNearestOpponentHasHisName) {
  auto put = [&](Hero* hero, float x) {
    host.In([&] { MoveHero(*hero, {kMiddle.x + x - hero->LiveBreastPosition().x, 0, 0}); });
    Run(0.2);
  };
  auto isNamed = [](Hero* hero) { return !hero->Refs->statusUI->IsNameHidden(); };
  EXPECT_TRUE(isNamed(bob) && isNamed(cat));
  // Cat is now about 0.5 from bob and nearer to ann than he is, yet his name stays and hers goes:
  // the opponent comes first.
  put(cat, 1.7f);
  EXPECT_TRUE(isNamed(bob));
  EXPECT_FALSE(isNamed(cat));
  put(cat, -2);
  EXPECT_TRUE(isNamed(cat));

  put(cat, 1.7f);
  put(ann, -2);
  EXPECT_FALSE(isNamed(cat));
  // An opponent whose status is switched off no longer claims the place.
  host.In([&] { bob->Refs->statusCanvas->SetEnabled(false); });
  Run(0.1);
  EXPECT_TRUE(isNamed(cat)) << "she would tell of an invisible hero";
}

TEST_F(HighlightTest, StarsStandInRowsOfFive) {
  auto textAt = [&](float score) {
    host.In([&] { bob->Character()->Data()->SetScore(score); });
    std::string text = bob->Refs->statusUI->topText->GetTextValue().Str();
    for (size_t at; (at = text.find("<sprite name=star>")) != text.npos;) text.replace(at, 18, "*");
    return text;
  };
  // The incomplete row comes first: 7 gives 2 above 5, while 5 gives a single row. Below one whole
  // star there is no text, not even the size tag.
  EXPECT_EQ(textAt(7), "<size=30>**<br>*****");
  EXPECT_EQ(textAt(5), "<size=30>*****");
  EXPECT_EQ(textAt(0.89f), "");
}

// For the eye: build/pictures/highlight-*.png.
TEST_F(HighlightTest, DISABLED_FilmStrips) {
  // GoogleTest skips a test whose name begins with DISABLED_ unless told to run it. Nothing is
  // checked here.
  host.In([&] {
    ann->Character()->Data()->SetScore(7);
    bob->Character()->Data()->SetScore(2);
    cat->Refs->statusUI->SetTopImage(Resources::Load<Sprite>("Sprites/Icons/keeper"));
    cat->Refs->statusUI->SetDetailIcon(Resources::Load<Sprite>("Sprites/Icons/power"));
  });
  Steer({0.3f, -0.3f});
  Run(0.2);
  Save("highlight-standing");
  LetGo();
  KnockOut(ann, bob);
  Fling(bob, {6, 4, 0});
  Film(6, 0.22);
  KnockOut(bob, cat);
  Run(1.5);
  Steer({-1, 0});
  Fling(ann, {-9, 3, 0});
  Film(3, 0.16);
  LetGo();
  Film(4, 0.5);
  KnockOut(bob, ann);
  Film(2, 0.4);
  // Film was asked for 6 + 3 + 4 + 2 = 15 pictures, which fill five rows of three.
  SaveFilm("highlight-film");
}

}  // namespace
}  // namespace game
