/*
 * Follows a player's input from key, stick or mouse over a simulated line to the hero on the host.
 * Each peer is a world of its own, so keys, axes and cameras are set inside In of the peer they
 * belong to, while Run moves the whole match on. The tests lose, delay or cut what the client
 * sends and look at the hero's input on the host, feed the server's input manager by hand, or
 * compare the bytes sent. Messages go out unreliably, so repeats have to make up for lost ones.
 */
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/input/VirtualInput.h"
#include "engine/navigation/Navigation.h"
#include "engine/world/App.h"
#include "engine/world/Frame.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/hero/controls/NetworkSteeringAssist.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/PunchAction.h"
#include "support/match/HeroStage.h"
#include "support/match/RoofMatch.h"
#include "support/net/Hex.h"

namespace game {
namespace {

constexpr float kFloor = 50;  // above all that stands on the roof

// Players who press keys, and their heroes.
struct SteeringTest : RoofMatch {
  static Hero* Spawn(const Text& playerId, Vector3 place) {
    auto* character = SpawnHero(playerId, place);
    character->SetControllerEnabled(true);
    return character->Hero().Get();
  }
  void Hold(Peer& peer, Key key, double seconds) {
    peer.In([&] { Input::PressKey(key); });
    Run(seconds);
    peer.In([&] { Input::ReleaseKey(key); });
  }
  static Vector3 At(Peer& host, Hero* hero) {
    return host.In([&] { return HeroStage::At(*hero); });
  }

