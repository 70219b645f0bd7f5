#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "match/hero/NetworkPlayerEventTrigger.h"
#include "match/net/NetworkActionTrigger.h"
#include "match/net/NetworkSceneObject.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/net/SpawnPoint.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

struct SceneObjectTest : net::TestMatch {
  SceneObjectTest() : TestMatch("tests/match/content") {}
  Peer& host = AddPeer();

  void SetUp() override {
    host.In([&] { host.manager->StartHost(); });
  }
  // A crate on all peers that does this when it leaves.
  static NetworkSceneObject* Spawn(OutOfRangeAction action) {
    auto* crate = CloneInactive(Resources::Load<NetworkSceneObject>("Prefabs/Match/Crate"));
    crate->onOutOfBounds = action;
    crate->GetObject()->SetActive(true);
    net::NetworkServer::Spawn(crate->GetObject());
    return crate;
  }
  static NetworkSceneObject* On(Peer& peer, uint32_t id) {
    return peer.In([&] { return NetworkSceneObject::Find(id).Get(); });
  }
};

TEST_F(SceneObjectTest, ComesBackOnAllPeers) {
  Peer& client = AddClient();
  Run(0.5);
  NetworkSceneObject* crate = host.In([] { return Spawn(OutOfRangeAction::Reset); });
  uint32_t id = crate->NetId();
  Run(0.1);
  int left = 0;
  host.In([&] {
    crate->OnOutOfBoxTriggered.Add([&](auto*) { ++left; });
    crate->SetInitialState({.position = {0, 5, 0}, .rotation = {0, 90, 0}});
    crate->GetTransform()->SetPosition(crate->boundingBoxMax);  // the border belongs to it
  });
  Run(0.1);
  EXPECT_EQ(left, 0);
  Peer& late = AddClient();
  Run(0.5);
  host.In([&] { crate->GetTransform()->SetPosition(crate->boundingBoxMax + Vector3(0, 0.01f, 0)); });
  Run(0.1);
  EXPECT_EQ(left, 1);
  for (Peer* peer : {&client, &late}) {
    Transform& place = *On(*peer, id)->GetTransform();
    EXPECT_EQ(place.Position(), Vector3(0, 5, 0));
    EXPECT_EQ(place.Rotation(), Euler(0, 90, 0));
  }
}

struct ResetTest : RoofMatch {};

TEST_F(ResetTest, ClientsSeeItJump) {
  Peer &host = Host(""), &client = Join("bob");
  line.Way(host.world) = {.delay = 0.05f, .jitter = 0.05f};
  Run(1);
  Ref<NetworkSceneObject> crate = host.In([] { return Scenes::Find<NetworkSceneObject>(); });
  Vector3 home = crate->GetTransform()->Position(), away(0, 0.3f, -5);
  auto shown = [&] {
    return client.In([&] { return NetworkSceneObject::Find(crate->NetId())->GetTransform()->Position(); });
  };
  for (int i = 0; i < 30; ++i) {
    Vector3 goal = i % 2 ? home : away;
    host.In([&] { i % 2 ? crate->ResetState() : crate->SetState(away, {}, Vector3(1)); });
    for (int frame = 0; frame < 15; ++frame) {
      Frame();
      ASSERT_LT(std::min(Distance(shown(), home), Distance(shown(), away)), 0.3f) << i;
    }
    EXPECT_LT(Distance(shown(), goal), 0.3f) << i;
  }
}

TEST_F(SceneObjectTest, LeavesItsBoxOnce) {
  Peer& client = AddClient();
  Run(0.5);
  struct Case {
    OutOfRangeAction action;
    bool isThere, isActive, isShown;
  };
  const Case cases[] = {{OutOfRangeAction::None, true, true, true},
                        {OutOfRangeAction::RaiseEventOnly, true, true, true},
                        {OutOfRangeAction::Disable, true, false, true},
                        {OutOfRangeAction::Destroy, false, false, false},
                        {OutOfRangeAction::DisableComponents, true, true, false}};
  for (const Case& c : cases) {
    SCOPED_TRACE(EnumText(c.action));
    int left = 0;
    Ref<NetworkSceneObject> crate = host.In([&] { return Ref(Spawn(c.action)); });
    uint32_t id = crate->NetId();
    Run(0.1);
    client.In([&] {  // content tells all peers the same
      NetworkSceneObject& copy = *NetworkSceneObject::Find(id);
      copy.onOutOfBounds = c.action;
      copy.UpdateReferences();
    });
    host.In([&] {
      crate->OnOutOfBoxTriggered.Add([&](auto*) { ++left; });
      crate->GetTransform()->SetPosition({0, -200, 0});
    });
    Run(0.5);
    EXPECT_EQ(left, c.action != OutOfRangeAction::None);
    NetworkSceneObject* shown = On(client, id);
    ASSERT_EQ(bool(shown), c.isThere);
    if (!shown) continue;
    EXPECT_EQ(shown->GetObject()->IsActive(), c.isActive);
    EXPECT_EQ(shown->GetInChildren<Renderer>()->IsEnabled(), c.isShown);
    host.In([&] {
      EXPECT_EQ(crate->GetInChildren<Collider>()->IsEnabled(), c.isShown);
      EXPECT_EQ(crate->Rigid->IsKinematic(), !c.isShown);
      crate->ResetState();
      crate->SetDisableComponents(false);
    });
    Run(0.1);
    EXPECT_TRUE(shown->GetObject()->IsActive() && shown->GetInChildren<Renderer>()->IsEnabled());
  }
}

