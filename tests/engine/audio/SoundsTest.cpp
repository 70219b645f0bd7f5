// Nobody hears the sounds of a test, so their samples are measured. Each is left in build/sounds for whoever listens.
#include <fstream>

#include "engine/audio/AudioClip.h"
#include "engine/audio/Synth.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

void WriteWave(const std::string& file, const SoundSamples& sound) {
  std::filesystem::create_directories(std::filesystem::path(file).parent_path());
  std::ofstream out(file, std::ios::binary);
  auto number = [&](uint32_t value, int bytes) { out.write(reinterpret_cast<const char*>(&value), bytes); };
  uint32_t channels = uint32_t(sound.channels), size = uint32_t(sound.values.size() * 2);
  out << "RIFF", number(size + 36, 4), out << "WAVEfmt ", number(16, 4), number(1, 2), number(channels, 2);
  number(kSoundRate, 4), number(kSoundRate * channels * 2, 4), number(channels * 2, 2), number(16, 2);
  out << "data", number(size, 4);
  out.write(reinterpret_cast<const char*>(sound.values.data()), size);
}

struct Measures {
  explicit Measures(const SoundSamples& sound) {
    double sum = 0;
    int turn = (sound.loop ? sound.loop : sound.Frames()) * sound.channels;
    for (int i = 0; i < int(sound.values.size()); ++i) {
      double value = sound.values[size_t(i)] / 32767.0;
      peak = std::max(peak, std::abs(value));
      sum += value;
      if (i >= sound.channels) steepest = std::max(steepest, Step(sound, i - sound.channels, i));
    }
    shift = std::abs(sum) / double(sound.values.size());
    end = std::abs(sound.values.back()) / 32767.0;
    seam = Step(sound, turn - 1, sound.channels - 1);
  }
  static double Step(const SoundSamples& sound, int from, int to) {
    return std::abs(sound.values[size_t(from)] - sound.values[size_t(to)]) / 32767.0;
  }
  double peak = 0, shift = 0, end = 0;
  double steepest = 0, seam = 0;  // between neighbours, and where a loop closes
};