  // What a client tells of its player from now on.
  void Listen(Peer& client) {
    // The first two bytes are the wire id, low byte first; what follows them is kept as hex.
    // Messages of other peers or other kinds are passed over.
    line.tap = [&](World& from, World&, net::Channel channel, std::span<const uint8_t> message) {
      if (&from != &client.world || (message[0] | message[1] << 8) != InputMessage::kWireId) return;
      EXPECT_EQ(channel, net::Unreliable);
      told.push_back(Hex(message.subspan(2)));
    };
  }
  // Hands over what was heard and empties the list, so each check sees only the messages since the
  // last call.
  std::vector<std::string> Told() { return std::exchange(told, {}); }
  std::vector<std::string> told;
};

TEST_F(SteeringTest, HeroDoesWhatHisPlayerPresses) {
  Peer &host = Host(""), &client = Join("bob");
  line.Way(client.world) = {.loss = 0.1f, .delay = 0.05f, .jitter = 0.05f};
  Run(1);
  client.In(&ClearRoof);  // without a camera sticks point along the axes
  Hero* hero = host.In([] {
    HeroStage::AddGround({0, kFloor, 0}, {60, 2, 60});
    return Spawn("bob", {0, kFloor + 0.01f, 0});
  });
  int jumps = 0, hits = 0;
  host.In([&] {
    hero->Movement->jumping->jump.OnChanged.Add([&](bool starts) { jumps += starts; });
    Frame::OnStepped->Add([&] { hits += hero->Input->Hit.JustDown(); });
  });
  Run(1.5);

  Vector3 start = At(host, hero);
  Hold(client, Key('w'), 2);
  Run(1);
  Vector3 end = At(host, hero);
  EXPECT_GT(end.z - start.z, 3);
  EXPECT_LT(std::abs(end.x - start.x), 1);
  Run(1);
  EXPECT_LT(Distance(At(host, hero), end), 0.3f) << "he slides on";

  Hold(client, Key::Space, 0.1);
  Run(3);
  EXPECT_EQ(jumps, 1);
  for (int i = 0; i < 100; ++i) {
    // Held for 0, 0.02, 0.04, 0.06 or 0.08 seconds in turn. Told once, a tap would be lost about
    // ten times in a hundred; three copies are all lost about once in a thousand, so 97 hits leave
    // some room.
    Hold(client, Key('j'), i % 5 * 0.02);
    Run(0.3);
  }
  EXPECT_GE(hits, 97) << "short taps count, too";
  Run(3);  // he is out of breath
  int punches = 0;
  host.In([&] { hero->Movement->punching->IsPunching.OnUpdated.Add([&](bool starts) { punches += starts; }); });
  for (int i = 0; i < 3; ++i) {
    Hold(client, Key('j'), 0.1);
    Run(1);
  }
  EXPECT_EQ(punches, 3);

  // His line breaks while he runs: he stops, and goes on when he is heard again.
  client.In([] { Input::PressKey(Key('d')); });
  Run(0.5);
  line.Way(client.world).cut = true;
  Run(2);
  host.In([&] { EXPECT_EQ(hero->Input->Horizontal, 0); });
  line.Way(client.world).cut = false;
  Run(1);
  // No new key press is needed: the client repeats its state, and the first message to get through
  // restores it.
  host.In([&] { EXPECT_EQ(hero->Input->Horizontal, 1); });
}

TEST_F(SteeringTest, TurnsComeInTimeOverABadLine) {
  Peer &host = Host(""), &client = Join("bob");
  Run(0.5);
  client.In(&ClearRoof);
  Hero* hero = host.In([] {
    HeroStage::AddGround({0, kFloor, 0}, {60, 2, 60});
    return Spawn("bob", {0, kFloor + 0.01f, 0});
  });
  Run(0.5);
  line.Way(client.world) = {.loss = 0.2f, .delay = 0.05f};
  int late = 0;
  for (int i = 0; i < 100; ++i) {
    client.In([&] {
      Input::ReleaseKey(Key(i % 2 ? 'a' : 'd'));
      Input::PressKey(Key(i % 2 ? 'd' : 'a'));
    });
    Run(0.2);
    // Even rounds press a and expect -1, odd ones press d and expect 1. With a fifth lost, three
    // copies fail together in 0.2 * 0.2 * 0.2 = 0.008 of the turns, about one in a hundred.
    late += hero->Input->Horizontal != (i % 2 ? 1 : -1);
  }
  EXPECT_LT(late, 5);
}

TEST_F(SteeringTest, WhoIsSilentLetsGo) {
  Peer &host = Host(""), &client = Join("bob");
  Run(0.5);
  line.Way(client.world).cut = true;
  // Lets messages already under way arrive, so that from here on only the input fed by hand
  // reaches the controller.
  Run(0.1);
  InputController& controller = *host.In([] { return ServerInputManager::Controllers->Get(1).Get(); });
  int heard = 0;
  InputMessage run;
  run.VertMove = 1;
  host.In([&] {
    ServerInputManager::OnInputReceived->Add([&](InputController*) { ++heard; });
    ServerInputManager::UpdateClientInput(1, run);
  });
  Run(1);
  EXPECT_EQ(controller.Message.VertMove, 1);
  Run(0.1);
  EXPECT_EQ(controller.Message.VertMove, 0);
  Run(2);
  // The message itself counts once, and 3.1 seconds of silence bring three resets: 1 + 3 = 4.
  EXPECT_EQ(heard, 4) << "once a second";
  host.In([&] {
    controller.skipReset = true;
    ServerInputManager::UpdateClientInput(1, run);
  });
  Run(3);
  EXPECT_EQ(controller.Message.VertMove, 1) << "bots may be silent";
}

TEST_F(SteeringTest, WhoHoldsAButtonStillKeepsItOnABadLine) {
  Peer &host = Host(""), &client = Join("bob");
  Run(0.5);
  client.In([] { Input::PressKey(Key('k')); });
  Run(0.5);
  line.Way(client.world) = {.loss = 0.1f, .delay = 0.06f, .jitter = 0.03f};
  int heard = 0, letGo = 0;
  host.In([&] {
    ServerInputManager::OnInputReceived->Add([&](InputController* bob) {
      ++heard;
      letGo += !bob->Message.HasFlag(PackedInput::Lift);
    });
  });
  Run(60);
  // Two messages a second make 120 in a minute, of which about 108 survive a loss of a tenth. The
  // count also shows that letGo had something to look at.
  EXPECT_GT(heard, 100);
  EXPECT_EQ(letGo, 0);
}

TEST_F(SteeringTest, NextMatchHearsHimToo) {
  Peer &host = Host(""), &client = Join("bob");
  client.In([] { Input::PressKey(Key('w')); });
  // The key pressed above stays down through both rounds, so the second match must learn of it
  // from what the client sends on the new connection.
  for (int match = 0; match < 2; ++match) {
    Run(0.5);
    if (match == 0) client.In(&ClearRoof);
    Hero* hero = host.In([] { return Spawn("bob", {0, kFloor, 0}); });
    Run(0.3);
    EXPECT_EQ(hero->Input->Vertical, 1);
    host.In([&] { host.manager->StopServer(); });
    Run(0.3);
    host.In([&] { host.manager->StartServer(); });
    Connect(client);
  }
}

TEST_F(SteeringTest, TellsChangesAtOnceAndElseLittle) {
  Peer &host = Host(""), &client = Join("bob");
  Listen(client);
  VirtualAxis stick("horizontal"), aim("aim_horizontal");
  VirtualButton aims("aim");
  client.In([&] {
    for (VirtualAxis* axis : {&stick, &aim}) VirtualInput::Register(axis);
    VirtualInput::Register(&aims);
  });
  Run(0.5);
  client.In(&ClearRoof);
  host.In([] { Spawn("bob", {0, kFloor, 0}); });
  Run(0.5);
  Told();
  Run(2);
  // An idle client repeats its state every half second. The first byte holds the buttons, the next
  // two the stick, where 7F is the middle.
  EXPECT_EQ(Told(), std::vector<std::string>(4, "00 7F 7F"));

  // A straight curve makes the sent byte predictable: 127 + 0.5 * 127 = 190.5 is cut to 190, which
  // is BE.
  client.In([&] { (*NetworkPlayer::Local)->Input->analogueEasing = Curve::Linear(0, 0, 1, 1); });
  stick.Value = 0.5f;
  Run(0.1);
  EXPECT_EQ(Told(), std::vector<std::string>(3, "00 BE 7F")) << "or he would run the old way when it is lost";
  stick.Value = 0.54f;
  Run(0.1);
  EXPECT_EQ(Told(), std::vector<std::string>{}) << "a hand is never quite still";
  stick.Value = 0;
  Run(0.1);
  EXPECT_EQ(Told(), std::vector<std::string>(3, "00 7F 7F")) << "or he would run on when it is lost";
  aim.Value = 1;
  client.In([&] { aims.Press(); });
  Run(0.1);
  // While he aims, two more bytes follow for the aim; a full 1 is 254, or FE.
  EXPECT_EQ(Told(), std::vector<std::string>(3, "20 7F 7F FE 7F"));
  client.In([&] {
    // The aim button is let go as the key event comes in, so its end and the whole tap fall into
    // one frame.
    Input::OnKey->Add([&](Key, bool) { aims.Release(); });
    Input::PressKey(Key('j'));  // within one frame
    Input::ReleaseKey(Key('j'));
  });
  Run(0.2);
  // Press and release are told one after the other, three times each, though both happened in one
  // frame.
  EXPECT_EQ(Told(), (std::vector<std::string>{"08 7F 7F", "08 7F 7F", "08 7F 7F", "00 7F 7F", "00 7F 7F", "00 7F 7F"}));
  client.In([] {
    Input::PressKey(Key('j'));
    Input::ReleaseKey(Key('j'));
  });
  for (int i = 1; i <= 10; ++i) {
    stick.Value = 0.1f * float(i);
    Frame();
  }
  auto isHit = [](const std::string& message) { return message.starts_with("08"); };
  EXPECT_EQ(std::ranges::count_if(Told(), isHit), 3) << "a tap ends while the stick still turns";
}

TEST_F(SteeringTest, MouseHitsAndAims) {
  Peer& host = Host("ann");
  Run(0.5);
  host.In(&ClearRoof);
  Hero* hero = host.In([] {
    HeroStage::AddGround({0, kFloor, 0}, {20, 2, 20});
    auto* camera = NewObject("Camera")->AddComponent<Camera>();
    camera->GetTransform()->SetPose({-6, kFloor + 6, 0}, Euler(45, 90, 0));
    return Spawn("ann", {0, kFloor + 0.01f, 0});
  });
  Run(0.5);
  host.In([&] {
    // The spot is 2 along x and -2 along z from the hero, so the aim ratio is -2 / 2 = -1 along
    // the world's axes, however the camera is turned.
    Vector3 there = HeroStage::At(*hero) + Vector3(2, 0, -2);
    Vector3 pointer = Camera::MainOrAny()->WorldToScreen(there);
    Input::MoveTo(0, {pointer.x, pointer.y});
    Input::PressKey(Key::RightMouse);
  });
  Run(0.1);
  EXPECT_TRUE(hero->Input->Aim.State && !hero->Input->Hit.State);
  EXPECT_NEAR(hero->Input->AimVertical / hero->Input->AimHorizontal, -1, 0.05f);
  host.In([] {
    Input::ReleaseKey(Key::RightMouse);
    Input::Press(0, {5, 5});
  });
  Run(0.1);
  EXPECT_TRUE(!hero->Input->Aim.State && hero->Input->Hit.State);
  host.In([] {
    Input::Release(0);
    Input::PressKey(Key::RightMouse);
  });
  Run(0.1);
  EXPECT_TRUE(hero->Input->Aim.State && !hero->Input->Hit.State);
  host.In([] { App::OnFocused->Raise(false); });
  Frame();
  EXPECT_TRUE(host.In([] { return VirtualInput::WasCanceled("aim"); })) << "who leaves the window doesn't shoot";
}

TEST_F(SteeringTest, StickFollowsCameraAndWays) {
  Peer& host = Host("ann");
  Run(0.5);
  host.In(&ClearRoof);
  host.In([&] {
    HeroStage::AddGround({0, kFloor, 0}, {20, 2, 20});
    HeroStage::AddGround({0, kFloor + 3, 2}, {4, 3, 1});  // a wall in front of him
    Navigation::Build();
    Spawn("ann", {1.5f, kFloor + 0.01f, 0.8f});
  });
  VirtualAxis right("horizontal"), ahead("vertical");
  NetworkSteeringAssist* steering = host.In([&] {
    VirtualInput::Register(&right);
    VirtualInput::Register(&ahead);
    return (*NetworkPlayer::Local)->Get<NetworkSteeringAssist>().Get();
  });
  NetworkInput* input = host.In([] { return (*NetworkPlayer::Local)->Input.Get(); });

  ahead.Value = 1;
  Run(0.04);
  EXPECT_EQ(steering->inputDirection, Vector3(0, 0, 1));
  // The wall reaches from x = -2 to 2 and he stands at 1.5, so the near way round it is towards
  // greater x.
  EXPECT_GT(steering->direction.x, 0.3f) << "round the wall";
  EXPECT_NEAR(Length(steering->direction), 1, 1e-3f);
  host.In([&] { input->SteeringAssist = false; });
  Run(0.04);
  EXPECT_EQ(steering->direction, Vector3(0, 0, 1));

  host.In([] {
    auto* camera = NewObject("Camera")->AddComponent<Camera>();
    camera->GetTransform()->SetEulerAngles({38, 90, 0});  // as steep as in a match
  });
  Run(0.04);
  // Flattening a view tilted by 38 degrees leaves only cos 38 = 0.79 of its length; it has to be
  // stretched back to 1.
  EXPECT_NEAR(steering->direction.x, 1, 1e-3f) << "full pace";
  EXPECT_NEAR(steering->direction.z, 0, 1e-3f);
}

}  // namespace
}  // namespace game
