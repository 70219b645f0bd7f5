#include "engine/audio/AudioSource.h"
#include "engine/base/Json.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Resources.h"
#include "match/net/ClusterManager.h"
#include "match/session/GameNetworkManager.h"
#include "match/session/RuntimeServerOptimizer.h"
#include "models/RoomModel.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/NetworkSettings.h"
#include "services/LocalFleet.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct ClusterTest : TestWorld {
  static WorldSettings With(const char* allocation) {
    WorldSettings settings = Settings();
    settings.arguments = {"-allocate", allocation};
    return settings;
  }
  explicit ClusterTest(const char* allocation = R"({
      "mode": "Race", "scene": "Harbour", "room": {"id": "r1", "mode": "Race"}, "tickets": ["t1"], "users": ["ann", "bob"]})")
      : TestWorld(With(allocation)) {}
};

TEST_F(ClusterTest, KnowsItsMatchBeforeItIsAllocated) {
  Add<ClusterManager>();
  Ref<ClusterManager> cluster = ClusterManager::Inst();
  ASSERT_TRUE(cluster);
  std::string states;
  cluster->AllocationState.OnUpdated.Add([&](AllocationState state, AllocationState) {
    states += EnumText(state) + " ";
    if (state != AllocationState::Allocated) return;
    EXPECT_EQ(cluster->AssignedMode.Value(), "Race");
    EXPECT_EQ(cluster->AssignedScene.Value(), "Harbour");
    EXPECT_EQ(cluster->AssignedRoom.Value()->id, "r1");
    EXPECT_EQ(cluster->AssignedTickets.Value(), (List<Text>{"t1"}));
    EXPECT_EQ(cluster->AssignedUsers.Value(), (List<Text>{"ann", "bob"}));
  });
  cluster->SetReady();
  Run(1);
  EXPECT_NEAR(cluster->AllocationState.ElapsedSinceLastUpdate(), 0.96f, 0.021f);
  cluster->Shutdown();
  Run(0.1);
  EXPECT_EQ(states, "Ready Allocated Shutdown ");
}

TEST_F(ClusterTest, ExistsOnDedicatedServersOnly) {
  net::NetworkServer::OverrideHeadlessValue(false);
  Add<ClusterManager>();
  EXPECT_FALSE(ClusterManager::HasInstanceCheck());
  Add<RuntimeServerOptimizer>();
  EXPECT_FALSE(RuntimeServerOptimizer::HasInstanceCheck());
}

struct FaultyRoomTest : ClusterTest {
  FaultyRoomTest() : ClusterTest(R"({"mode": "Race", "room": {"id": 7}})") {}
};
TEST_F(FaultyRoomTest, IsAllocatedWithoutIt) {
  ExpectLine("id: wanted a text");
  Add<ClusterManager>()->SetReady();
  Run(0.2);
  EXPECT_EQ(ClusterManager::Inst()->AllocationState.Value(), AllocationState::Allocated);
  EXPECT_FALSE(ClusterManager::Inst()->AssignedRoom.Value());
}

struct SessionContentTest : TestWorld {
  static WorldSettings WithContent() {
    WorldSettings settings = Settings();
    settings.content = "content";
    return settings;
  }
  SessionContentTest() : TestWorld(WithContent()) {}
};

TEST_F(SessionContentTest, HasAManagerAndAServer) {
  GameNetworkManager* manager = Clone(Resources::Load<GameNetworkManager>("Prefabs/Network/NetworkManager"));
  EXPECT_EQ(*GameNetworkManager::Inst, manager);
  EXPECT_EQ(manager->sett->serverTickRate, 60);
  Clone(Resources::Load<Object>("Prefabs/Network/Server"));
  EXPECT_TRUE(ClusterManager::HasInstanceCheck());
  EXPECT_TRUE(RuntimeServerOptimizer::HasInstanceCheck());
}

struct RuntimeServerOptimizerTest : TestWorld {
  // Something to see and hear, and the same below it.
  Object* MakeStatue() {
    Object* statue = NewObject("Statue");
    for (Object* object : {statue, NewObject("Active", statue), NewObject("Hidden", statue)}) {
      object->AddComponent<MeshRenderer>();
      object->AddComponent<ParticleSystem>();
      object->AddComponent<AudioSource>();
    }
    statue->GetTransform()->FindChild("Hidden")->GetObject()->SetActive(false);
    return statue;
  }
};

TEST_F(RuntimeServerOptimizerTest, StripsWhatSpawns) {
  auto* optimizer = Add<RuntimeServerOptimizer>();
  Object* statue = MakeStatue();
  auto* identity = statue->AddComponent<net::NetworkIdentity>();
  net::NetworkIdentity::OnSpawned->Raise(identity);
  Frame();
  EXPECT_FALSE(statue->GetInChildren<Renderer>(ActiveOnly));
  EXPECT_FALSE(statue->GetInChildren<AudioSource>(ActiveOnly));
  EXPECT_EQ(statue->GetAllInChildren<Renderer>().Count(), 2);

  ReadMembers(*optimizer, ParseJson(R"({"destroyParticleSystems": false, "destroyAudioSources": false})"));
  Object* other = MakeStatue();
  optimizer->OptimizeGameObject(other);
  Frame();
  EXPECT_EQ(other->GetAllInChildren<MeshRenderer>(ActiveOnly).Count(), 0);
  EXPECT_EQ(other->GetAllInChildren<ParticleSystem>(ActiveOnly).Count(), 2);
  EXPECT_EQ(other->GetAllInChildren<AudioSource>(ActiveOnly).Count(), 2);
}

TEST_F(RuntimeServerOptimizerTest, SwitchesTheClusterOffWhenTheEnvironmentSaysSo) {
  for (const char* value : {"1", "TRUE"}) {
    setenv("CLUSTER_DISABLED", value, 1);
    Object* server = NewObject("Server");
    server->SetActive(false);
    auto* cluster = server->AddComponent<ClusterManager>();
    server->AddComponent<RuntimeServerOptimizer>();
    server->SetActive(true);
    EXPECT_EQ(cluster->IsEnabled(), value == std::string_view("1"));
    DestroyNow(Ref(server));
  }
  unsetenv("CLUSTER_DISABLED");
}

}  // namespace
}  // namespace game
