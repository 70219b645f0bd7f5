/*
 * Lets a host and its clients play whole matches inside one process and compares what each of them
 * ends up with. Every peer has a world of its own, so code about a peer runs inside In, while Run
 * and Frame move time on and let messages travel over a line that can lose, delay or cut them.
 * Results are read in two ways: Everything puts the replicated values into one text that must be
 * equal on all peers, and the trace collects in order what the fighters of one peer lived through.
 */
#include "Fighter.h"
#include "engine/world/Life.h"
#include "engine/world/Resources.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkTime.h"
#include "support/net/TestMatch.h"

namespace net {
namespace {

// The arena brings two networked objects of its own, with ids 1 and 2. The first fighter that a
// test spawns there thus has id 3, which the tests use in Find(3) and in their counts of spawned
// objects.
struct MatchTest : TestMatch {
  MatchTest() : TestMatch("tests/net/content") {}

  // A host that plays in the arena, unless it is dedicated.
  Peer& AddHost(bool isDedicated = false) {
    Peer& host = AddPeer("Arena");
    // A playing host is also its own client and takes index 0 of NetworkServer::Connections, so
    // the first remote client is at index 1. With a dedicated server that client is at index 0.
    host.In([&] { isDedicated ? host.manager->StartServer() : host.manager->StartHost(); });
    return host;
  }

  // Must run on the host, inside In. The copy exists first and is then handed to the server, which
  // announces it to the clients; without an owner it belongs to none of them.
  static Fighter* Spawn(Connection* owner = nullptr, Vector3 position = {}) {
    auto fighter = Clone(Resources::Load<Fighter>("Prefabs/Net/Fighter"), position, Quaternion());
    NetworkServer::Spawn(fighter->GetObject(), owner);
    return fighter;
  }
  // Searches the world of the peer whose In is running, so one id yields each peer's own copy.
  // Null means that this peer has no such object.
  static Fighter* Find(uint32_t id) {
    NetworkIdentity* identity = NetworkIdentity::Find(id);
    return identity ? identity->Get<Fighter>().Get() : nullptr;
  }
  // Taking the trace also empties it, so an expectation sees only what happened since the last
  // call. Tests call it without using the result to drop what their preparations left.
  static std::string TakeTrace() { return std::exchange(*s_Trace, ""); }

