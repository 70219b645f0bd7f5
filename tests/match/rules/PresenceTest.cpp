/*
 * Plays two rules in simulated matches: a volume trigger that tells of heroes coming and going,
 * and a spawner that fills a scene with crates up to a cap. The trigger's listeners append to one
 * string, which Story() hands over and empties, so a check covers just the events since the
 * previous one. Changes are made on the host inside In(), then Run() lets time pass before results
 * are read; crates are counted on a client, so their number has to travel there first.
 */
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/NetworkSceneObjectSpawner.h"
#include "support/match/HeroStage.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

struct PresenceTest : RoofMatch {
  Peer& host = Host("");
  std::string story;
  std::string Story() { return std::exchange(story, ""); }

  Hero_VolumeTrigger* AddTrigger() {
    auto* trigger = NewObject("Trigger")->AddComponent<Hero_VolumeTrigger>();
    trigger->GetTransform()->SetPosition({0, 0, -4});
    trigger->volume.localSpace = true;
    trigger->volume.box = {{-1, 0, -1}, {1, 2, 1}};
    trigger->onStayVolumeThickness = 0.5f;
    trigger->OnEnter.Add([this](Hero* hero) { story += "+" + hero->Name().Str(); });
    trigger->OnExit.Add([this](Hero* hero) { story += "-" + hero->Name().Str(); });
    return trigger;
  }
  // Record and character are tied by sharing one controller ID. The name also goes on the
  // character's object, so the story can tell heroes apart.
  static Hero* AddHero(const Text& name, Vector3 place) {
    auto record = Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData"));
    record->SetPlayerID(name);
    record->SetIsReady(true);
    auto character = Clone(Resources::Load<NetworkCharacter>("Prefabs/Characters/h_panda"), place, Quaternion());
    character->SetControllerID(record->ControllerID());
    character->GetObject()->SetName(name);
    return character->Hero().Get();
  }
};

TEST_F(PresenceTest, HeroesComeAndGo) {
  Hero* b = nullptr;
  Hero_VolumeTrigger* trigger = nullptr;
  host.In([&] {
    trigger = AddTrigger();
    AddHero("a", {0.3f, 0, -4});
    b = AddHero("b", {-0.6f, 0, -4});
    AddHero("far", {3, 0, -4});
  });
  Run(0.3);
  EXPECT_EQ(Story(), "+a+b");
  auto moved = [&](float x) {  // the trigger, since the heroes stand firm
    host.In([&] { trigger->GetTransform()->SetPosition({x, 0, -4}); });
    Run(0.08);
    return Story();
  };
  // The box now spans x from -2 to 0. Hero a at 0.3 is 0.3 outside, within the stay thickness of
  // 0.5, so no exit is told.
  EXPECT_EQ(moved(-1), "") << "it holds those who are in a little longer";
  // The box ends at -0.4, which leaves a 0.7 outside, more than 0.5; b at -0.6 is still in.
  EXPECT_EQ(moved(-1.4f), "-a");
  // Same place as two steps before, but a is out now, and the thickness doesn't help anybody to
  // enter.
  EXPECT_EQ(moved(-1), "");
  EXPECT_EQ(moved(-0.1f), "+a");
  host.In([&] {
    // Switching off forgets who was inside without telling of exits, so both heroes enter anew
    // afterwards.
    trigger->SetEnabled(false);
    trigger->SetEnabled(true);
    EXPECT_TRUE(trigger->InsideVolume.IsEmpty());
  });
  Run(0.04);
  EXPECT_EQ(Story(), "+a+b");
  host.In([&] { Destroy(b->GetObject()); });
  Run(0.04);
  EXPECT_EQ(Story(), "") << "who is gone hasn't left";
  EXPECT_EQ(trigger->InsideVolume.Count(), 1);
}

struct SpawnerTest : net::TestMatch {
  SpawnerTest() : TestMatch("tests/match/content") {}
};

TEST_F(SpawnerTest, KeepsTheArenaFilled) {
  Peer& host = AddPeer();
  NetworkSceneObjectSpawner* spawner = host.In([&] {
    host.manager->StartHost();
    auto* spawner = NewObject("Spawner")->AddComponent<NetworkSceneObjectSpawner>();
    spawner->prefabs = {Resources::Load<NetworkSceneObject>("Prefabs/Match/Crate")};
    for (float x : {0, 10, 20}) spawner->spawnPoints.Add({.position = {x, 0, 0}});
    spawner->initialInterval = 1;
    spawner->initialSpawnAmount = 3;
    spawner->itemAmountPerSpawn = 2;
    spawner->maxTotalItemsAmount = 8;
    spawner->SetActivity(true);
    return spawner;
  });
  Peer& client = AddClient();
  auto alive = [&](double seconds) {
    Run(seconds);
    return client.In([] { return NetworkSceneObject::Spawned->Count(); });
  };
  EXPECT_EQ(alive(0.9), 0);
  // The first wave comes at 1 s and brings the initial 3 plus the usual 2.
  EXPECT_EQ(alive(0.3), 5);
  EXPECT_EQ(alive(5), 7);
  // A wave of 2 would make 9, so it is cut to the one that still fits under 8.
  EXPECT_EQ(alive(5), 8) << "no more";
  host.In([&] {
    // Index 3 is the fourth crate; with three points the turn is back at the first, x = 0.
    EXPECT_NEAR(spawner->AllSpawned[3]->GetTransform()->Position().x, 0, 3) << "in turn";
    spawner->AllSpawned[0]->NetworkDestroy();
  });
  EXPECT_EQ(alive(0.1), 7);
  host.In([&] {
    // Seven are left after the destruction, so one fits and the next call returns an empty list.
    EXPECT_EQ(spawner->Spawn(0).Count(), 1);
    EXPECT_EQ(spawner->Spawn(0).Count(), 0);
    spawner->DestroyAll();
    spawner->SetActivity(false);
  });
  EXPECT_EQ(alive(10), 0);
}

}  // namespace
}  // namespace game
