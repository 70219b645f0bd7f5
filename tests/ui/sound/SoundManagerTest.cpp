/*
 * Checks how sounds are named in content, which source plays them, and how actions and triggers
 * time them. A name leads to an identity, the identity to a clip, and the player module looks for
 * a source that serves the clip's group. References, actions and arrays are read from JSON and
 * play through the current SoundManager, so without one they stay silent. Most tests give the
 * manager a few sources of their own, so that it is known which one must play.
 */
#include <set>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Speaker.h"
#include "engine/graphics/Camera.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/sound/SoundIdentityPreset.h"
#include "ui/sound/SoundIdentityReferenceArray.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundTrigger.h"

namespace game {
namespace {

// Reads a value the way content is read, names of sounds and groups included.
template <class T>
T Read(std::string_view json) {
  return FromJson<T>(json);
}

struct SoundTest : TestWorld {
  // A manager whose sources serve the punches; more may be added before it is first used.
  SoundManager* AddManager(int sources) {
    Object* object = NewObject("Sound");
    for (int i = 0; i < sources; ++i) AddSource(object, "Punches");
    auto manager = object->AddComponent<SoundManager>();
    manager->clipContainer = Resources::Load<SoundClipContainer>("Sounds/MatchClips");
    return manager;
  }
  // The AudioSource is added before the SoundSource that plays through it. The group is read as
  // JSON so that it can be given by name.
  static SoundSource* AddSource(Object* parent, const Text& group) {
    Object* object = NewObject("Source", parent);
    object->AddComponent<AudioSource>();
    auto source = object->AddComponent<SoundSource>();
    ReadMembers(*source, ParseJson(R"({"supportedGroups": [")" + group.Str() + "\"]}"));
    return source;
  }
  // The name must be in the catalogue, as the result is used without a check.
  static int IdOf(const Text& name) { return SoundIdentityPreset::Inst()->GetIdentity(name)->m_id; }
};

// Names and ids must be unique, and each sound needs a clip and a source in the real prefab that
// serves its group. The other way round, each clip below Sounds must be used by the catalogue or
// by a prefab, instruments excepted.
TEST_F(SoundTest, CatalogueIsComplete) {
  Ref<SoundIdentityPreset> names = SoundIdentityPreset::Inst();
  Ref<SoundClipContainer> clips = Resources::Load<SoundClipContainer>("Sounds/MatchClips");
  Ref<SoundManager> manager = Clone(Resources::Load<SoundManager>("Prefabs/Services/SoundManager"));
  std::set<Text> heard, sounds;
  std::set<int> ids;
  for (const SoundIdentity& identity : names->identities) {
    SCOPED_TRACE(identity.m_name.Str());
    EXPECT_TRUE(heard.insert(identity.m_name).second);
    EXPECT_TRUE(ids.insert(identity.m_id).second);
    const SoundClip* clip = clips->GetClip(identity.m_id);
    ASSERT_TRUE(clip && clip->clip);
    sounds.insert(clip->clip->Name());
    Ref<SoundSource> source = manager->Player().Play(identity.m_id);
    ASSERT_TRUE(source) << "no source serves its group";
    EXPECT_TRUE(source->IsPlaying());
  }
  std::string templates;  // some play a clip on a source of their own
  // The prefabs are joined into one text, in which a clip's path is then looked for in quotes.
  for (const Text& path : Resources::PathsBelow("Prefabs/")) templates += Resources::Load<TextAsset>(path)->text.Str();
  for (const Text& path : Resources::PathsBelow("Sounds/"))
    if (!path.StartsWith("Sounds/Instruments/") && Resources::Load<AudioClip>(path))
      EXPECT_TRUE(sounds.contains(Resources::Load<AudioClip>(path)->Name()) ||
                  templates.find('"' + path.Str() + '"') != std::string::npos)
          << path.Str();
}

TEST_F(SoundTest, FreeSourceIsTakenFirstThenTheFirstIsInterrupted) {
  SoundPlayerModule& player = AddManager(2)->Player();
  int punch = IdOf("Punch1"), other = IdOf("Punch2");
  Ref<SoundSource> first = player.Play(punch), second = player.Play(punch);
  EXPECT_EQ(first, player.sources[0]);
  EXPECT_EQ(second, player.sources[1]);
  // Both sources are busy, so the first one gives up its punch for the new sound and the second
  // plays on.
  EXPECT_EQ(player.Play(other), first);
  EXPECT_EQ(first->ClipId(), other);
  EXPECT_EQ(second->ClipId(), punch);
  Run(2);
  EXPECT_FALSE(first->IsPlaying());
  // The second is busy again while the first is free, so the first is taken without an
  // interruption.
  second->Play();
  EXPECT_EQ(player.Play(other), first);

  // The sources here serve punches alone, so a sound of another group finds none and null comes
  // back.
  EXPECT_FALSE(player.Play(IdOf("Goal")));
  EXPECT_EQ(lines.back(), "Can't find source that supports group : 4");
  EXPECT_FALSE(player.Play(9999));
  EXPECT_EQ(std::count(lines.begin(), lines.end(), "Item is not defined [9999]"), 2) << "once for each container";
}

TEST_F(SoundTest, OnlyNegativeValuesAreTheClipsOwn) {
  Add<Camera>()->GetTransform()->SetPosition({1, 2, 3});
  SoundPlayerModule& player = AddManager(1)->Player();
  // The clip belongs to the container, so this changes what every later play of Punch1 takes as
  // the clip's own values.
  SoundClip& clip = *const_cast<SoundClip*>(SoundManager::Inst()->clipContainer->GetClip(IdOf("Punch1")));
  clip.volume = 0.5f;
  clip.loop = true;
  SoundIdentityReference punch = Read<SoundIdentityReference>("\"Punch1\"");
  const AudioSource& audio = *player.sources[0]->Source();
  punch.Play();
  EXPECT_EQ(audio.Volume(), 0.5f);
  EXPECT_TRUE(audio.Loop());
  // Without a pitch given, it varies a little around 1, so that repeated punches do not sound
  // alike.
  EXPECT_NEAR(audio.Pitch(), 1, 0.1);
  EXPECT_NE(audio.Pitch(), 1);
  // A sound without a position is placed at the camera.
  EXPECT_EQ(audio.GetTransform()->Position(), Vector3(1, 2, 3));
  // Zero is a value like any other: it silences the sound and is not taken for "not given".
  punch.Play(0, 0, false, Vector3(4, 5, 6));
  EXPECT_EQ(audio.Volume(), 0);
  EXPECT_EQ(audio.Pitch(), 0);
  EXPECT_FALSE(audio.Loop());
  EXPECT_EQ(audio.GetTransform()->Position(), Vector3(4, 5, 6));
  // The factor applies to the clip's own volume: 0.5 × 0.5 = 0.25.
  punch.PlayWithMultipledVolume(0.5f, 2);
  EXPECT_EQ(audio.Volume(), 0.25f);
  EXPECT_EQ(audio.Pitch(), 2);
}

TEST_F(SoundTest, ContentNamesSoundsAndGroups) {
  SoundPlayerModule& player = AddManager(3)->Player();
  // The name of a group stands for any of its sounds, chosen anew at each call.
  auto any = Read<SoundClipAction>("\"Punches\"");
  std::set<int> heard;
  for (int i = 0; i < 30; ++i) {
    any.Invoke();
    heard.insert(player.sources[0]->ClipId());
    // A second is enough for the punch to end, so the first source is free again and each choice
    // can be read from it.
    Run(1);
  }
  EXPECT_EQ(heard.size(), 4);
  any.Invoke();
  any.Stop();
  EXPECT_TRUE(player.sources[0]->IsPlaying()) << "nobody knows which one it was";
  any.PlayWithMultipledVolume(0.5f);
  EXPECT_TRUE(player.sources[1]->IsPlaying());

  // The moments are flags, so two names joined by a bar give 2 + 4 = 6. The group is not written
  // here and comes from the sound.
  auto action = Read<SoundClipActionExtended>(
      R"({"sound": "Punch2", "action": "Stop", "delay": 0.5, "invokeOn": "OnEnabled|OnDisabled"})");
  EXPECT_EQ(action.identityId, IdOf("Punch2"));
  EXPECT_EQ(action.groupId, 7);
  EXPECT_EQ(action.action, ClipAction::Stop);
  EXPECT_EQ(action.delay, 0.5f);
  EXPECT_EQ(int(action.invokeOn), 6);
  EXPECT_EQ(Read<SoundIdentityReferenceArray>(R"(["Punch1", "Punch3"])").sounds[1].identityId, IdOf("Punch3"));
  // A misspelt sound or member is refused when it is read, and does not turn into silence later.
  EXPECT_THROW(Read<SoundClipAction>("\"Punsh\""), FormatFault);
  EXPECT_THROW(Read<SoundClipAction>(R"({"sound": "Punch1", "dealy": 1})"), FormatFault);
}

TEST_F(SoundTest, ArraysPlayWhatTheyHold) {
  SoundPlayerModule& player = AddManager(2)->Player();
  auto punches = Read<SoundIdentityReferenceArray>(R"(["Punch1", "Punch2"])");
  EXPECT_EQ(punches.PlayRandom(Vector3(1))->GetTransform()->Position(), Vector3(1));
  punches.Stop();
  punches.PlayAll();
  EXPECT_TRUE(player.sources[0]->IsPlaying() && player.sources[1]->IsPlaying());
  punches.Pause();
  EXPECT_FALSE(player.sources[0]->IsPlaying() || player.sources[1]->IsPlaying());
  ExpectLine("Invalid sound index 2");
  // Two sounds have the indices 0 and 1, so 2 is logged and gives null.
  EXPECT_FALSE(punches.Play(2));
  EXPECT_FALSE(SoundIdentityReferenceArray().PlayRandom());
}

TEST_F(SoundTest, OnlyTheWorldsSoundsFadeWithDistance) {
  Speaker::Current->Record();
  Camera* camera = Add<Camera>();
  SoundPlayerModule& player = Clone(Resources::Load<SoundManager>("Prefabs/Services/SoundManager"))->Player();
  // Returns the loudest sample while the sound plays at the given distance. The second before it
  // lets the previous sound fade, and only samples recorded after that mark are compared.
  auto loudness = [&](const Text& name, float distance) {
    Run(1);
    size_t from = Speaker::Current->Recorded().size();
    player.Play(IdOf(name), 0.5f, 1, false, Vector3());
    camera->GetTransform()->SetPosition({0, 0, -distance});
    Run(1);
    float loudest = 0;
    for (float value : std::span(Speaker::Current->Recorded()).subspan(from))
      loudest = std::max(loudest, std::abs(value));
    return loudest;
  };
  EXPECT_GT(loudness("Click", 0), 0.2f);
  // The sound of a button is as loud from afar as from near. The ball keeps its full loudness up
  // to 10 and has a quarter of it at 52.
  EXPECT_NEAR(loudness("Click", 100), loudness("Click", 0), 0.01f);
  EXPECT_NEAR(loudness("BallKick", 10), loudness("BallKick", 0), 0.01f);
  EXPECT_NEAR(loudness("BallKick", 52), loudness("BallKick", 0) / 4, 0.01f);
}

TEST_F(SoundTest, WhatMattersIsHeardThroughTheRest) {
  SoundPlayerModule& player = Clone(Resources::Load<SoundManager>("Prefabs/Services/SoundManager"))->Player();
  const AudioMixer& mixer = *player.sources[0]->Source()->mixer;
  std::map<const char*, Ref<SoundSource>> great;
  for (const char* name : {"Goal", "TimeLeft", "HeavyPunch1", "Punch1"}) great[name] = player.Play(IdOf(name));
  Run(0.1);
  // The great sounds press the music down by about 4 decibels, as 10^(-4/20) is 0.63, and it comes
  // back once they are over.
  EXPECT_NEAR(mixer.Gain("Music Volume"), 0.63f, 0.01f);
  // Eighty lesser sounds are far more than can play at once, and none of them may take a source
  // from the four that matter.
  for (const char* name :
       {"Draw", "NoStamina", "Danger", "Afterimage", "Whoosh1", "Laugh1", "FireIgnite", "PointCollect"})
    for (int i = 0; i < 10; ++i) player.Play(IdOf(name));
  for (const auto& [name, source] : great) EXPECT_TRUE(source->IsPlaying() && source->ClipId() == IdOf(name)) << name;
  Run(2);
  EXPECT_EQ(mixer.Gain("Music Volume"), 1);
}

struct ActionTest : SoundTest {
  // With a single source, whatever an action plays is heard here.
  SoundSource& source = *AddManager(1)->Player().sources[0];