  // All that peers share, in words.
  static std::string Everything() {
    std::string text;
    // The texts are compared as a whole, so they match only if Spawned goes through the ids in the
    // same order on each peer. Fighters in children are included, because one identity can carry
    // several.
    for (auto& [id, identity] : *NetworkIdentity::Spawned)
      for (const Ref<Fighter>& fighter : identity->GetAllInChildren<Fighter>()) {
        text += std::to_string(id) + " " + fighter->Name().Str() + " " + fighter->title->Str() + " " +
                std::to_string(fighter->score) + " " + std::to_string(fighter->speed) + " " +
                std::to_string(fighter->place->x);
        for (const Text& skin : fighter->skins) text += " " + skin.Str();
        text += "\n";
      }
    return text;
  }
  // Peer 0 is the measure, so the host must be added first. Changes still under way count as
  // differences, hence the Run before each call.
  void ExpectAllEqual() {
    std::string expected = peers[0].In(&Everything);
    for (size_t i = 1; i < peers.size(); ++i) EXPECT_EQ(peers[i].In(&Everything), expected) << "client " << i;
  }
};

TEST_F(MatchTest, EveryoneHasTheSameObjectsAndValues) {
  Peer& host = AddHost();
  for (int i = 0; i < 4; ++i) AddClient();
  Run(0.2);
  Fighter* fighter = host.In([] {
    Fighter* fighter = Spawn(nullptr, Vector3(1, 2, 3));
    fighter->GetTransform()->SetLocalScale(Vector3(2));
    fighter->score = 5;
    fighter->title = "knight";
    fighter->skins.Add("hat");
    // A second fighter below the same identity: its score has to find the right component on the
    // client, not just the right object.
    fighter->GetTransform()->Child(0)->GetObject()->Get<Fighter>()->score = 8;
    return fighter;
  });
  Run(0.1);
  // Joins from another scene after the values were set, so it has to follow into the arena and
  // learn them from the current state instead of from single changes.
  Peer& late = AddClient("Lobby");
  Run(0.2);
  ExpectAllEqual();
  host.In([&] {
    fighter->score = -9;
    fighter->skins.Add("cape");
    fighter->skins.Remove("hat");
  });
  Run(0.1);
  ExpectAllEqual();

  late.In([&] {
    // The two objects of the arena and the spawned fighter.
    EXPECT_EQ(NetworkIdentity::Spawned->size(), 3u);
    Fighter* copy = Find(fighter->NetId());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetTransform()->Position(), Vector3(1, 2, 3));
    EXPECT_EQ(copy->speed, 7);
    // Hooks see the former value, and the first frame finds the state.
    EXPECT_NE(TakeTrace().find("score:0>5 title:novice>knight first:5 score:5>-9 "), std::string::npos);
    EXPECT_EQ(Scenes::FindObject("Crate")->Get<Fighter>()->NetId(), 1u);
    EXPECT_FALSE(Find(2)->GetObject()->IsActive());
  });
  // Values set on the host itself run no hooks there.
  host.In([] { EXPECT_EQ(TakeTrace().find("score:"), std::string::npos); });
}

TEST_F(MatchTest, OneFrameOfTheHostIsOneOfItsClients) {
  Peer& host = AddHost();
  for (int i = 0; i < 3; ++i) line.Way(AddClient().world) = {.loss = 0.2f, .delay = 0.02f, .jitter = 0.1f};
  // With a fifth of the messages lost, joining takes repeated attempts, so this wait is far longer
  // than on a good line.
  Run(2);
  Fighter* other = host.In([] { return Spawn(); });
  Run(1);
  for (Peer& peer : peers)
    peer.In([] {
      TakeTrace();
      // Marks where each frame begins, so the trace can later be cut into frames.
      Frame::OnBegin->Add([] { *s_Trace += "| "; });
    });
  host.In([&] {
    Fighter* fighter = Spawn();
    fighter->RpcSay("hello");
    fighter->score = 3;
    NetworkServer::Destroy(other->GetObject());
  });
  Run(1);
  for (size_t i = 1; i < peers.size(); ++i)
    peers[i].In([] {
      std::string trace = TakeTrace();
      // Cuts from the creation to the next frame mark. All that the host did in its one frame must
      // lie in this piece, even if the messages arrived separately or had to be repeated.
      size_t from = trace.find("create"), to = trace.find(" |", from);
      ASSERT_NE(from, std::string::npos);
      // The spawn still carries score 0, the call follows, and then the change to 3. The first
      // frame of the new fighter already finds 3, and the last word comes from the other fighter's
      // end.
      EXPECT_EQ(trace.substr(from, to - from), "create score:0>0 title:novice>novice say:hello score:0>3 first:3 end");
    });
}

TEST_F(MatchTest, WhateverEndsAnObjectEndsItForAll) {
  Peer &host = AddHost(), &client = AddClient();
  Run(0.2);
  std::vector<Fighter*> fighters = host.In([] {
    std::vector<Fighter*> fighters;
    for (int i = 0; i < 5; ++i) fighters.push_back(Spawn());
    // Asleep from its first moment on.
    Object* group = NewObject("Group");
    group->SetActive(false);
    auto asleep = Clone(Resources::Load<Fighter>("Prefabs/Net/Fighter"), group);
    NetworkServer::Spawn(asleep->GetObject());
    fighters.push_back(asleep);
    // Makes fighter 2 a child of fighter 1, so that destroying 1 must end both.
    fighters[2]->GetTransform()->SetParent(fighters[1]->GetTransform());
    return fighters;
  });
  Run(0.1);
  // Six fighters and the two objects of the arena.
  EXPECT_EQ(client.In([] { return NetworkIdentity::Spawned->size(); }), 8u);
  client.In(&TakeTrace);
  host.In([&] {
    // DestroyNow acts at once, while Destroy waits. That is why the end of fighter 0 reaches the
    // client ahead of the call made after it, and the other ends come one frame later.
    DestroyNow(Ref(fighters[0]->GetObject()));
    fighters[3]->RpcSay("after");
    Destroy(Ref(fighters[1]->GetObject()));
    Destroy(Ref(fighters[5]->GetObject()->GetTransform()->Parent()->GetObject()));
  });
  Frame();
  EXPECT_EQ(client.In(&TakeTrace), "end say:after ");
  Frame();
  // Fighter 1, its child 2, and the sleeping one, which goes down with its group although the
  // group itself has no network identity.
  EXPECT_EQ(client.In(&TakeTrace), "end end end ");
  EXPECT_EQ(client.In([] { return NetworkIdentity::Spawned->size(); }), 4u);

  // A client may lose its copy by itself.
  client.In([&] { DestroyNow(Ref(Find(fighters[4]->NetId())->GetObject())); });
  // The host does not know that the client's copy is gone and goes on sending for it. The change,
  // the call and the destruction must all pass without effect there, so the one end in the trace
  // is that of the client's own DestroyNow.
  host.In([&] {
    fighters[4]->score = 3;
    fighters[4]->RpcSay("to nobody");
    NetworkServer::Destroy(fighters[4]->GetObject());
  });
  Run(0.1);
  EXPECT_EQ(client.In(&TakeTrace), "end ");
}

TEST_F(MatchTest, ObjectsWorkWithoutANetwork) {
  // The peer is added but neither hosts nor connects.
  Peer& player = AddPeer("Arena");
  player.In([&] {
    Fighter* fighter = Clone(Resources::Load<Fighter>("Prefabs/Net/Fighter"));
    fighter->score = 3;
    fighter->RpcSay("nowhere");
    // Everywhere includes the caller's own side, so it runs even without a network, whereas the
    // plain calls around it reach nobody.
    fighter->RpcSay.Everywhere("here");
    fighter->CmdSay("nowhere");
    EXPECT_EQ(TakeTrace(), "create say:here ");
    // Takes away only the identity; the fighter lives on. Setting a value, asking for the id and
    // destroying through the server must still work, with 0 as the id.
    DestroyNow(Ref(fighter->Identity()));
    fighter->score = 4;
    EXPECT_EQ(fighter->NetId(), 0u);
    NetworkServer::Destroy(fighter->GetObject());
    Frame();
    EXPECT_EQ(TakeTrace(), "end ");
  });
}

TEST_F(MatchTest, CallsRunOnceWhereTheyShould) {
  Peer &host = AddHost(true), &first = AddClient(), &second = AddClient();
  Run(0.2);
  // The host is dedicated, so connection 0 is the first client and becomes the owner.
  uint32_t id = host.In([] { return Spawn(NetworkServer::Connections()[0])->NetId(); });
  Run(0.1);
  // Waits for the calls to travel and then takes all traces, so each step starts from empty ones.
  // A call that ran twice would show up as a repeated word.
  auto expectTraces = [&](const char* atHost, const char* atFirst, const char* atSecond) {
    Run(0.1);
    EXPECT_EQ(host.In(&TakeTrace), atHost);
    EXPECT_EQ(first.In(&TakeTrace), atFirst);
    EXPECT_EQ(second.In(&TakeTrace), atSecond);
  };
  for (Peer& peer : peers) peer.In(&TakeTrace);

  host.In([&] { Find(id)->RpcSay("a"); });
  expectTraces("", "say:a ", "say:a ");
  host.In([&] { Find(id)->RpcSay.Everywhere("b"); });
  expectTraces("say:b ", "say:b ", "say:b ");
  // 70000 does not fit into 16 bits, so a number cut short on the way would be noticed.
  host.In([&] { Find(id)->RpcHit(70000, true); });
  expectTraces("", "hit:70000! ", "hit:70000! ");
  // Reaches the owner alone.
  host.In([&] { Find(id)->TargetRpcReset(); });
  expectTraces("", "reset ", "");
  // The command leaves no trace of its own at the host; what appears is the call by which the host
  // passes the text on to both clients.
  first.In([&] { Find(id)->CmdSay("c"); });
  expectTraces("", "say:c ", "say:c ");

  // Of somebody else, and what only the host may.
  second.In([&] { Find(id)->CmdSay("d"); });
  // Refused on the caller's side already, which leaves the line checked below.
  first.In([&] { Find(id)->RpcSay("e"); });
  expectTraces("", "", "");
  EXPECT_EQ(first.lines.back(), "[Server] function 'RpcSay' called on client");
}

TEST_F(MatchTest, PlayingHostRunsCallsInsideTheCall) {
  Peer &host = AddHost(), &client = AddClient();
  Run(0.2);
  host.In([&] {
    TakeTrace();
    // Connection 0 is the host's own, so the host is both server and owner here.
    Fighter* fighter = Spawn(NetworkServer::Connections()[0]);
    EXPECT_TRUE(fighter->IsLocalPlayer());
    fighter->RpcSay("a");
    fighter->RpcSay.Everywhere("b");
    fighter->TargetRpcReset();
    fighter->CmdSay("c");
    // Taken before any frame has passed: for the playing host each call, even the command, is
    // finished when it returns.
    EXPECT_EQ(TakeTrace(), "create local say:a say:b reset say:c ");
  });
  Run(0.1);
  // The reset is missing because it went to the owner only. The first frame comes after all the
  // calls, as they were made in the same host frame as the spawn.
  client.In([&] { EXPECT_EQ(TakeTrace(), "create score:0>0 title:novice>novice say:a say:b say:c first:0 "); });
}

TEST_F(MatchTest, CallsOnTheWrongSideAreRefused) {
  Peer &host = AddHost(), &client = AddClient();
  Run(0.2);
  host.In([&] { Spawn(NetworkServer::Connections()[1]); });
  Run(0.1);
  // The places of the calls in their class.
  auto call = [](Connection& to, uint8_t place) {
    // Builds the message by hand, because the ordinary functions would refuse to send a call in
    // the wrong direction. The 3 is the id of the fighter spawned above.
    Writer& writer = BeginMessage(WireId("Net.Call"));
    writer.Write<uint32_t>(3);
    writer.Write<uint32_t>(0);
    writer.Write(place);
    to.SendBytes(writer.TakeRent(), true);
  };
  host.ExpectLine("RPC RpcSay called on server.");
  host.ExpectLine("TargetRPC TargetRpcReset called on server.");
  client.ExpectLine("Command CmdSay called on client.");
  client.In([&] {
    call(*NetworkClient::Connection(), 0);
    call(*NetworkClient::Connection(), 2);
    // A place that no call has; unlike for the other two, no line is expected.
    call(*NetworkClient::Connection(), 99);
  });
  host.In([&] { call(*NetworkServer::Connections()[1], 3); });
  Run(0.1);
}

TEST_F(MatchTest, WhatAHostCausesAgainAndAgainIsToldOnce) {
  Peer &host = AddHost(true), &client = AddClient();
  Run(0.2);
  Fighter* fighter = host.In([] { return Spawn(); });
  client.ExpectLine("Some trouble (in RpcSay)");
  client.ExpectLine("Other trouble (in the hook of a replicated value)");
  client.ExpectLine("that can't be read");
  client.lines.clear();
  for (int i = 0; i < 50; ++i) {
    host.In([&] {
      fighter->RpcSay("trouble");
      // The number makes each title a new value. Setting the same text again would be no change,
      // and the hook would run just once.
      fighter->title = "trouble " + ToText(i);
    });
    Frame();
  }
  // Trouble in calls and hooks must not cost the client its connection.
  EXPECT_TRUE(client.In(&NetworkClient::IsConnected));
  // The client refuses a place that is not a number and keeps its former one, so x remains 0.
  host.In([&] { fighter->place = Vector3(NAN, 0, 0); });
  Frame();
  EXPECT_EQ(client.In([&] { return Find(fighter->NetId())->place->x; }), 0);
  // One line for each kind of trouble, although the call and the hook failed 50 times each.
  EXPECT_EQ(client.lines.size(), 3u);
}

TEST_F(MatchTest, ASecondMatchWorksLikeTheFirst) {
  Peer &host = AddPeer("Arena"), &client = AddPeer("Arena");
  std::string notes;
  // Handlers and events are set once, before the first match, and must outlast every stop.
  host.In([&] { NetworkServer::Handle<Note>([&](Connection& from, Note& note) { notes += note.text.Str(); }); });
  client.In([&] { NetworkClient::Handle<Note>([&](Connection& from, Note& note) { notes += note.text.Str(); }); });

  std::string events;
  // Components alive and listeners registered. If a match left one of either behind, the numbers
  // would grow from match to match.
  auto count = [&] { return std::pair(Life::Current->ComponentCount(), NetworkManager::OnServerConnected->Count()); };
  host.In([&] {
    NetworkManager::OnStartServerEvent->Add([&] { events += "server "; });
    NetworkManager::OnStartHostEvent->Add([&] { events += "host "; });
    NetworkManager::OnStartClientEvent->Add([&] { events += "client "; });
    NetworkManager::OnStopServerEvent->Add([&] { events += "-server "; });
    NetworkManager::OnStopHostEvent->Add([&] { events += NetworkServer::IsActive() ? "-host " : "?"; });
    NetworkManager::OnStopClientEvent->Add([&] { events += NetworkClient::IsActive() ? "-client " : "?"; });
    NetworkManager::OnClientDisconnected->Add([&](Connection*) {
      events += NetworkManager::Peer() == PeerType::None ? "gone" : "?";
      // Stops the host again from within its own stop. The events expected below appear only once,
      // so the second call must do nothing.
      host.manager->StopHost();
    });
  });
  client.In([&] { NetworkManager::OnClientDisconnected->Add([&](Connection*) { notes += "."; }); });

  std::pair<int, int> before;
  for (int match = 0; match < 3; ++match) {
    events = notes = "";
    host.In([&] { host.manager->StartHost(); });
    client.In([&] { client.manager->StartClient("localhost:7777"); });
    Run(0.2);
    host.In([&] { Spawn()->score = 4; });
    client.In([&] { NetworkClient::Send(Note("up")); });
    host.In([&] {
      // The host has no client handler for notes, so the copy sent to its own connection leaves no
      // text, and "down" appears once.
      for (Connection* connection : NetworkServer::Connections()) connection->Send(Note("down"));
      NetworkClient::Send(Note("own"));
    });
    Run(0.1);
    ExpectAllEqual();
    EXPECT_EQ(client.In([] { return NetworkIdentity::Spawned->size(); }), 3u);
    // "own" comes first although "up" was sent earlier, since it stays within the host and needs
    // no line.
    EXPECT_EQ(notes, "owndownup");

    host.In([&] { host.manager->StopHost(); });
    Run(0.1);
    EXPECT_EQ(events, "server host client -host -server -client gone");
    EXPECT_EQ(notes, "owndownup.");
    EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::None);
    for (Peer& peer : peers)
      peer.In([] {
        EXPECT_TRUE(NetworkIdentity::Spawned->empty());
        EXPECT_FALSE(Scenes::FindObject("Fighter"));
      });
    // The first match may create things that stay for good, so the numbers are first taken after
    // it and then compared in the later matches.
    if (match == 0) before = host.In(count);
    EXPECT_EQ(host.In(count), before);
  }
}

