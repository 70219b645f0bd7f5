/*
 * Checks what a character's numbers look like on the wire and which events each change raises on
 * the host, on a client and on a peer that joins late. Watch hooks listeners to the mode events,
 * and each appends a short word to a story string kept per world. Story hands that string over and
 * leaves it empty, so an expectation covers just what happened since the last reading. Watch has
 * to run inside a peer's own world, before the change it should hear. State turns a behaviour into
 * hex and clears its changes, so the next delta starts afresh.
 */
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputState.h"
#include "support/match/RoofMatch.h"
#include "support/net/Hex.h"

namespace game {
namespace {

PerWorld<std::string> s_Story;

struct NetworkCharacterTest : RoofMatch {
  static void Watch() {
    // Writes the new value and then the signed change. The plus is added by hand because to_string
    // gives a sign to negative numbers only: 50 with a change of 50 becomes "energy:50+50 ".
    auto tell = [](const char* what, auto value, int delta) {
      *s_Story += what + std::to_string(value) + (delta < 0 ? "" : "+") + std::to_string(delta) + " ";
    };
    ModeEventsBase::OnHealthChanged->Add([=](auto*, uint16_t value, int delta) { tell("health:", value, delta); });
    ModeEventsBase::OnEnergyChanged->Add([=](auto*, uint8_t value, int delta) { tell("energy:", value, delta); });
    ModeEventsBase::OnStaminaChanged->Add([=](auto*, uint8_t value, int delta) { tell("stamina:", value, delta); });
    ModeEventsBase::OnHealthStateChange->Add([](auto*, HealthState state) { *s_Story += EnumText(state) + " "; });
    ModeEventsBase::OnIsBeingRevivedChange->Add([](auto*, bool is) { *s_Story += is ? "revive " : "revived "; });
    ModeEventsBase::OnControllerAssigned->Add([](NetworkCharacter* character) {
      *s_Story += "controller:" + std::to_string(character->ControllerID()) + " ";
    });
    ModeEventsBase::OnPlayerTookDamage->Add([](const Hit& hit) {
      *s_Story += Format("{0}>{1}:{2} ", hit.attacker->PlayerID(), hit.victim->PlayerID(), hit.amount).Str();
    });
    ModeEventsBase::OnLocalPlayerTookDamage->Add([](const Hit&) { *s_Story += "own:"; });
  }
  static std::string Story() { return std::exchange(*s_Story, ""); }

