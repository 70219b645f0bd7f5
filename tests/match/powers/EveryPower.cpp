/*
 * Holds the tests that a power passes once its own file has added a PowerCase. A test begins a
 * match on the stage it needs, uses the power by touch or by ann's input, and asks the case's
 * shows function on the peers that matter. What a power leaves behind is judged by comparing
 * traces, either between two peers or with those taken before its use. For held powers Super stays
 * pressed until the test lets it go, so the order of presses and releases matters throughout.
 */
#include "EveryPower.h"

#include "engine/canvas/Image.h"
#include "engine/world/Resources.h"
#include "foundation/core/Prefabs.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/BodyParts.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/players/Players.h"
#include "match/presentation/hud/GameUI.h"
#include "match/session/PracticeRoomManager.h"
#include "online/TesselManager.h"
#include "support/match/MoveHero.h"

namespace game {

void PrintTo(const PowerCase& power, std::ostream* out) { *out << (power.powerId ? power.powerId : power.heroId); }

// Whatever is not a mere tap counts as held; the tests pass the answer straight to Set, so a
// tapped power is let go and a held one stays pressed.
bool EveryPower::IsHeld() { return ann->Status->superpower->EnergyConsumer->Use() != PowerUse::Tap; }

bool EveryPower::ShowsOn(Peer& peer) {
  Ref<Hero> user = On(peer, ann), opponent = On(peer, bob);
  return peer.In([&] { return GetParam().shows(*user, *opponent); });
}

void EveryPower::UseByTouch() {
  // Super is left pressed on return. A caller that needs it released has to do so itself.
  Touch("Super", true);
  if (!GetParam().needsHit) return;
  Run(0.5);  // it takes aim
  Touch("Hit", true);
  Run(0.04);
  Touch("Hit", false);
}

TEST_P(EveryPower, IsUsedByTouchOnAHostedMatch) {
  Begin(Hosted);
  host->In([&] {
    Ref<Image> icon = GameUI::Inst()->GetTransform()->FindChild("Fight/Hud/Controls/Super/Icon")->Get<Image>();
    EXPECT_FALSE(icon->sprite == Resources::Load<Sprite>("Sprites/Icons/power")) << "it has an icon of its own";
  });
  EXPECT_FALSE(ShowsOn(*host));
  UseByTouch();
  EXPECT_TRUE(RunUntil([&] { return ShowsOn(*host); }, 2));
  EXPECT_TRUE(RunUntil([&] { return host->In([&] { return ann->Status->Energy() < 99; }); }, 2)) << "it is paid for";
}

TEST_P(EveryPower, IsSeenByBothClientsOfADedicatedHost) {
  Begin(Dedicated);
  EXPECT_FALSE(ShowsOn(*annsPeer) || ShowsOn(*bobsPeer));
  UseByTouch();
  EXPECT_TRUE(RunUntil([&] { return ShowsOn(*annsPeer) && ShowsOn(*bobsPeer); }, 2));
}

TEST_P(EveryPower, LeavesNothingBehindForWhoJoinsMeanwhile) {
  Begin(Watched);
  const PowerCase& power = GetParam();
  Set(ann->Input->Super, true);
  Run(0.1);
  Set(ann->Input->Super, IsHeld());
  Peer& late = JoinLate(2);
  Run(power.lasts);
  Set(ann->Input->Super, false);
  for (double left = power.lingers; left > 0; left -= 0.2) {
    Revive(bob);
    Run(0.2);
  }
  // The latecomer is compared with a client that saw everything, not with a fixed state, so both
  // must agree whether or not the power still shows.
  EXPECT_EQ(ShowsOn(late), ShowsOn(*bobsPeer));
  for (const Ref<Hero>& hero : {ann, bob}) {
    auto traces = [&](Peer& peer) { return peer.In([own = On(peer, hero)] { return TracesOn(*own); }); };
    EXPECT_EQ(traces(late), traces(*bobsPeer));
  }
}

TEST_P(EveryPower, LeavesNothingBehindWhateverBefallsItsUser) {
  Begin(Watched);
  const PowerCase& power = GetParam();
  auto traces = [&] { return "host: " + Traces(*host) + "client: " + Traces(*bobsPeer); };
  // Taken before the first use and kept for all nine rounds, so leftovers can't slowly become the
  // norm.
  const std::string before = traces();
  for (std::string fate : {"knocked out", "killed", "disconnected"})
    for (double moment : {0.04, power.lasts / 2, power.lasts}) {
      SCOPED_TRACE(fate + " after " + std::to_string(moment));
      Press(ann->Input->Super, kStep);
      Set(ann->Input->Super, IsHeld());
      if (power.needsHit) {
        Run(0.44);
        Press(ann->Input->Hit, kStep);
      }
      // The press has already used up one step of the moment.
      Run(moment - kStep);
      // Only a use of full length ends with the button let go. In the earlier rounds fate strikes
      // while a held power is still pressed. The exact comparison works because the moment is a
      // copy of lasts.
      if (moment == power.lasts) Set(ann->Input->Super, false);
      Frame();

      if (fate == "knocked out") KnockOut(ann);
      if (fate == "killed") Kill(ann);
      if (fate == "disconnected") annsPeer->In([&] { annsPeer->manager->StopClient(); });
      Run(0.2);
      if (fate == "knocked out") {
        Set(ann->Input->Super, false);
        Revive(ann);
      } else {
        if (fate == "disconnected") Connect(*annsPeer);
        ASSERT_TRUE(RunUntil([&] { return Record(*host, "ann") && Record(*host, "ann")->IsReady(); }, 1));
        // A hero that outlived the loss is removed first, so that ann doesn't end up with two.
        if (ann) host->In([&] { ann->Character()->NetworkDestroy(); });
        ann = &AddHero("ann", 1, {-3, 0, 0});
      }
      // What is left of the use, plus the time allowed for lingering: with lasts 1, lingers 2 and
      // a moment of 0.5 that is 2.5 s. The wait ends early once the traces match.
      for (double left = power.lasts - moment + power.lingers; left > 0 && traces() != before; left -= 0.2) {
        Revive(bob);
        Run(0.2);
      }
      // Stops the test at once, since leftovers would spoil the rounds that follow.
      ASSERT_EQ(traces(), before);
      Respawn();
    }
}

TEST_P(EveryPower, IsOfNoUseToWhoIsDown) {
  Begin(Dedicated);
  for (auto bringDown : {&PowerMatch::KnockOut, &PowerMatch::Kill}) {
    (this->*bringDown)(ann);
    // With full energy, being down is the only thing that should stand in the way, and 100 at the
    // end shows that nothing was paid.
    host->In([&] { ann->Status->SetEnergy(100); });
    Run(0.2);
    Ref<Superpower> seen = On(*annsPeer, ann)->Status->superpower;
    const bool saysSo = seen->Config->id != "jetpack";  // its button never tells whether it can be used
    EXPECT_EQ(annsPeer->In([&] { return seen->UIReadyToUse(); }), !saysSo);
    UseByTouch();
    Run(0.4);
    Touch("Super", false);
    Run(0.1);
    EXPECT_FALSE(ShowsOn(*annsPeer) || ShowsOn(*bobsPeer));
    EXPECT_EQ(host->In([&] { return ann->Status->Energy(); }), 100);
  }
}

TEST_P(EveryPower, IsUsedByBots) {
  if (!GetParam().isUsedByBots) return;
  Begin(Bare);
  bool hasPaid = false;
  host->In([&] { PlayerData::FindById("ann")->Get<AI_Controller>()->disableUntil = 0; });
  for (int step = 0; step < 750 && !hasPaid; ++step) {
    // Bob is kept on his feet so that the bot has somebody to use its power on.
    Revive(bob);
    Frame();
    hasPaid = host->In([&] { return ann->Status->Energy() < 99; });
  }
  EXPECT_TRUE(hasPaid);
}

TEST_P(EveryPower, CanBeTriedInThePracticeRoom) {
  // One peer plays both parts here, so what is done through ann's peer happens on the host.
  annsPeer = host = &AddPeer();
  host->In([&] {
    SharedCatalog::Update(ShippedData::Catalog());
    LendPower(GetParam().heroId);
    LocalPlayerInfo::SetPlayerID("ann");
    net::NetworkServer::OverrideHeadlessValue(false);
    *PracticeRoomManager::SelectedHero = GetParam().heroId;
    DestroyNow(host->manager->GetObject());  // the room brings its own
    host->world.Start("PracticeRoom");
    Clone(Resources::Load<TesselManager>("Prefabs/Services/Session"));
  });
  ASSERT_TRUE(RunUntil([&] { return host->In([] { return Hero::Spawned->Count() > 3; }); }, 5));
  Run(1);
  host->In([&] {
    ann = HeroOf(LocalRecord());
    for (Hero& hero : *Hero::Spawned)
      if (hero.Character()->TeamID() != ann->Character()->TeamID()) bob = &hero;
    Vector3 way = ann->Body->Pelvis.Position() + ann->Body->Pelvis.Forward() * GetParam().distance;
    // Now way is a shift and no longer a place: with the goal at x = 5 and bob at x = 9 it is -4,
    // which MoveHero adds to where he is.
    way -= bob->Body->Pelvis.Position();
    MoveHero(*bob, {way.x, 0.1f, way.z});
    ann->Status->SetEnergy(100);
  });
  Run(0.3);
  UseByTouch();
  EXPECT_TRUE(RunUntil([&] { return ShowsOn(*host); }, 2));
}

// --gtest_also_run_disabled_tests leaves build/pictures/power-<id>.png.
TEST_P(EveryPower, DISABLED_Film) {
  Begin(Hosted);
  Film(1, 0.1);
  UseByTouch();
  Film(4, 0.1);
  Film(5, GetParam().lasts / 5);
  Touch("Super", false);
  Run(0.06);
  if (ann->Input->Super.State) Tap("Super");  // a toggle
  Film(2, 0.25);
  SaveFilm(ann->Status->superpower->Config->id.Str());
}

}  // namespace game