// What ears make of the loudest 400 ms: LUFS, as ITU-R BS.1770 weighs it.
double Loudness(const SoundSamples& sound) {
  struct Filter {
    double b0, b1, b2, a1, a2, one = 0, two = 0;
    double Pass(double in) {
      double out = b0 * in + one;
      one = b1 * in - a1 * out + two;
      two = b2 * in - a2 * out;
      return out;
    }
  };
  constexpr size_t kWindow = kSoundRate * 2 / 5;
  std::vector<double> energy(size_t(sound.Frames()) + kWindow);
  for (int channel = 0; channel < sound.channels; ++channel) {
    Filter head{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Filter bass{1, -2, 1, -1.99004745483398, 0.99007225036621};
    for (int i = 0; i < sound.Frames(); ++i) {
      double heard = bass.Pass(head.Pass(sound.values[size_t(i * sound.channels + channel)] / 32768.0));
      energy[size_t(i)] += heard * heard * 2 / sound.channels;  // one channel is heard on both sides
    }
  }
  double sum = 0, loudest = 1e-9;
  for (size_t i = 0; i < energy.size(); ++i) {
    sum += energy[i] - (i >= kWindow ? energy[i - kWindow] : 0);
    loudest = std::max(loudest, sum / kWindow);
  }
  return 10 * std::log10(loudest) - 0.691;
}

// The order of loudness, in LUFS. A new sound goes into the row that it is most like.
constexpr struct {
  double loudness;
  std::string_view sounds;
} kRows[] = {
    // Explosions, and goals, which are heard at half their volume or little more
    {-10, "Powers/Bomber/Blast1 Powers/Bomber/Blast2 Match/Goal Match/EnemyGoal"},
    // Loops that their sources turn down; music
    {-12.5,
     "Powers/Jetpack/Engine Powers/Shell/Slide Powers/Swim/Swim Powers/UFO/Hover Music/Match Music/Menu "
     "Music/Victory Music/Defeat"},
    // Heavy punches
    {-13, "Fight/HeavyPunch1 Fight/HeavyPunch2"},
    // A legendary prize, a roar, great powers
    {-14,
     "Rewards/Legendary Arena/Roar Powers/Rage/Start Powers/Ice/Crash Powers/Electric/Strike1 "
     "Powers/Electric/Strike2 Powers/Fire/Ignite Powers/Resize/Grow"},
    // "Go", the end, great prizes
    {-15,
     "Match/Go Match/Finished Race/FinishLine Rewards/Epic Rewards/BoxBurst "
     "Menu/ChestOpen Menu/Reward Wheel/Win"},
    // Punches, kicks, the crowd, an own point, powers, dangers
    {-17,
     "Fight/Punch1 Fight/Punch2 Fight/Punch3 Fight/Punch4 Ball/Kick Ball/Crossbar Match/CrowdCheer1 "
     "Match/CrowdCheer2 Match/CrowdCountdown Match/CrowdWon Match/CrowdLost Match/PointDespawn "
     "Match/PowerUp Match/Revived Match/SwooshUp Match/SwooshDown Match/Whistle Race/Checkpoint "
     "Rewards/Rare Wheel/Ready Menu/Purchase Menu/Notice Arena/Chomp Arena/Crumble Arena/DoorClose "
     "Arena/DoorOpen Arena/Horn Arena/Splash Powers/Balloon/Inflate1 Powers/Balloon/Inflate2 "
     "Powers/Balloon/Pop Powers/Balloon/Throw Powers/Bomber/Throw Powers/HealTower/Rise "
     "Powers/HealTower/Sink Powers/Ice/Cracking Powers/Ice/Impact Powers/Ice/Throw "
     "Powers/Invisibility/Appear Powers/Invisibility/Vanish Powers/Mirror/Appear Powers/Mirror/Vanish "
     "Powers/Rage/End Powers/Rage/Infect Powers/Resize/Shrink Powers/Shadow/Appear Powers/Shell/In "
     "Powers/Shell/Out Powers/Shrink/Pop1 Powers/Shrink/Pop2 Powers/SpringPunch/Launch Powers/Swim/Bite "
     "Powers/Swim/Splash1 Powers/Swim/Splash2 Powers/Turret/Unfold Powers/UFO/BeamOn Powers/UFO/Down "
     "Powers/UFO/Up"},
    // Laughs, heavy falls, loops of powers and vehicles
    {-19,
     "Fight/Laugh1 Fight/Laugh2 Fight/LaughDeep1 Fight/LaughDeep2 Fight/LaughHigh1 Fight/LaughHigh2 "
     "Fight/LaughShort Moves/BodyDropHeavy Match/TimeLeft Arena/Rotor Arena/Vehicle Arena/Winch Arena/Zip "
     "Powers/Bomber/Fuse Powers/Electric/Hum Powers/Fire/Roar Powers/Shrink/Ray Powers/Bananagun/Trick "
     "Powers/Fire/Out Powers/Shadow/Vanish Powers/SpringPunch/On Powers/Turret/Fold Powers/UFO/BeamOff "
     "Menu/Coins Rewards/LidFlyOff"},
    // Errors, the last seconds, falls, shots
    {-21,
     "Menu/Error Menu/Open Menu/Back Match/Bleep Match/RevivePop Fight/Charge Moves/BodyDrop "
     "Moves/LandHeavy Powers/Bananagun/Ricochet Powers/Bananagun/Shot1 Powers/Bananagun/Shot2 "
     "Powers/Turret/Shot1 Powers/Turret/Shot2 Wheel/Whirr"},
    // Whooshes, jumps, landings, clicks, chickens, a team-mate's point
    {-22.5,
     "Fight/Whoosh1 Fight/Whoosh2 Fight/Whoosh3 Moves/Jump Moves/Jump2 Moves/Jump3 Moves/DoubleJump "
     "Moves/Land Ball/Bounce Match/PointCollect Match/PointSpawn Menu/Click Menu/Close Menu/Toggle "
     "Menu/Scroll Menu/PieceLands Rewards/Creak Rewards/PresentTap Powers/Bomber/Land "
     "Powers/HealTower/Wave1 Powers/HealTower/Wave2 Chicken/Cluck1 Chicken/Cluck2 Chicken/Squawk1 "
     "Chicken/Squawk2"},
    // The heartbeat, grown steps, ticks
    {-24.5,
     "Match/Danger Moves/StepHeavy Moves/PropDrop Fight/Draw Wheel/Click Wheel/Knock Menu/PieceFlies "
     "Powers/Bananagun/Reload"},
    // Steps, a tired puff, what is heard all the time
    {-28, "Moves/Step1 Moves/Step2 Moves/Afterimage Match/NoStamina Menu/Tick Match/CrowdMurmur Arena/Fire"},
};

std::optional<double> RowOf(const std::string& sound) {
  for (const auto& row : kRows)
    if ((" " + std::string(row.sounds) + " ").find(" " + sound + " ") != std::string::npos) return row.loudness;
  return {};
}

TEST_F(TestWorld, SoundsAreWellMade) {
  int count = 0;
  for (const Text& path : Resources::PathsBelow("Sounds/")) {
    Ref<AudioClip> clip = Resources::Load<AudioClip>(path);
    if (!clip || path.StartsWith("Sounds/Instruments/")) continue;
    SCOPED_TRACE(path.Str());
    SoundSamples sound;
    clip->Plan().Render(sound);
    std::string name = path.Str().substr(7);
    WriteWave("build/sounds/" + name + ".wav", sound);
    Measures measures(sound);
    EXPECT_NEAR(measures.peak, clip->volume, 0.001);
    std::optional<double> row = RowOf(name);
    EXPECT_TRUE(row) << "It belongs into a row of kRows.";
    double loudness = Loudness(sound), change = row.value_or(loudness) - loudness;
    EXPECT_LE(std::abs(change), 3) << "Its volume should be " << clip->volume * std::pow(10, change / 20);
    EXPECT_LT(measures.shift, 0.003);
    if (clip->loopAfter > 0) EXPECT_LT(measures.seam, measures.steepest * 1.1);
    if (clip->loopAfter < clip->Length()) EXPECT_LT(measures.end, 0.003);
    ++count;
  }
  EXPECT_GT(count, 45);
}

// The match's music is set to its last 33 seconds when 30 are left, at a pitch of 1.1. Until then it loops.
TEST_F(TestWorld, MatchMusicEndsWithThePressingPart) {
  Ref<AudioClip> music = Resources::Load<AudioClip>("Sounds/Music/Match");
  int parts = music->order.IndexOf("press");
  EXPECT_EQ(music->order.Count() - parts, 4);
  music->order = List<Text>(music->order.begin(), music->order.begin() + parts);
  EXPECT_DOUBLE_EQ(music->Plan().length, music->Length() - 33);
  EXPECT_EQ(music->Loop(), 90);
}

}  // namespace
}  // namespace engine