TEST_F(SceneObjectTest, PointsServeInTurn) {
  host.In([] {
    EXPECT_FALSE((*NetworkSpawnPoint::Provide)(0));
    auto add = [](float x, int id) {
      auto* point = NewObject("Point")->AddComponent<NetworkSpawnPoint>();
      point->applicableIds = {id};
      point->GetTransform()->SetPosition({x, 0, 0});
      return point;
    };
    auto next = [](int id) { return (*NetworkSpawnPoint::Provide)(id)->first.x; };
    add(1, 0);
    add(2, 1);
    NetworkSpawnPoint* last = add(3, 0);
    for (float x : {1, 3, 1}) EXPECT_EQ(next(0), x);
    for (float x : {2, 2}) EXPECT_EQ(next(1), x);
    for (float x : {1, 2, 3}) EXPECT_EQ(next(-1), x);
    next(-1), next(-1);  // the third is next
    DestroyNow(last->GetObject());
    EXPECT_EQ(next(-1), 1);
  });
  host.ExpectLine("Can't find spawn point for id 7 in ");
  host.In([] { EXPECT_FALSE((*NetworkSpawnPoint::Provide)(7)); });
}

TEST_F(SceneObjectTest, TriggersKnowWhatRunsHere) {
  Peer& client = AddClient();
  Run(0.5);
  using Trigger = NetworkActionTrigger;
  struct Case {
    Trigger::Statement statement;
    bool onHost, onClient;  // whether the other object stays
  };
  for (Case c : {Case{Trigger::AlwaysTrue, true, true}, Case{Trigger::IsHeadless, true, true},
                 Case{Trigger::IsServer, false, true}, Case{Trigger::IsClient, false, false},
                 Case{Trigger::Statement(Trigger::IsHeadless | Trigger::IsServer), false, true}})
    for (Peer* peer : {&host, &client})
      peer->In([&] {
        net::NetworkServer::OverrideHeadlessValue(false);
        Object *other = NewObject("Other"), *own = NewObject("Trigger");
        own->SetActive(false);
        auto* trigger = own->AddComponent<Trigger>();
        trigger->statement = c.statement;
        trigger->onTrue = Trigger::Action::Disable;
        trigger->targets = {own, nullptr, other};
        own->SetActive(true);
        EXPECT_EQ(other->IsActive(), peer == &host ? c.onHost : c.onClient) << c.statement;
        EXPECT_EQ(own->IsActive(), other->IsActive());
      });
  // By itself it takes its object from headless servers.
  host.In([] {
    net::NetworkServer::OverrideHeadlessValue(true);
    Ref<Object> sight = NewObject("Sight");
    sight->AddComponent<Trigger>();
    EXPECT_TRUE(sight->IsEnding());
  });
}

struct Bar : Component, IHealthChangeListener, ITeamChangeListener, IHealthStateChangeListener {
  DESCRIBED(Bar, Component)
  std::string story;
  void OnHealthChanded(uint16_t health, int delta) override {
    story += std::to_string(health) + "/" + std::to_string(delta) + " ";
  }
  void OnTeamChanged(uint8_t team) override { story += "team" + std::to_string(team) + " "; }
  void OnHealthStateChanded(HealthState state) override { story += EnumText(state) + " "; }
};
REGISTER(Bar);

struct EventTriggerTest : RoofMatch {};

TEST_F(EventTriggerTest, BarHearsOfItsHeroAlone) {
  Peer &host = Host("ann"), &client = Join("bob");
  Run(0.5);
  auto [ann, bob] = host.In([&] { return std::pair(SpawnHero("ann"), SpawnHero("bob", {3, 0.1f, -4})); });
  host.In([&] { ann->SetHealth(100); });
  Frame();
  Bar* bar = client.In([&, id = ann->NetId()] {
    auto trigger = NetworkCharacter::Find(id)->GetInChildren<NetworkPlayerEventTrigger>();
    Bar* bar = NewObject("Bar")->AddComponent<Bar>();
    trigger->HealthChangeListeners.Add(bar);
    trigger->TeamChangeListeners.Add(bar);
    trigger->HealthStateChangeListeners.Add(bar);
    return bar;
  });
  Run(0.5);
  EXPECT_EQ(std::exchange(bar->story, ""), "100/0 team0 Healthy ");
  host.In([&] {
    ann->SetHealth(80);
    bob->SetHealth(10);
    PlayerData::FindById("ann")->SetTeamID(2);
  });
  Run(0.1);
  EXPECT_EQ(std::exchange(bar->story, ""), "team2 80/-20 ");
  host.In([&] { PlayerData::FindById("bob")->SetTeamID(1); });
  Run(0.1);
  EXPECT_EQ(bar->story, "team2 ") << "friend and foe changed";
}

}  // namespace
}  // namespace game
