#include <random>

#include "match/arenas/Arenas.h"
#include "match/bots/BotMatch.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputMessage.h"
#include "net/Message.h"
#include "net/RemoteCall.h"
#include "net/Wire.h"

namespace game {
namespace {

using net::Connection, net::NetworkBehaviour, net::NetworkClient, net::NetworkIdentity, net::NetworkServer;

// Somebody who plays the game and keeps to none of its rules. What he can say he learns from the objects and handlers
// of his match, so that he knows whatever is built next.
class Attacker {
 public:
  explicit Attacker(unsigned seed) : m_Dice(seed) {}

  // In the attacker's world: to his host, or to a client.
  void Strike(Connection& victim, const std::vector<uint16_t>& types, int times) {
    while (times-- > 0) switch (m_Dice() % 4) {
        case 0:
          SendType(victim, types[m_Dice() % types.size()]);
          break;
        case 1:
          NetworkServer::IsActive() ? SendSpawn(victim) : SendCall(victim);
          break;
        default:
          SendCall(victim);
      }
  }

 private:
  void SendType(Connection& victim, uint16_t type) {
    net::Writer& message = net::BeginMessage(type);
    WriteAnything(message);
    victim.SendBytes(message.TakeRent(), true);
  }

  // With the numbers that calls and behaviours have by their order.
  void SendCall(Connection& victim) {
    constexpr unsigned kMostCalls = 8;
    Ref<NetworkIdentity> object = PickObject(victim);
    net::Writer& message = net::BeginMessage(net::WireId(net::wire::kCall));
    message.Write(object->netId);
    message.Write(uint32_t(m_Dice() % BehavioursOf(*object).size()));
    message.Write(uint8_t(m_Dice() % kMostCalls));
    WriteAnything(message);
    victim.SendBytes(message.TakeRent(), true);
  }

  // One that the victim knows, or a new one of its kind.
  void SendSpawn(Connection& victim) {
    constexpr uint32_t kNobodys = 50'000;
    Ref<NetworkIdentity> object = PickObject(victim);
    bool isNew = m_Dice() % 4 == 0;
    net::Writer state, message;
    message.Write(net::WireId(net::wire::kSpawn));
    message.Write(isNew ? kNobodys + m_Dice() % 20 : object->netId);
    message.Write(uint8_t(m_Dice() % 2));
    message.Write(uint32_t(0));
    message.Write(object->Path());
    WritePose(message);
    uint32_t place = 0;
    for (const Ref<NetworkBehaviour>& behaviour : BehavioursOf(*object)) {
      state.Clear();
      behaviour->WriteState(state, true);
      std::vector<uint8_t> bytes(state.Bytes().begin(), state.Bytes().end());
      Mutate(bytes);
      message.Write(place++);
      message.WritePacked(bytes.size());
      message.WriteRaw(bytes);
    }
    victim.SendBytes(message.TakeRent(), true);
  }

  // A client may call only for what is his, so that is what he mostly tries.
  Ref<NetworkIdentity> PickObject(const Connection& victim) {
    std::vector<Ref<NetworkIdentity>> objects;
    for (const auto& [id, object] : *NetworkIdentity::Spawned)
      if (object && !BehavioursOf(*object).empty()) objects.push_back(object);
    if (!NetworkServer::IsActive() && m_Dice() % 4)
      std::erase_if(objects, [](const auto& object) { return !object->HasAuthority(); });
    return objects.empty() ? victim.identity : objects[m_Dice() % objects.size()];
  }
  static std::vector<Ref<NetworkBehaviour>> BehavioursOf(const NetworkIdentity& object) {
    std::vector<Ref<NetworkBehaviour>> behaviours;
    for (const Ref<NetworkBehaviour>& behaviour : object.GetAllInChildren<NetworkBehaviour>())
      if (behaviour->Identity() == &object) behaviours.push_back(behaviour);
    return behaviours;
  }

  void WritePose(net::Writer& message) {
    auto number = [&] { return m_Dice() % 8 ? float(m_Dice() % 100) - 50 : kFloats[m_Dice() % std::size(kFloats)]; };
    message.Write(Vector3(number(), number(), number()));
    message.Write(m_Dice() % 2 ? Quaternion() : Quaternion{number(), number(), number(), number()});
    message.Write(m_Dice() % 2 ? Vector3::One() : Vector3(number(), number(), number()));
  }

  // Read as whatever the other end takes it for: numbers that are none or far too large, small ids, texts.
  void WriteAnything(net::Writer& message) {
    constexpr int kLongest = 24;
    int kind = int(m_Dice() % 4);
    float favourite = kFloats[m_Dice() % std::size(kFloats)];
    for (int i = 0; i < kLongest; ++i) switch (kind ? kind : int(m_Dice() % 5)) {
        case 1:
          message.Write(favourite);
          break;
        case 2:
          message.Write(uint8_t(m_Dice() % 80));
          break;
        case 3:
          message.Write(uint8_t(m_Dice()));
          break;
        default:
          message.Write(m_Dice() % 2 ? Text("[{\"a\":-1e999}]") : Text("h_panda"));
      }
  }
  void Mutate(std::vector<uint8_t>& bytes) {
    for (int changes = int(m_Dice() % 4); changes > 0 && !bytes.empty(); --changes) {
      size_t at = m_Dice() % bytes.size();
      if (float number = kFloats[m_Dice() % std::size(kFloats)]; m_Dice() % 2 && at + sizeof(number) <= bytes.size())
        std::memcpy(&bytes[at], &number, sizeof(number));
      else
        bytes[at] = uint8_t(m_Dice());
    }
  }

