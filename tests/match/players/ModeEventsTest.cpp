/*
 * Checks which events of a match reach the peers, how often and in what order: team totals,
 * defeats, revivals and changes of the match's status. Watchers add a short text for each event to
 * a story that each world keeps for itself. Tests act on the host, run some frames where the news
 * has to travel, and compare the stories. Reading a story empties it, so each check sees what came
 * since the one before.
 */
#include "match/hero/Hero.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

PerWorld<std::string> s_Story;
std::string Story() { return std::exchange(*s_Story, ""); }

std::string NameOf(const Ref<PlayerData>& record) { return record ? record->PlayerID().Str() : "nobody"; }

struct ModeEventsTest : RoofMatch {
  static void WatchTeams() {
    // The event passes the new total first, but the story puts the old one first: "2:0>3" is team
    // 2 going from 0 to 3.
    ModeEventsBase::OnTeamScoreChange->Add([](Team* team, float total, float previous) {
      *s_Story += Format("{0}:{1}>{2} ", Teams::GetID(team), previous, total).Str();
    });
  }
  static void WatchDefeats() {
    ModeEventsBase::OnPlayerKnockedOut->Add([](const Hit& hit) {
      *s_Story += NameOf(hit.attacker) + ">" + NameOf(hit.victim) + " " + EnumText(hit.type) + " ";
    });
    ModeEventsBase::OnPlayerKilled->Add([](const Hit&) { *s_Story += "killed "; });
  }
};

TEST_F(ModeEventsTest, TeamsTellOfTheirTotals) {
  Peer &host = Host("ann"), &client = Join("bob");
  Run(0.3);
  for (Peer& peer : peers) peer.In(&WatchTeams);
  // Joining a team is told even when it brings no points, as 0>0.
  host.In([] { PlayerData::FindById("ann")->SetTeamID(1), PlayerData::FindById("bob")->SetTeamID(2); });
  Run(0.1);
  for (Peer& peer : peers) EXPECT_EQ(peer.In(&Story), "1:0>0 2:0>0 ");
  host.In([] { PlayerData::FindById("bob")->SetScore(3); });
  Run(0.1);
  for (Peer& peer : peers) EXPECT_EQ(peer.In(&Story), "2:0>3 ");
  // A change of 0.0005 is too small to be told to the client.
  host.In([] { PlayerData::FindById("bob")->SetScore(3.0005f); });
  Run(0.1);
  EXPECT_EQ(client.In(&Story), "");
}

TEST_F(ModeEventsTest, FirstScoreCountsFromTheTotalBefore) {
  Peer& host = Host("ann");
  Run(0.1);
  host.In([] {
    PlayerData& ann = *PlayerData::FindById("ann");
    ann.SetTeamID(1);
    // The score is set before anyone watches, yet the event is heard, since it comes later, while
    // the frames run. It counts from 0, the total before.
    ann.SetScore(3);
    WatchTeams();
  });
  Run(0.1);
  EXPECT_EQ(host.In(&Story), "1:0>3 ");
}

struct DefeatTest : ModeEventsTest, testing::WithParamInterface<const char*> {};
// Runs with a host who has a name and with one who has none; either must hear of a defeat once,
// just like the clients.
INSTANTIATE_TEST_SUITE_P(Hosts, DefeatTest, testing::Values("ann", ""));

TEST_P(DefeatTest, EveryPeerHearsOfItOnce) {
  Peer &host = Host(GetParam()), &client = Join("bob");
  Join("cid");
  Run(0.3);
  for (Peer& peer : peers) peer.In(&WatchDefeats);
  host.In([] {
    PlayerData &bob = *PlayerData::FindById("bob"), &cid = *PlayerData::FindById("cid");
    Ref<ModeEventsBase> hub = ModeEventsBase::Instance();
    hub->RaiseOnPlayerKnockOut({&bob, &cid, DamageType::Headbutt});
    // A kill without an attacker is told as well.
    hub->RaiseOnPlayerKilled({nullptr, &cid});
  });
  Run(0.1);
  for (Peer& peer : peers) EXPECT_EQ(peer.In(&Story), "bob>cid Headbutt killed ");
  client.ExpectLine("RaiseOnPlayerKnockOut can be called on Server Only!");
  client.In([] {
    PlayerData& bob = *PlayerData::FindById("bob");
    ModeEventsBase::Instance()->RaiseOnPlayerKnockOut({&bob, &bob, DamageType::Magic});
  });
}

