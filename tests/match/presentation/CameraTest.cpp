/*
 * Checks how the camera picks its view and what it follows. CameraZoneTest uses a bare world with
 * a target, zones and one camera, and compares turn and distances with worked values.
 * MatchCameraTest runs a real match in a small window and looks at the followed point, the hero's
 * place on the screen and the shaking.
 */
#include "BrawlStage.h"
#include "engine/graphics/Camera.h"
#include "match/presentation/camera/AnchoredVirtualCamera.h"
#include "match/presentation/camera/CameraShaker.h"
#include "match/presentation/camera/CameraTarget.h"
#include "match/presentation/camera/CameraTargetManager.h"
#include "match/presentation/camera/LocalPlayerCameraAnchor.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {
namespace {

struct CameraZoneTest : TestWorld {
  Transform* target = NewObject("Target")->GetTransform();
  AnchoredVirtualCamera* camera = nullptr;

  // All settings come from one distance, so a blend can be read from any of them: 8 gives a
  // minimum of 8, a maximum of 18 and a damping of 8 on each axis.
  template <class Trigger>
  CameraAnchor* AddZone(Text name, float turn, float distance) {
    Object* object = NewObject(name);
    object->AddComponent<Trigger>();
    CameraAnchor* zone = object->AddComponent<CameraAnchor>();
    zone->GetTransform()->SetEulerAngles({0, turn, 0});
    zone->anchorRotation = zone->overrideDistances = zone->overrideDamping = true;
    zone->minDistance = distance, zone->maxDistance = distance + 10, zone->damping = Vector3(distance);
    return zone;
  }
  // Call it after the zones are made: the camera collects the active ones when it is created.
  // Boss, switched off at that moment, is therefore reached only through the override.
  void AddCamera() {
    Object* object = NewObject("Rig");
    object->AddComponent<VirtualCamera>()->Follow = target;
    object->AddComponent<Framing>();
    camera = object->AddComponent<AnchoredVirtualCamera>();
  }
  float Turn() const { return camera->GetTransform()->EulerAngles().y; }
};

TEST_F(CameraZoneTest, TheCameraTurnsIntoTheZoneOfItsTarget) {
  AddZone<FakeTransformAnchorTrigger>("the DEFAULT one", 0, 4);
  CameraAnchor* east = AddZone<SphericalTransformAnchorTrigger>("East", 80, 8);
  east->GetTransform()->SetPosition({10, 0, 0});
  CameraAnchor* boss = AddZone<FakeTransformAnchorTrigger>("Boss", 200, 12);
  boss->GetObject()->SetActive(false);  // not among those that are found
  AddCamera();
  boss->GetObject()->SetActive(true);
  // East lies at x = 10. At x = 8 the target is 2 m from its centre, half way between the inner
  // border at 1 m and the outer one at 3 m, so the turn is half of 80 and the distance lies midway
  // between 4 and 8.
  struct {
    float x, turn, distance;
  } kCases[] = {
      {0, 0, 4},      // only the default zone
      {6.9f, 0, 4},   // outside
      {8, 40, 6},     // half way between its borders
      {9.5f, 80, 8},  // deep inside
      {10, 80, 8},   {20, 0, 4},
  };
  for (auto [x, turn, distance] : kCases) {
    SCOPED_TRACE(x);
    target->SetPosition({x, 0, 0});
    Run(6);
    EXPECT_NEAR(Turn(), turn, 0.1f);
    EXPECT_NEAR(camera->CVTransposer->minDistance, distance, 0.01f);
    EXPECT_NEAR(camera->CVTransposer->maxDistance, distance + 10, 0.01f);
    EXPECT_NEAR(camera->CVTransposer->damping.z, distance, 0.01f);
  }

  // From 0 to 200 degrees the short way is 160 backwards. Half a second covers 45 of them, which
  // reads as 315, and the rest is done well within the next 5 s.
  camera->SetOverrideToAnchor(boss);
  Run(0.5);
  EXPECT_NEAR(Turn(), 360 - 45, 2);  // at most 90 degrees in a second, the short way
  Run(5);
  EXPECT_NEAR(Turn(), 200, 0.1f);
  camera->SetOverrideToAnchor(nullptr);
  EXPECT_NEAR(Turn(), 0, 0.1f);  // at once
  EXPECT_EQ(camera->CVTransposer->minDistance, 4);
}

TEST_F(CameraZoneTest, VolumesKnowHowDeepAPointIs) {
  auto* box = Add<BasicBoxTransformAnchorTrigger>();
  box->GetTransform()->SetPosition({100, 0, 0});
  // All three volumes get the same borders, 1 m and 3 m from the centre, given as full sizes, as
  // corners or by the ball's defaults. A point 2 m away thus has (2 - 1) / (3 - 1) = 0.5 in each.
  box->minSize = Vector3(2), box->maxSize = Vector3(6);
  auto* corners = Add<BoxTransformAnchorTrigger>();
  corners->GetTransform()->SetPosition({100, 0, 0});
  corners->innerMinPos = Vector3(-1), corners->innerMaxPos = Vector3(1);
  corners->outerMinPos = Vector3(-3), corners->outerMaxPos = Vector3(3);
  auto* ball = Add<SphericalTransformAnchorTrigger>();
  ball->GetTransform()->SetPosition({100, 0, 0});
  for (CameraAnchorTrigger* volume :
       {static_cast<CameraAnchorTrigger*>(box), static_cast<CameraAnchorTrigger*>(corners),
        static_cast<CameraAnchorTrigger*>(ball)}) {
    SCOPED_TRACE(volume->Name().Str());
    EXPECT_EQ(volume->GetNormalizedDistance({100.5f, 0, 0}), 0);
    EXPECT_EQ(volume->GetNormalizedDistance({100, -2, 0}), 0.5f);
    // Contains also stores the depth it has worked out, which the next line reads, so the order of
    // these checks matters.
    EXPECT_TRUE(volume->Contains({100, -2, 0}));
    EXPECT_EQ(volume->normalizedDistance, 0.5f);
    EXPECT_FALSE(volume->Contains({100, 0, 3}));  // on its border
    EXPECT_EQ(volume->normalizedDistance, 1);
  }
}

struct MatchCameraTest : BrawlStage {
  // The small picture has its middle at (160, 90), which the tests below compare with.
  MatchCameraTest() : BrawlStage(320, 180) {}
  // The point that the camera follows, not the place of the camera itself.
  Vector3 Followed() {
    return host.In([] { return Scenes::Find<VirtualCamera>()->Follow->Position(); });
  }
  float Shake() {  // how far an impulse moves the picture within a tenth of a second
    float most = 0;
    for (int i = 0; i < 5; ++i) {
      Frame();
      most = std::max(most, host.In([] { return Length(ImpulseSource::Offset()); }));
    }
    return most;
  }
};

TEST_F(MatchCameraTest, FollowsTheLocalHeroWithinTheArena) {
  auto centre = [] { return CameraTargetManager::Inst()->Group()->GetTransform()->Position().x; };
  Join("bob");
  Run(0.5);
  AddHero("bob", 2, {3, 0, 0}, 0);
  Run(0.5);
  EXPECT_EQ(host.In(centre), 0) << "others don't pull it";
  Hero& hero = AddHero("ann", 1, {-2, 0, 1.5f}, 0);  // the view stops short of the front wall
  Run(3);
  host.In([&] {
    Vector3 place = Camera::Main()->WorldToScreen(hero.Body->Breast.Position());
    EXPECT_NEAR(place.x, 160, 10);
    EXPECT_NEAR(place.y, 90, 10);
    // Removes ann's hero, so that the prize alone decides the centre.
    DestroyNow(Ref<Object>(hero.GetObject()));
  });
  Transform* prize = host.In([] {
    CameraTarget* target = NewObject("Prize")->AddComponent<CameraTarget>();
    target->GetTransform()->SetPosition({4, 0, 0});
    return target->GetTransform();
  });
  Run(0.1);
  EXPECT_NEAR(host.In(centre), 4, 0.01f);
  host.In([&] { prize->SetPosition({20, 0, 0}); });
  Run(0.1);
  // The prize is at 20, but the followed point stops at 5.5, where the view reaches the edge of
  // the arena.
  EXPECT_NEAR(Followed().x, 8.7f - 3.2f, 0.01f);
}

TEST_F(MatchCameraTest, AwaitsTheNextHeroWhereItComes) {
  Run(0.5);
  Hero& hero = AddHero("ann", 1, {3, 0, 0}, 0);
  Run(0.5);
  host.In([&] {
    // BrawlStage keeps the match in preparation, so it is made active by hand before the hero is
    // lost. The view then rests at 1.5 + 3 = 4.5 for at least 0.4 s and has gone to the team's
    // side by 0.6 s.
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
    hero.Character()->NetworkDestroy();
  });
  Run(0.4);
  EXPECT_NEAR(Followed().x, 4.5f, 0.1f);
  Run(0.2);
  EXPECT_LT(Followed().x, -4) << "the blue side";
}

TEST_F(MatchCameraTest, TheKillCamStaysWhereTheHeroWasLost) {
  Run(0.5);
  Hero& hero = AddHero("ann", 1, {3, 0, 0}, 0);
  Run(0.5);
  host.In([&] {
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
    // With the effect playing, the view stays longer than in the test above: it is still there
    // after 0.9 s and has left by 1.1 s.
    SuperCoolEffect::Inst()->Play(false, 1, false, {});
    hero.Character()->NetworkDestroy();
  });
  Run(0.9);
  EXPECT_GT(Followed().x, 2);
  Run(0.2);
  EXPECT_LT(Followed().x, -4);
}

TEST_F(MatchCameraTest, TheKillCamFollowsWhoFallsOffTheRoof) {
  Run(0.5);
  Hero& hero = AddHero("ann", 1, {-13, 0, 0}, 0);
  // Ends after 200 steps even if no effect starts; the assertion below then reports it.
  for (int i = 0; i < 200 && !host.In(SuperCoolEffect::IsPlayingNow); ++i) Run(kStep);
  Run(0.6);
  host.In([&] {
    ASSERT_TRUE(SuperCoolEffect::IsPlayingNow());
    Vector3 place = Camera::Main()->WorldToScreen(hero.BreastPosition());
    EXPECT_NEAR(place.x, 160, 70);
    EXPECT_NEAR(place.y, 90, 70);
  });
}

TEST_F(MatchCameraTest, FindsTheArenasOwnZones) {
  host.In([] {
    CameraAnchor* zone = NewObject("Tunnel")->AddComponent<CameraAnchor>();
    Ref<AnchoredVirtualCamera> camera = Scenes::Find<AnchoredVirtualCamera>();
    EXPECT_TRUE(camera->anchors.IsEmpty()) << "the kill cam's would rule the whole match";
    EXPECT_EQ(camera->defaultAnchor->Name(), "Default view");
    // The zone was made after the camera had collected its own, so the collecting is repeated.
    camera->OnCreate();  // as if the zone had come with the scene
    EXPECT_TRUE(camera->anchors.Contains(zone));
  });
}

TEST_F(MatchCameraTest, OnlyTheLocalPlayersBlowsShakeIt) {
  Join("bob");
  Run(0.5);
  AddHero("ann", 1, {-0.5f, 0, 0}, 90);
  AddHero("bob", 2, {0.5f, 0, 0}, -90);
  Run(2);
  auto blow = [&](const char* from, const char* to, DamageType type) {
    Hit(from, to, type);
    return Shake();
  };
  // The blows that must not shake come first, while no earlier impulse can be mistaken for theirs.
  EXPECT_EQ(blow("bob", "ann", DamageType::LeftPunch), 0);
  EXPECT_EQ(blow("ann", "bob", DamageType::Fire), 0);
  float first = blow("ann", "bob", DamageType::LeftPunch);
  EXPECT_GT(first, 0.03f);
  EXPECT_GT(blow("ann", "bob", DamageType::ThrownObject), first * 1.5f);
  // Lets the stronger impulse die away, so that the same punch can be compared with the first to
  // within 5 percent.
  Run(4);
  EXPECT_NEAR(blow("ann", "bob", DamageType::LeftPunch), first, first * 0.05f);
  Run(1);
  host.In([] { CameraShaker::Inst()->PlayContinuous({0, 0, 1}, 1); });
  // The shaking is asked to last 1 s. Shake itself runs for a tenth, so the first look covers 0.7
  // to 0.8 s and the second begins at 1.1 s.
  Run(0.7);
  EXPECT_GT(Shake(), 0);
  Run(0.3);
  EXPECT_EQ(Shake(), 0);
}

TEST_F(MatchCameraTest, EachTeamMayHaveItsOwnView) {
  Ref<CameraAnchor> view = host.In([] {
    auto* own = NewObject()->AddComponent<LocalPlayerCameraAnchor>();
    // Team 2 is listed twice and the first entry counts: the view turns to 180 degrees and not to
    // 1.
    ReadMembers(*own, ParseJson(R"({"settings": [{"teamId": 2, "angles": [40, 180, 0], "setDistances": true,
        "minDistance": 5, "maxDistance": 6}, {"teamId": 2, "angles": [1, 1, 1]}]})"));
    return own->target;
  });
  Run(0.5);
  PlayerData* ann = Record(host, "ann");
  host.In([&] {
    EXPECT_NEAR(view->GetTransform()->EulerAngles().y, 0, 0.01f);
    // No time is run after this, so the view has to change along with the team.
    ann->SetTeamID(2);
    EXPECT_NEAR(view->GetTransform()->EulerAngles().y, 180, 0.01f);
    EXPECT_EQ(view->maxDistance, 6);
  });
}

}  // namespace
}  // namespace game