TEST_F(MatchTest, ACutOffClientPlaysOnAndALostOneIsDropped) {
  Peer &host = AddHost(), &client = AddClient();
  Run(0.2);
  int gone = 0;
  host.In([&] {
    NetworkServer::Spawn(Clone(Resources::Load<Object>("Prefabs/Net/Fighter")), NetworkServer::Connections()[1]);
    // By the time of this event the connection has already let go of the object that the client
    // owned.
    NetworkManager::OnServerDisconnected->Add([&](Connection* connection) {
      EXPECT_FALSE(connection->identity);
      EXPECT_EQ(connection->endReason, EndReason::Lost);
      ++gone;
    });
  });
  client.In([&] {
    NetworkManager::OnClientDisconnected->Add([&](Connection* connection) {
      EXPECT_EQ(connection->endReason, EndReason::Lost);
      ++gone;
    });
  });
  line.Way(client.world).cut = true;
  Run(10);
  host.In([] {
    EXPECT_GT(Clock::Now() - NetworkServer::Connections()[1]->lastMessageTime, 9.5);
    // Set while nothing gets through, so the client must catch up on it once the line is back.
    Find(3)->score = 6;
  });
  line.Way(client.world).cut = false;
  Run(0.6);
  ExpectAllEqual();
  host.In([] { EXPECT_LT(Clock::Now() - NetworkServer::Connections()[1]->lastMessageTime, 0.6); });
  EXPECT_EQ(gone, 0);

  line.Way(client.world).cut = true;
  // Ten seconds of silence were survived and 20.6 are not, so the limit lies between them. Both
  // sides then report the loss once, which makes 2.
  Run(20.6);
  EXPECT_EQ(gone, 2);
  // The host's own connection remains.
  EXPECT_EQ(host.In([] { return NetworkServer::Connections().Count(); }), 1);
}