TEST_F(ModeEventsTest, ReviverIsTheNearestWhoCan) {
  // Nearest to the fallen are a foe at 0.2 and a teammate without the action at 0.3, so both must
  // be passed over for the friend at 1. At 1.3 a reviver is still within reach.
  struct {
    const char* id;
    float x;
    uint8_t team;
    bool canRevive;
  } heroes[] = {{"fallen", 0, 1, true},
                {"foe", 0.2f, 2, true},
                {"helpless", 0.3f, 1, false},
                {"friend", 1, 1, true},
                {"far", 1.3f, 1, true}};
  Peer& host = Host("");
  std::map<std::string, Ref<NetworkCharacter>> characters;
  host.In([&] {
    ModeEventsBase::OnTeammateRevived->Add([](Hero* reviver, Hero* revived) {
      *s_Story += NameOf(reviver->Character()->Data().Get()) + ">" + NameOf(revived->Character()->Data().Get()) + " ";
    });
    for (const auto& [id, x, team, canRevive] : heroes) {
      auto record = Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData"));
      record->SetPlayerID(id);
      record->SetTeamID(team);
      record->SetIsReady(true);
      if (canRevive) record->ragdollActions.Add("revive_teammates");
      // Created twenty times further apart, the friend at 20 rather than 1, and put in their
      // places after the frames have run.
      auto hero =
          Clone(Resources::Load<NetworkCharacter>("Prefabs/Characters/h_panda"), Vector3(x * 20, 0, 0), Quaternion());
      // Ties the hero to its record, from which the watcher takes the names.
      hero->SetControllerID(record->ControllerID());
      characters[id] = hero;
    }
  });
  Run(0.2);
  host.In([&] {
    for (const auto& hero : heroes) characters[hero.id]->GetTransform()->SetPosition(Vector3(hero.x, 0, 0));
    Ref<NetworkCharacter> fallen = characters["fallen"];
    auto revive = [&](HealthState end) {
      fallen->SetHealthState(HealthState::Unconscious);
      fallen->SetIsBeingRevived(true);
      fallen->SetHealthState(end);
      return Story();
    };
    EXPECT_EQ(revive(HealthState::Healthy), "friend>fallen ");
    EXPECT_EQ(revive(HealthState::Dead), "");
    characters["friend"]->SetHealthState(HealthState::Unconscious);
    EXPECT_EQ(revive(HealthState::Healthy), "far>fallen ");
    // From -0.5 the one called far is 1.8 away and out of reach, and the friend is still
    // unconscious, so nobody is named.
    fallen->GetTransform()->SetPosition(Vector3(-0.5f, 0, 0));
    EXPECT_EQ(revive(HealthState::Healthy), "");
  });
}

TEST_F(ModeEventsTest, MatchIsOverWithItsHub) {
  Peer &host = Host("ann"), &client = Join("bob");
  Run(0.3);
  for (Peer& peer : peers)
    peer.In([] {
      ModeEventsBase::OnMatchStatusChange->Add(
          [](MatchStatus status, MatchStatus old) { *s_Story += EnumText(old) + ">" + EnumText(status) + " "; });
    });
  host.In([] {
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
    // Setting the same status again tells nothing: the stories below hold Preparation>Active once.
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
  });
  Run(0.1);
  client.In([] {
    EXPECT_EQ(ModeManagerBase::Inst()->PrevMatchStatus, MatchStatus::Preparation);
    EXPECT_EQ(ModeManagerBase::Inst()->MatchMaxDuration, 120);
    EXPECT_NEAR(ModeManagerBase::Inst()->MatchTimeLeft(), 120 - 0.1, 0.05);
  });
  host.In([] {
    GameplayManager::Inst()->TerminateGameMode();
    EXPECT_FALSE(ModeManagerBase::HasInstance()) << "the next one can start at once";
    GameplayManager::Inst()->StartDefaultMode();
  });
  Run(0.1);
  // The next mode starts in the same step, so nobody hears of Active ending. The host goes through
  // Idle, while the client hears only of the status that the new match has come to.
  EXPECT_EQ(host.In(&Story), "Preparation>Active None>Idle Idle>Preparation ");
  EXPECT_EQ(client.In(&Story), "Preparation>Active None>Preparation ") << "the last word is the new match's";
  // With no mode to follow, the end itself is told to each peer.
  host.In([] { GameplayManager::Inst()->TerminateGameMode(); });
  Run(0.1);
  for (Peer& peer : peers) EXPECT_EQ(peer.In(&Story), "Preparation>None ");
}

}  // namespace
}  // namespace game
