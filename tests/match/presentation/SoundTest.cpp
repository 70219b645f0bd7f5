/*
 * Plays matches, sounds and scenes on a host and its clients and checks what can be heard or felt.
 * Most tests go through Heard, which looks at the playing sources of one peer and names them by
 * the sound preset, or through Volume, which asks the host for the loudest sound of a kind. Tests
 * that need fighters call AddHeroes first, as ann is null until then. Time has to run between two
 * sounds, because only what is playing at that moment counts.
 */
#include <set>

#include "BrawlStage.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/Input.h"
#include "foundation/core/SceneTools.h"
#include "match/net/NetworkedSFX.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/NetworkedVFX.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "match/rules/arena/vehicles/PathFollowerTrack.h"
#include "support/net/Hex.h"
#include "ui/sound/SoundIdentityPreset.h"
#include "ui/sound/SoundManager.h"
#include "ui/widgets/UIVibration.h"

namespace game {
namespace {

struct MatchSoundTest : BrawlStage {
  MatchSoundTest() : BrawlStage(320, 180) {}

  void AddHeroes() {
    Join("bob");
    Join("cid");
    Run(0.5);
    ann = &AddHero("ann", 1, {-2, 0, 0}, 90);
    AddHero("bob", 2, {2, 0, 0}, -90);
    AddHero("cid", 1, {0, 0, 1}, -90);
    Run(1);
  }

  // What plays at a peer, by its group, with the share of the clip's own volume.
  static std::map<std::string, float> Heard(Peer& peer) {
    return peer.In([] {
      // If several sources play the same sound, the one found last sets its volume.
      std::map<std::string, float> heard;
      Ref<SoundIdentityPreset> names = SoundIdentityPreset::Inst();
      for (const auto& source : Scenes::FindAll<SoundSource>())
        if (source->IsPlaying())
          for (const SoundIdentity& identity : names->identities)
            if (identity.m_id == source->ClipId()) heard[identity.m_name.Str()] = source->Source()->Volume();
      return heard;
    });
  }
  // The loudest whose name begins so; 0 for silence.
  float Volume(std::string_view name) {
    // By prefix, so "Punch" does not take in "HeavyPunch", and the light and the heavy sounds can
    // be checked apart.
    float volume = 0;
    for (const auto& [sound, loud] : Heard(host))
      if (sound.starts_with(name)) volume = std::max(volume, loud);
    return volume;
  }