TEST_F(MatchTest, APlayerCanBeKickedByItsOwnCommand) {
  Peer &host = AddHost(), &client = AddClient();
  Run(0.2);
  host.In([&] { Spawn(NetworkServer::Connections()[1]); });
  Run(0.1);
  host.In(&TakeTrace);
  client.In([&] {
    TakeTrace();
    Find(3)->CmdLeave();
    // Sent right behind the command that ends the connection. The host must no longer run it, so
    // "never" is missing from both traces.
    Find(3)->CmdSay("never");
  });
  Run(0.1);
  EXPECT_EQ(host.In(&TakeTrace), "leave end ");
  EXPECT_EQ(client.In(&TakeTrace), "end ");
  EXPECT_EQ(client.In(&NetworkManager::Peer), PeerType::None);
}

TEST_F(MatchTest, AMinuteOnABadLineEndsInAgreement) {
  Peer& host = AddHost();
  for (int i = 0; i < 5; ++i) line.Way(AddClient().world) = {.loss = 0.2f, .delay = 0.02f, .jitter = 0.1f};
  // A fixed seed makes each run play the same match.
  std::mt19937 random(5);
  std::vector<Ref<Fighter>> fighters;
  auto play = [&] {
    if (random() % 20 == 0) fighters.push_back(Spawn());
    if (fighters.empty()) return;
    // Entries stay in the list after their fighter was destroyed; such a Ref tests as false, and
    // the turn is skipped.
    Ref<Fighter>& fighter = fighters[random() % fighters.size()];
    if (!fighter) return;
    switch (random() % 8) {
      case 0:
        return fighter->skins.Add("skin" + std::to_string(random() % 5));
      case 1:
        // Often there is no "skin1" to remove, which must be harmless on every peer.
        return void(fighter->skins.Remove("skin1"));
      case 2:
        fighter->title = std::to_string(random());
        return;
      case 3:
        fighter->place = Vector3(float(random() % 99), 0, 0);
        return;
      case 4:
        // The list never shrinks, so this counts all fighters ever made, not those alive.
        if (fighters.size() > 6) DestroyNow(Ref(fighter->GetObject()));
        return;
      default:
        fighter->score = fighter->score + 1;
        return fighter->RpcHit(1, false);
    }
  };
  for (int frame = 0; frame < 3000; ++frame) {
    host.In(play);
    Frame();
  }
  // Gives lost messages time to be sent again; without it, the last changes could still be missing
  // somewhere.
  Run(2);
  EXPECT_GT(host.In([] { return NetworkIdentity::Spawned->size(); }), 5u);
  ExpectAllEqual();
}

