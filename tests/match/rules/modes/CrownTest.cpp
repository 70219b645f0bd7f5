/*
 * Checks how a crown is put on, pays, slows its wearer, falls, vanishes and is replaced. The host
 * places crowns and knocks heroes out, and the other peers are then asked whether they see the
 * same. Changes of owner are gathered in heard on Ann's client, in the order in which they arrive
 * there, so a test can also prove that nothing else was announced.
 */
#include "Duel.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/hud/notices/GameplayNotificationsUI.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/NetworkCrownSpawner.h"
#include "ui/windows/UINotification.h"

namespace game {
namespace {

struct CrownTest : Duel {
  std::string heard;  // by Ann's client

  CrownTest() {
    Begin("crown");
    client->In([&] {
      // Written as new owner, then former, with a dash for nobody: "ann<- " means that Ann took a
      // free crown.
      CrownModeEvents::OnCrownOwnerChanged->Add([this](Ref<PlayerData> owner, Ref<PlayerData> former, CrownObject*) {
        heard += (owner ? owner->PlayerID().Str() : "-") + "<" + (former ? former->PlayerID().Str() : "-") + " ";
      });
    });
  }

  // The handler writes to heard, which is destroyed before the base class and its peers. Clearing
  // them here lets their last events still find it.
  ~CrownTest() override { peers.clear(); }  // a crown's end is heard, too

  Vector3 PlaceOf(const char* id) {
    return host->In([&] { return HeroOf(id).Body->Breast.Position(); });
  }
  Ref<CrownObject> Put(Vector3 place) {
    Ref<CrownObject> crown = Spawn<CrownObject>("Prefabs/Modes/Crown/Crown", place);
    Run(0.2);
    return crown;
  }
  void KnockOut(const char* id) {
    host->In([&] { HeroOf(id).Status->KnockOut(DamageInfo::Create({}, DamageType::LeftPunch, {}, 20)); });
    Run(0.2);
  }
  // Takes the first crown of the world it is called in, so at least one must be spawned there.
  static Transform& Place() { return *(*CrownObject::Spawned->begin()).GetTransform(); }
  static bool IsOnHeadOf(const char* id) { return HeroOf(id).Syncher()->RenderRig->head == Place().Parent(); }
  static float Pace(const char* id) { return HeroOf(id).Movement->walking->WalkSpeedMultiplier.Value(); }
};

TEST_F(CrownTest, ItPaysAndSlowsItsWearerUntilHeIsKnockedOut) {
  Ref<CrownObject> crown = Put(PlaceOf("ann"));
  host->In([&] {
    // Some 0.2 seconds after she got it, more than 0.7 seconds of protection are left.
    EXPECT_GT(HeroOf("ann").Status->ignoreDamageUntil, Clock::Now() + 0.7);
    EXPECT_FLOAT_EQ(Pace("ann"), 0.8f);
    EXPECT_EQ(Pace("bob"), 1);
  });
  Join("cat");
  Run(3.1);
  for (Peer& peer : peers)
    peer.In([&] {
      EXPECT_TRUE(IsOnHeadOf("ann"));
      EXPECT_GT(Dot(Place().FindChild("Gold")->Up(), Place().Up()), 0.999f) << "it slips off her head";
    });
  const float score = Record(*client, "ann")->Score();
  // She has worn it for about 3.3 seconds plus the time Cat took to join, at roughly a point a
  // second.
  EXPECT_NEAR(score, 3.5f, 0.5f);

  KnockOut("ann");
  Run(1.1);
  const Vector3 rest = host->In([] { return Place().Position(); });
  EXPECT_NEAR(rest.y, 1, 0.01f);
  for (Peer& peer : peers)
    peer.In([&] {
      EXPECT_FALSE(Place().Parent());
      EXPECT_LT(Length(Place().Position() - rest), 0.01f);
      // Over a second has passed since the fall, so an equal score shows that the pay has stopped.
      EXPECT_EQ(Player("ann").Score(), score);
    });
  host->In([&] {
    EXPECT_EQ(Pace("ann"), 1);
    // A hero who is down can't be given the crown, and the refusal isn't announced either. Bob's
    // entry below still names Ann as the former owner, though the crown lay free in between.
    crown->SetOwner(&HeroOf("ann"));
    EXPECT_EQ(crown->OwnerId(), 0u) << "she is down";
    crown->SetOwner(&HeroOf("bob"));
  });
  Run(0.2);
  EXPECT_EQ(heard, "ann<- -<ann bob<ann ");
}

TEST_F(CrownTest, OneHeadTakesOneCrown) {
  Put(PlaceOf("ann"));
  Ref<CrownObject> second = Put(PlaceOf("ann"));
  host->In([&] { EXPECT_EQ(second->OwnerId(), 0u); });
}

TEST_F(CrownTest, ALostCrownIsGoneEverywhereAndAnotherComes) {
  auto expectCrowns = [&](int count, const char* when) {
    Run(0.2);
    for (Peer& peer : peers) peer.In([&] { EXPECT_EQ(CrownObject::Spawned->Count(), count) << when; });
  };
  Put({0, 1, 0});
  expectCrowns(0, "over the shaft");

  Put(PlaceOf("ann"));
  // Forgets that Ann put it on, so that just the loss is left to compare.
  heard.clear();
  // No time runs between this and the knockout, so the crown is let go while it is over the shaft.
  host->In([] { Place().SetPosition({0, 1, 0}); });
  KnockOut("ann");
  expectCrowns(0, "dropped into it");
  EXPECT_EQ(heard, "-<ann ");

  host->In([] {
    // Begin had put the first spawn off by 1000 seconds. With short intervals a replacement can
    // come within the waits below.
    NetworkCrownSpawner::Inst()->initialInterval = 0.1f;
    NetworkCrownSpawner::Inst()->interval = 0.3f;
    NetworkCrownSpawner::Inst()->Spawn(0).First()->SetOwner(&HeroOf("bob"));
  });
  expectCrowns(1, "worn");
  host->In([] { Player("bob").Character()->NetworkDestroy(); });
  Run(0.6);
  expectCrowns(1, "its wearer has vanished");
  client->In([] { EXPECT_EQ((*CrownObject::Spawned->begin()).OwnerId(), 0u); });

  host->In([] { ModeManagerBase::Inst()->FinishMatch(); });
  // Together with the wait in expectCrowns this is longer than the interval of 0.3, so a spawner
  // still at work would have shown itself.
  Run(0.6);
  expectCrowns(0, "the match is over");
}

TEST_F(CrownTest, WhoComesLateIsToldNoOldNews) {
  Put(PlaceOf("ann"));
  Peer& late = Join("cat");
  // The notes of the interface are looked up in this peer's scene, so it must not pass for
  // headless.
  late.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  Run(1);
  late.In([] {
    EXPECT_TRUE(IsOnHeadOf("ann"));
    for (const Ref<UINotification>& note : Scenes::Find<GameplayNotificationsUI>()->basicNotes)
      EXPECT_FALSE(note->GetObject()->IsActiveInHierarchy() && note->Element()->IsVisible());
  });
}

}  // namespace
}  // namespace game
