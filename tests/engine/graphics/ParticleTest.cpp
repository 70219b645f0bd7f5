/*
 * Follows particle systems through simulated time and checks how many particles live and whether
 * the system still counts as playing. The expected numbers come from rate, lifetime and duration,
 * with a tolerance of one where a frame's edge may fall either way. A system plays on while
 * particles are left, even after its emission has ended. Playing and stopping also reach the
 * systems below it.
 */
#include "engine/graphics/Particles.h"

#include "engine/graphics/Camera.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"

namespace engine {
namespace {

struct ParticleTest : TestWorld {
  // 1 s of emission, 10 particles a second that live for half a second.
  ParticleSystem* AddSystem(Below parent = {}) {
    ParticleSystem* system = Add<ParticleSystem>("Dust", parent);
    // A system starts by itself when it becomes active, so it is stopped before its settings
    // change.
    system->Stop();
    ParticleSettings& settings = system->Settings();
    settings.duration = 1;
    settings.looping = false;
    settings.startLifetime = 0.5f;
    return system;
  }
};

TEST_F(ParticleTest, PlaysUntilTheLastParticleIsGone) {
  ParticleSystem* system = AddSystem();
  ParticleSystem* child = AddSystem(system);
  system->Play();
  Run(0.9);
  EXPECT_TRUE(child->IsPlaying());
  // After 0.9 s, those from the last 0.5 s are alive: 10 * 0.5 = 5.
  EXPECT_NEAR(system->ParticleCount(), 5, 1);
  Run(0.3);
  EXPECT_TRUE(system->IsPlaying());  // emission is over, its last ones live on
  Run(0.5);
  EXPECT_FALSE(system->IsPlaying());

  system->Play();
  Run(0.5);
  // Without an argument, Stop ends the emission and lets the living particles run out; Stop(true)
  // below removes them at once.
  system->Stop();
  EXPECT_TRUE(system->IsPlaying());
  Run(0.6);
  EXPECT_FALSE(system->IsPlaying());
  EXPECT_FALSE(child->IsPlaying());
  system->Play();
  Run(0.5);
  system->Stop(true);
  EXPECT_FALSE(system->IsPlaying());
  EXPECT_EQ(system->ParticleCount(), 0);
}

TEST_F(ParticleTest, PauseHoldsAndPlayGoesOn) {
  ParticleSystem* system = AddSystem();
  system->Play();
  Run(0.5);
  int count = system->ParticleCount();
  system->Pause();
  EXPECT_FALSE(system->IsPlaying());
  Run(3);
  EXPECT_EQ(system->ParticleCount(), count);
  // Goes on where it was: 0.5 s of emission and 0.5 s of lifetime remain, so it has ended after
  // another 1.1 s. Started afresh, it would still be playing then.
  system->Play();
  Run(0.1);
  EXPECT_TRUE(system->IsPlaying());
  Run(1);
  EXPECT_FALSE(system->IsPlaying());
}

TEST_F(ParticleTest, AJumpOfAnyLengthOnlyFillsIt) {
  ParticleSystem* system = AddSystem();
  system->Settings().ratePerMetre = 10;
  system->Play();
  Frame();
  // At 10 per metre this asks for 1e31 particles, far more than an int can hold, so the number has
  // to be limited before it is converted.
  system->GetTransform()->SetPosition({1e30f, 0, 0});
  Frame();
  EXPECT_EQ(system->ParticleCount(), system->Settings().most);
}

TEST_F(ParticleTest, EmitsInAnyStateWithWhatItIsGiven) {
  ParticleSystem* system = AddSystem();
  system->Emit(3);
  EXPECT_EQ(system->ParticleCount(), 3);
  EXPECT_TRUE(system->IsPlaying());
  system->Stop(true);
  system->GetTransform()->SetPosition({9, 9, 9});
  // The position is in the world and not relative to the system at (9, 9, 9). In 0.2 s the
  // particle moves 10 * 0.2 = 2 along z, from 3 to 5.
  system->Emit({.position = Vector3(1, 2, 3), .velocity = Vector3(0, 0, 10), .size = 0.0f, .lifetime = 5.0f});
  Run(0.2);
  EXPECT_LT(Distance(system->WorldBounds().center, {1, 2, 5}), 0.01f);
}

TEST_F(ParticleTest, StartsAtEachActivationAndKeepsItsOwnSettings) {
  Ref<ParticleEffect> effect = Resources::Load<ParticleEffect>("Effects/Heal");
  Object* object = NewObject("Heal");
  // Kept inactive during the setup, so that activation below is what starts it.
  object->SetActive(false);
  ParticleSystem* system = object->AddComponent<ParticleSystem>();
  EXPECT_EQ(system->Settings().gravity, 0);
  system->effect = effect;
  // Changes the system's own copy of the settings; the effect, which others may share, must keep
  // its rate.
  system->Settings().rate = 50;
  EXPECT_NE(effect->settings.rate, 50);
  object->SetActive(true);
  Run(0.2);
  EXPECT_TRUE(system->IsPlaying());
  EXPECT_NEAR(system->ParticleCount(), 10, 1);
  object->SetActive(false);
  EXPECT_EQ(system->ParticleCount(), 0);
  object->SetActive(true);
  EXPECT_TRUE(system->IsPlaying());
}

TEST_F(ParticleTest, BurstsComeOnceInEachRound) {
  ParticleSystem* system = AddSystem();
  ParticleSettings& settings = system->Settings();
  settings.rate = 0;
  settings.looping = true;
  // Longer than the test runs, so no particle dies and the count is the sum of all bursts.
  settings.startLifetime = 100;
  settings.bursts = {ParticleBurst(), ParticleBurst()};
  settings.bursts[0].count = 5;
  settings.bursts[1].time = 0.5f;
  settings.bursts[1].count = 2;
  system->Play();
  // Rounds last 1 s. By 3.1 s the first burst has come at 0, 1, 2 and 3 and the second at 0.5, 1.5
  // and 2.5: 4 * 5 + 3 * 2 = 26.
  for (auto [seconds, count] : {std::pair(0.4, 5), std::pair(0.3, 7), std::pair(0.4, 12), std::pair(2.0, 26)}) {
    Run(seconds);
    EXPECT_EQ(system->ParticleCount(), count);
  }
}

}  // namespace
}  // namespace engine