TEST_F(MatchTest, ClocksAgreeAndNeverGoBack) {
  Peer& host = AddHost();
  // Lets the host's clock run ahead, so a client that merely counted from its own start would be
  // about three seconds off.
  Run(3);
  for (float delay : {0.0f, 0.05f, 0.15f})
    line.Way(AddClient().world) = {.loss = 0.1f, .delay = delay, .jitter = 0.05f};
  std::vector<double> last(peers.size());
  for (int frame = 0; frame < 1500; ++frame) {
    Frame();
    double time = host.In(&NetworkTime::Time);
    for (size_t i = 1; i < peers.size(); ++i) {
      double shown = peers[i].In(&NetworkTime::Time);
      if (frame > 250) EXPECT_NEAR(shown, time, 0.05) << "client " << i << " in frame " << frame;
      // Has to hold much earlier than the exact match above: while a client still adjusts its
      // clock, it may run at another pace but not jump back.
      if (frame > 50) EXPECT_GE(shown, last[i]);
      last[i] = shown;
    }
  }
  // In milliseconds, for the client with the longest delay: two ways of 150 make 300, and jitter
  // and waiting for frames bring the rest.
  EXPECT_NEAR(peers[3].In(&NetworkTime::GetAvgPing), 370, 40);
  EXPECT_EQ(host.In(&NetworkTime::GetAvgPing), 0);
}

TEST_F(MatchTest, ClientsFollowIntoTheNextScene) {
  Peer &host = AddHost(), &client = AddClient("Lobby");
  Run(0.2);
  Fighter* kept = host.In([] {
    Spawn();
    Fighter* kept = Spawn();
    kept->title = "kept";
    // Only this fighter survives the change of scene. The other one and the arena's two objects
    // go, which leaves the single object counted below.
    KeepAcrossScenes(kept->GetObject());
    return kept;
  });
  Run(0.1);
  host.In([&] { host.manager->ServerChangeScene("Lobby"); });
  Run(0.2);
  client.In([&] {
    EXPECT_EQ(Scenes::ActiveName(), "Lobby");
    EXPECT_EQ(NetworkIdentity::Spawned->size(), 1u);
    EXPECT_EQ(Find(kept->NetId())->title, "kept");
  });
  host.In([&] { host.manager->ServerChangeScene("Arena"); });
  Run(0.2);
  ExpectAllEqual();
  // The two objects of the arena are there again, together with the kept fighter.
  EXPECT_EQ(client.In([] { return NetworkIdentity::Spawned->size(); }), 3u);
}

}  // namespace
}  // namespace net