  // The frames, a tenth of a second each, in which the sound began.
  std::vector<int> Beats(int frames, FunctionRef<void(int)> before) {
    std::vector<int> beats;
    for (int i = 0; i < frames; ++i) {
      // Stopped before every frame, the source can only be playing afterwards if the sound began
      // in that frame. Frame i ends at (i + 1) tenths, so a delay of 0.5 shows as 5.
      source.Stop();
      before(i);
      world.Frame(0.1);
      if (source.IsPlaying()) beats.push_back(i + 1);
    }
    return beats;
  }
};

TEST_F(ActionTest, RepeatsInItsRhythmUntilItIsInvokedAgain) {
  auto action = Read<SoundClipEnhancedAction>(R"({"sound": "Punch1", "delay": 0.5, "repeats": 3})");
  // Invokes the action just before the frames given, counted from 0.
  auto invokeAt = [&](std::set<int> frames) {
    return Beats(20, [&](int i) {
      if (frames.contains(i)) action.Invoke();
    });
  };
  EXPECT_EQ(invokeAt({0}), (std::vector{5, 10, 15}));
  // The second call, 0.7 seconds in, drops the beats still to come and counts anew: 7 + 5 = 12,
  // then 17. The third would be 22, beyond the twenty frames watched.
  EXPECT_EQ(invokeAt({0, 7}), (std::vector{5, 12, 17}));
  // Lets that last beat pass before the settings change.
  Run(2);
  action.repeats = 0;
  // No repeats and a delay play nothing, whereas no repeats without a delay play once, as the next
  // check shows.
  EXPECT_EQ(invokeAt({0}), std::vector<int>());
  action.delay = 0;
  EXPECT_EQ(invokeAt({0}), std::vector{1});
  action.repeats = 3;
  // Without a delay the repeats follow each other frame by frame.
  EXPECT_EQ(invokeAt({0}), (std::vector{1, 2, 3}));
}

TEST_F(ActionTest, StopsByItselfAfterTheLatestPlay) {
  auto action = Read<SoundClipEnhancedAction>(
      R"({"sound": "Punch1", "overrideLoop": true, "loop": true, "autoStop": true, "stopAfterDelay": 1})");
  action.Invoke();
  Run(0.7);
  action.Invoke();
  // 1.6 seconds after the first call, but 0.9 after the second: the stop is counted from the
  // latest play.
  Run(0.9);
  EXPECT_TRUE(source.IsPlaying());
  Run(0.2);
  EXPECT_FALSE(source.IsPlaying());
  action.Invoke();
  Run(0.5);
  action.Stop();
  // Played directly, past the action. The stop due one second after the last call would cut it off
  // if Stop had not cancelled it.
  source.Play();
  Run(1);
  EXPECT_TRUE(source.IsPlaying()) << "stopping it took the pending stop back";
}

TEST_F(ActionTest, TriggersSoundAtTheMomentsOfTheirObject) {
  Object* object = NewObject("Door");
  // Switched off first, so that the trigger has its actions before the object is enabled.
  object->SetActive(false);
  auto trigger = object->AddComponent<SoundTrigger>();
  trigger->soundClipActions = Read<List<SoundClipActionExtended>>(R"([
      {"sound": "Punch1", "invokeOn": "OnEnabled|OnDisabled"},
      {"sound": "Punch2", "invokeOn": "OnStart"},
      {"sound": "Punch3", "invokeOn": "OnDestroying", "delay": 0.3}])");
  std::vector<int> heard;
  // Notes the sound and silences it, so that each moment is heard by itself.
  auto listen = [&] {
    if (source.IsPlaying()) heard.push_back(source.ClipId());
    source.Stop();
  };
  object->SetActive(true);
  listen();
  Frame();
  listen();
  object->SetActive(false);
  listen();
  // The object is disabled already, so only OnDestroying is left. Its sound waits 0.3 seconds and
  // must still play when the object is gone, and for that reason the listen right after it hears
  // nothing.
  DestroyNow(object);
  listen();
  Run(0.32);
  listen();
  EXPECT_EQ(heard, (std::vector{IdOf("Punch1"), IdOf("Punch2"), IdOf("Punch1"), IdOf("Punch3")}));
}

TEST_F(TestWorld, WithoutAManagerSoundsAreSilent) {
  auto punch = Read<SoundClipAction>("\"Punch1\"");
  punch.Invoke();
  punch.PlayWithMultipledVolume(0.5f);
  punch.Pause();
  punch.Stop();
  EXPECT_FALSE(Read<SoundIdentityReferenceArray>(R"(["Punch1"])").PlayRandom());
}

}  // namespace
}  // namespace game