  static constexpr float kFloats[] = {NAN, INFINITY, -INFINITY, 3e38f, -3e38f, 1e20f, 1e9f, 1e-40f, 0, -1};
  std::mt19937 m_Dice;
};

constexpr const char* kModes[] = {"brawl", "crown", "chicken", "football", "race"};

// Five bots who use their powers all the time, so that all heroes have fought after the last mode. Bob plays, or tries
// to.
struct HostileSeasonTest : BotMatch, testing::WithParamInterface<int> {
  static constexpr int kBots = 5;
  static constexpr double kSeconds = 15;
  static constexpr int kBlows = 8;  // each frame

  void Adapt(GameModeSettings& rules) override {
    BotMatch::Adapt(rules);
    rules.MaxPossibleAIPlayers = kBots;
  }

  HostileSeasonTest() {
    mode = kModes[GetParam()];
    arena = Arenas(mode)[0];
    duration = 1000;
    host = &Host("");
    host->In([&] {
      SceneData::Inst()->selectedGameMode = mode;
      GameplayManager::Inst()->StartDefaultMode();
      const List<Text>& heroes = GD::IDs::HERO_IDS;
      for (int i = 0; i < kBots; ++i) {
        const Text& hero = heroes[(GetParam() * 4 + i) % heroes.Count()];
        GameplayManager::Inst()->SpawnAIData(hero, i < 3 ? "first" : "second", hero, 5, 0);
      }
    });
    bob = &Join("bob");
    bob->In([] { NetworkServer::OverrideHeadlessValue(false); });  // with all that players see
    Run(3);
  }

  // With which error lines a peer may tell of an attack. A fault of the game itself is none of them.
  static void Allow(Peer& peer, std::vector<std::string> parts) {
    peer.In([&] {
      Log::OnLine->Add([&peer, parts](const Text& line, const Text&, Log::Kind kind) {
        if (kind != Log::Kind::Error) return;
        if (std::ranges::any_of(parts, [&](const std::string& part) { return line.Contains(part); }))
          peer.ExpectLine(line);
      });
    });
  }
  void PlayFrame() {
    host->In([] {
      if (Clock::Frames() % 100 == 0)
        for (Hero& hero : *Hero::Spawned) hero.Status->SetEnergy(100);
    });
    bob->In([&] {
      InputMessage input;
      input.HoriMove = Clock::Frames() % 100 < 50 ? 1 : -1;
      if (NetworkClient::IsConnected()) NetworkClient::Send(input, net::Unreliable);
    });
    Frame();
  }
  static void EndureEverything() { *Connection::MostOffences = INT_MAX; }

  Peer* bob;
};
INSTANTIATE_TEST_SUITE_P(Modes, HostileSeasonTest, testing::Range(0, int(std::size(kModes))),
                         [](const auto& info) { return std::string(kModes[info.param]); });

TEST_P(HostileSeasonTest, AClientDisturbsNobody) {
  Allow(*host, {"that can't be read", "Kicking player", "called on server", "Connected PlayerID is Empty"});
  host->In(&EndureEverything);
  host->lines.clear();
  Peer& eve = Join("eve");
  Allow(eve, {""});
  Attacker attacker{unsigned(GetParam())};
  const auto types = host->In(&NetworkServer::HandledTypes);
  for (double left = kSeconds; left > 0; left -= kStep) {
    PlayFrame();
    if (!eve.In(&NetworkClient::IsActive)) Connect(eve);
    eve.In([&] {
      if (NetworkClient::IsConnected() && NetworkPlayer::HasLocal())
        attacker.Strike(*NetworkClient::Connection(), types, kBlows);
    });
  }
  eve.In([&] { eve.manager->StopClient(); });
  Run(0.5);
  EXPECT_TRUE(IsActive());
  EXPECT_TRUE(bob->In(&NetworkClient::IsConnected));
  ASSERT_NE(Record(*host, "bob"), nullptr);
  EXPECT_EQ(Records(*bob), Records(*host));
  host->In([] {
    for (Hero& hero : *Hero::Spawned) EXPECT_TRUE(IsFinite(hero.Body->Pelvis.Position()));
  });
}

TEST_P(HostileSeasonTest, AHostBreaksNoClient) {
  Allow(*bob, {""});
  bob->In(&EndureEverything);
  bob->lines.clear();
  Attacker attacker{unsigned(GetParam())};
  auto types = bob->In(&NetworkClient::HandledTypes);
  for (const char* honest : {net::wire::kScene, net::wire::kEnd}) std::erase(types, net::WireId(honest));
  for (double left = kSeconds; left > 0; left -= kStep) {
    PlayFrame();
    host->In([&] { attacker.Strike(*NetworkServer::Connections().First(), types, kBlows); });
  }
  EXPECT_TRUE(bob->In(&NetworkClient::IsConnected));
  EXPECT_LT(bob->lines.size(), 100u);
  bob->In([&] { bob->manager->StopClient(); });
  Run(1);
}

}  // namespace
}  // namespace game