  Hero* ann = nullptr;
};

TEST_F(MatchSoundTest, HitsAreHeardByTheirWeight) {
  AddHeroes();
  struct {
    const char *from, *to;
    DamageType type;
    DamageFlags flags;
    // Expected volumes: 1 where ann deals or takes the blow, 0.35 where bob and cid fight each
    // other, 0 for a sound that must not play. Fire makes neither.
    float light, heavy;
  } kCases[] = {
      {"ann", "bob", DamageType::LeftPunch, DamageFlags::None, 1, 0},
      {"bob", "cid", DamageType::LeftPunch, DamageFlags::None, 0.35f, 0},
      {"bob", "ann", DamageType::Projectile, DamageFlags::None, 1, 0},
      {"bob", "ann", DamageType::LeftPunch, DamageFlags::PowerPunch, 0, 1},
      {"cid", "bob", DamageType::RightKick, DamageFlags::None, 0, 0.35f},
      {"ann", "bob", DamageType::Fire, DamageFlags::None, 0, 0},
  };
  for (const auto& hit : kCases) {
    Hit(hit.from, hit.to, hit.type, hit.flags);
    EXPECT_NEAR(Volume("Punch"), hit.light, 0.01f) << hit.from << EnumText(hit.type);
    EXPECT_NEAR(Volume("HeavyPunch"), hit.heavy, 0.01f) << hit.from << EnumText(hit.type);
    // Lets the sound run out, or the next case would still hear this one.
    Run(1.5);
  }
  host.In([&] { Record(host, "bob")->Character()->SetHealthState(HealthState::Unconscious); });
  Hit("ann", "bob", DamageType::LeftPunch);
  EXPECT_EQ(Volume("Punch"), 0);
}

TEST_F(MatchSoundTest, OwnSwingsWhooshWhenTheHostHasAnswered) {
  AddHeroes();
  host.In([] { Input::PressKey(Key('l')); });
  // The key alone makes no sound: it is still silent after 0.08 seconds and audible by 0.14.
  Run(0.08);
  EXPECT_EQ(Volume("Whoosh"), 0);
  Run(0.06);
  EXPECT_GT(Volume("Whoosh"), 0);
}

TEST_F(MatchSoundTest, ADrawnFistTicksEverHigher) {
  AddHeroes();
  // Sorted and without duplicates: its size counts the steps, its first element is the lowest
  // pitch and its last the highest.
  std::set<float> pitches;
  auto listen = [&](bool on) {
    host.In([&] { NetworkedVFX::OnPowerPunchChange->Raise(ann, on, Side::Left); });
    for (int i = 0; i < 50; ++i) {
      Frame();
      host.In([&] {
        for (const auto& source : Scenes::FindAll<SoundSource>())
          if (source->IsPlaying() && source->Source()->Clip()->Name() == "Draw")
            pitches.insert(source->Source()->Pitch());
      });
    }
  };
  listen(true);
  EXPECT_GE(pitches.size(), 5);
  EXPECT_NEAR(*pitches.begin(), 0.7f, 0.01f);
  EXPECT_GT(*pitches.rbegin(), 0.99f);
  Run(0.2);
  // The pitches of the drawn fist must go, as the next round has to show that letting go adds
  // none.
  pitches.clear();
  listen(false);
  EXPECT_TRUE(pitches.empty());
}

TEST_F(MatchSoundTest, PropsAreHeardLandingAndTheBallBounces) {
  Run(5.5);
  for (auto [name, sound] : {std::pair("Crate", "PropDrop"), {"Barrel", "PropDrop"}, {"Ball", "BallBounce"}}) {
    Object* prop = host.In([&] {
      Object* made =
          Clone(Resources::Load<Object>(Text("Prefabs/Props/") + name), kMiddle + Vector3(0, 3, 0), Quaternion());
      net::NetworkServer::Spawn(made);
      return made;
    });
    // The height counts only from the first sound on. The prop starts 3 above the middle, so its
    // fall would otherwise pass for a rebound.
    bool isHeard = false;
    float rebound = 0;
    for (int i = 0; i < 60; ++i) {
      Frame();
      isHeard |= Heard(host).contains(sound);
      if (isHeard) rebound = std::max(rebound, host.In([&] { return prop->GetTransform()->Position().y; }));
    }
    EXPECT_TRUE(isHeard) << name;
    EXPECT_EQ(rebound > 0.8f, name == std::string("Ball")) << name << " " << rebound;
    // Crate and Barrel share one sound, so the first must be gone and silent before the second
    // drops.
    host.In([&] { net::NetworkServer::Destroy(prop); });
    Run(1);
  }
}

TEST_F(MatchSoundTest, MusicHurriesAndEndsWithTheMatch) {
  Run(0.5);
  host.In([] {
    ModeManagerBase& mode = *ModeManagerBase::Inst();
    AudioSource& music = *Tools::FindChild<AudioSource>(SoundManager::Inst().Get(), {"Music"});
    mode.SetMatchStatus(MatchStatus::Active);
    EXPECT_TRUE(music.IsPlaying());
    EXPECT_TRUE(music.Loop()) << "most matches are longer";
    float calm = music.Volume();
    GameplaySfxManager::Inst()->EndGameStarted();
    EXPECT_GT(music.Volume(), 1.2f * calm);
    EXPECT_NEAR(music.Pitch(), 1.1f, 0.001f);
    // At pitch 1.1 the music uses up 1.1 seconds of its clip in each second, so it jumps to where
    // the rest just fills the match. With a clip of 100 seconds and 60 left it goes on from 34. If
    // the clip is shorter than what is needed, it starts from 0.
    EXPECT_NEAR(music.Time(), std::max(0.0, music.Clip()->Length() - 1.1 * mode.MatchTimeLeft()), 0.1);
    auto clip = music.Clip();
    mode.SetMatchStatus(MatchStatus::Finished);
    EXPECT_FALSE(music.IsPlaying() && music.Clip() == clip) << "but perhaps the result's";
  });
}

TEST_F(MatchSoundTest, NoVehicleHumsOnOnceThePlayerHasLeftTheMatch) {
  host.In([&] { host.manager->ServerChangeScene("HelipadRooftop"); });
  // The vehicle belongs to the new scene and can be found only once that has loaded.
  Run(0.5);
  host.In([] {
    auto vehicle = Scenes::Find<NetworkPathFollower>();
    vehicle->Begin(vehicle->paths.First().Get());
  });
  Run(0.5);
  EXPECT_GT(Volume("Rotor"), 0);
  host.ExpectLine("Nobody leads to the menu");
  host.In([&] { host.manager->StopHost(); });  // under the result
  // Asked at once and again later: the hum must stop with the host and must not start anew while
  // the scene winds down.
  EXPECT_EQ(Volume("Rotor"), 0);
  Run(0.5);
  EXPECT_EQ(Volume("Rotor"), 0);
}

TEST_F(MatchSoundTest, TheHostPlaysSoundsOnAllClients) {
  Peer& client = Join("bob");
  Run(0.5);
  std::string sent;
  // Keeps each unreliable message as hex. The bar marks its end, so the searches below match only
  // the last bytes of a message.
  line.tap = [&](World&, World&, net::Channel channel, std::span<const uint8_t> message) {
    if (channel == net::Unreliable) sent += Hex(message) + "|";
  };
  int horn = host.In([] { return SoundIdentityPreset::Inst()->GetIdentity("Whistle")->m_id; });
  host.In([&] { NetworkedSFX::Inst()->Play(horn, {0, 1, 10.5f}); });
  Run(0.1);
  EXPECT_TRUE(sent.find("22 80 82 83|") != sent.npos) << sent;
  for (Peer* peer : {&host, &client}) EXPECT_TRUE(Heard(*peer).contains("Whistle"));
  // The place is sent coarsely: played at (0, 1, 10.5), it is heard at (1.37, 0.98, 9.61).
  client.In([] {
    for (const auto& source : Scenes::FindAll<SoundSource>())
      if (source->IsPlaying()) EXPECT_LT(Distance(source->GetTransform()->Position(), {1.37f, 0.98f, 9.61f}), 0.01f);
  });
  host.In([&] { NetworkedSFX::Inst()->Play(horn, {9999, -9999, 0}); });  // the nearest place that can be said
  Run(0.1);
  // Places out of range are clamped: 9999 ends as FF and -9999 as 00, instead of wrapping round to
  // somewhere else.
  EXPECT_TRUE(sent.find("22 FF 00 80|") != sent.npos) << sent;
  host.ExpectLine("Sound identityId is null");
  host.In([] { NetworkedSFX::Inst()->Play(0); });
}

TEST_F(MatchSoundTest, ThePlayerFeelsWhatConcernsHim) {
  AddHeroes();
  // Compares the count before and after, because the last preset alone could stem from an earlier
  // call. If nothing new was played, the answer is None.
  auto felt = [&](auto happen) {
    return host.In([&] {
      Haptics::Initialize();
      int before = Haptics::Played().Count();
      happen(Record(host, "ann"), Record(host, "bob"));
      return Haptics::Played().Count() > before ? Haptics::Played().Last() : HapticPreset::None;
    });
  };
  auto hit = [&](DamageType type, DamageFlags flags) {
    return felt([=](auto* own, auto* other) {
      ModeEventsBase::RaiseOnLocalPlayerTookDamage({own, other, type, flags, 5});
    });
  };
  auto knockOut = [&](bool won) {
    return felt([=](auto* own, auto* other) {
      // The winner comes first in the event, so won decides whether ann stands there or bob.
      ModeEventsBase::OnPlayerKnockedOut->Raise({won ? own : other, won ? other : own, DamageType::LeftKick});
    });
  };
  EXPECT_EQ(hit(DamageType::LeftPunch, DamageFlags::None), HapticPreset::MediumImpact);
  EXPECT_EQ(hit(DamageType::LeftPunch, DamageFlags::Critical), HapticPreset::HeavyImpact);
  EXPECT_EQ(hit(DamageType::ThrownObject, DamageFlags::None), HapticPreset::HeavyImpact);
  EXPECT_EQ(knockOut(true), HapticPreset::Success);
  EXPECT_EQ(knockOut(false), HapticPreset::Failure);
  // Comes last, as it would silence the checks above.
  host.In([] { UIVibration::SetIsEnabled(false); });
  EXPECT_EQ(knockOut(true), HapticPreset::None);
}

}  // namespace
}  // namespace game