  static std::string State(NetworkBehaviour& behaviour, bool full = false) {
    net::Writer writer;
    behaviour.WriteState(writer, full);
    behaviour.ClearChanges();
    return Hex(writer.Bytes());
  }
};

TEST_F(NetworkCharacterTest, SendsWholeNumbersAndKeepsExactOnes) {
  Host("").In([] {
    NetworkCharacter& character = *SpawnHero();
    // Done before Watch so that it stays out of the story, and so that the later rise to the cap
    // shows as 100+100.
    character.SetStamina(0);
    Watch();
    character.SetControllerID(3);
    character.SetEnergy(50);
    character.SetStamina(150);
    character.SetHealth(1234);
    // The full form has no mask in front: 03 is the controller, 32 is 50 energy, 64 is stamina cut
    // from 150 to 100, and D2 04 is 1234 as two bytes, the low one first.
    EXPECT_EQ(State(character, true), "03 32 64 D2 04 00 00");
    EXPECT_EQ(Story(), "controller:3 energy:50+50 stamina:100+100 health:1234+1234 ");
    character.SetEnergy(51);
    // A delta starts with a mask: 02 marks the second field, energy, and 33 is its new value 51.
    EXPECT_EQ(State(character), "02 33");
    EXPECT_EQ(Story(), "energy:51+1 ");
    EXPECT_EQ(character.Stamina(), 100);

    character.SetEnergy(50.5f);  // halves go to the even neighbour
    // This also rounds to 50, so no event follows, yet the host keeps the exact 50.4.
    character.SetEnergy(50.4f);
    EXPECT_EQ(character.Energy(), 50.4f);
    character.SetEnergy(51.5f);
    EXPECT_EQ(Story(), "energy:50-1 energy:52+2 ");
    character.SetHealth(99.5f);
    character.SetHealth(97.6f);
    // The host keeps -3, but the event and the wire get 0, as they have no sign. In the same way
    // 70000 is told as 65535. Each change is counted between the rounded values: 99.5 becomes 100,
    // and 100 - 1234 gives -1134.
    character.SetHealth(-3);
    EXPECT_EQ(character.Health(), -3);
    character.SetHealth(70000);
    EXPECT_EQ(Story(), "health:100-1134 health:98-2 health:0-98 health:65535+65535 ");
  });
}

TEST_F(NetworkCharacterTest, EveryPeerHearsOfEachChange) {
  Peer &host = Host("ann"), &client = Join("bob");
  Run(0.3);
  for (Peer& peer : peers) peer.In(&Watch);
  NetworkCharacter* character = host.In([] { return SpawnHero("bob"); });
  Run(0.1);
  // The host tells events in the order in which its setters ran, the client in the order of the
  // fields in the state. Energy and health are still 0, so neither is heard.
  EXPECT_EQ(host.In(&Story), "stamina:100+100 controller:2 Healthy ");
  EXPECT_EQ(client.In(&Story), "controller:2 stamina:100+100 Healthy ");

  // Each change is made on the host, and both peers must tell the same story. An empty one means
  // silence: 250.1 still rounds to 250, and a second Unconscious changes nothing. Dying also ends
  // a revival, and that is told first.
  std::pair<std::function<void(NetworkCharacter&)>, const char*> changes[] = {
      {[](auto& hero) { hero.SetHealth(250.4f); }, "health:250+250 "},
      {[](auto& hero) { hero.SetHealth(250.1f); }, ""},
      {[](auto& hero) { hero.SetEnergy(40); }, "energy:40+40 "},
      {[](auto& hero) { hero.SetHealthState(HealthState::Unconscious); }, "Unconscious "},
      {[](auto& hero) { hero.SetIsBeingRevived(true); }, "revive "},
      {[](auto& hero) { hero.SetHealthState(HealthState::Unconscious); }, ""},
      {[](auto& hero) { hero.SetHealthState(HealthState::Dead); }, "revived Dead "},
  };
  for (const auto& [change, story] : changes) {
    host.In([&] { change(*character); });
    Run(0.1);
    for (Peer& peer : peers) EXPECT_EQ(peer.In(&Story), story);
  }
  client.In([&] {
    NetworkCharacter& copy = *NetworkCharacter::Spawned->First();
    // The client gets the rounded number; the fraction of 250.1 stays on the host.
    EXPECT_EQ(copy.Health(), 250);
    EXPECT_EQ(copy.HealthState(), HealthState::Dead);
    EXPECT_TRUE(copy.IsControlledLocally());
    EXPECT_EQ(copy.Data()->PlayerID(), "bob");
    // The expected log line is announced before the write that causes it. The client's write is
    // refused and the value stays.
    client.ExpectLine("[SyncVar] Can values can be assigned only on Server Side");
    copy.SetHealth(1);
    EXPECT_EQ(copy.Health(), 250);
  });

  Peer& late = AddPeer("");
  // Listening starts before Connect, because the events of the first full state come with the
  // connection. That story holds the present values, not the steps that led to them.
  late.In([&] {
    Watch();
    LocalPlayerInfo::SetPlayerID("cid");
  });
  Connect(late);
  Run(0.2);
  EXPECT_EQ(late.In(&Story), "controller:2 energy:40+40 stamina:100+100 health:250+250 Dead Dead ");
}

struct HitTest : NetworkCharacterTest, testing::WithParamInterface<const char*> {};
// Runs once with a host who plays as "ann" and once with a host who has no player.
INSTANTIATE_TEST_SUITE_P(Hosts, HitTest, testing::Values("ann", ""));

TEST_P(HitTest, EveryPeerHearsOfItOnce) {
  Peer &host = Host(GetParam()), &attacker = Join("bob"), &victim = Join("cid");
  Run(0.3);
  NetworkCharacter *bob = host.In([] { return SpawnHero("bob"); }), *cid = host.In([] {
    return SpawnHero("cid", {3, 0.1f, -4});
  });
  Run(0.1);
  for (Peer& peer : peers) peer.In(&Watch);
  host.In([&] {
    // With this off, the stories below contain the hit and no energy words.
    bob->Hero()->Status->collectEnergy = false;
    auto& onHit = cid->Hero()->Status->OnDamageReceived;
    // A hit without an attacker is told to nobody, so it is missing from all three stories. In the
    // second, 12.9 is cut to 12, not rounded to 13.
    onHit.Raise(nullptr, DamageInfo::Create({}, DamageType::DeadlyCollider, {}, 50));
    onHit.Raise(bob->Hero().Get(), DamageInfo::Create(bob->Hero(), DamageType::LeftPunch, {}, 12.9f));
  });
  Run(0.1);
  EXPECT_EQ(host.In(&Story), "bob>cid:12 ");
  // The "own:" word comes on the peer of the one who struck, ahead of the general event.
  EXPECT_EQ(attacker.In(&Story), "own:bob>cid:12 ");
  EXPECT_EQ(victim.In(&Story), "bob>cid:12 ");
}

TEST_F(NetworkCharacterTest, HeroLetsGoWhenHeIsNotControlled) {
  Host("").In([] {
    NetworkCharacter& character = *SpawnHero();
    InputState& input = *character.Hero()->Input;
    character.SetControllerEnabled(true);
    input.Horizontal = 1;
    input.Hit.Set(true);
    // Switching control off must also clear the input, or the hero would keep walking and hitting
    // with the last values he got.
    character.SetControllerEnabled(false);
    EXPECT_EQ(input.Horizontal, 0);
    EXPECT_FALSE(input.Hit.State);
  });
}

}  // namespace
}  // namespace game
