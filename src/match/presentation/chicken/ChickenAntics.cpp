/*
 * Each frame turns the distance covered since the last one into a smoothed speed, and speed and
 * height decide whether panic rises or falls. Both set the pace of one stride phase, from which
 * legs, wings and neck are posed together; panic also picks the voice.
 */
#include "match/presentation/chicken/ChickenAntics.h"

#include <numbers>

#include "engine/graphics/Particles.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "match/presentation/chicken/ChickenRendering.h"

namespace game {

REGISTER(ChickenAntics);

void ChickenAntics::OnFirstFrame() {
  m_LastPlace = GetTransform()->Position();
  m_Stride = Random::Float(0, 6);
  m_NextCluck = Clock::Now() + Random::Float(0, 2);
  m_NextSquawk = Clock::Now() + 1;  // it comes out of the air
}

void ChickenAntics::OnEachFrame() {
  const float delta = Clock::Delta();
  // Without time passed there is no speed to divide out, and the last place stays for the next
  // frame.
  if (delta <= 0) return;
  const Vector3 place = GetTransform()->Position();
  m_Speed =
      Lerp(m_Speed, std::min(Length(place - std::exchange(m_LastPlace, place)) / delta, 4.0f), Clock::Share(0.15f));
  const bool isUpset = m_Speed > panicSpeed || !rendering->IsNearGround();
  m_Panic = MoveTowards(m_Panic, isUpset ? 1.0f : 0.0f, 5 * delta);
  // A calm chicken at rest advances 8 radians a second, at speed 1 it is 16, and in full panic 30
  // whatever the speed.
  m_Stride = std::fmod(m_Stride + Lerp(8 + 8 * m_Speed, 30.0f, m_Panic) * delta, 2 * std::numbers::pi_v<float>);
  Pose();
  Cry();
}

void ChickenAntics::Pose() {
  const float swing = std::sin(m_Stride), walks = std::max(Clamp01(m_Speed * 2), m_Panic);
  for (int i = 0; i < 2; ++i) {
    const float side = i == 0 ? -1 : 1;
    legs[i]->SetLocalEulerAngles({side * swing * 55 * walks, 0, 0});
    wings[i]->SetLocalEulerAngles({0, 0, side * m_Panic * (85 + 45 * swing)});
  }
  // Pecking fades out as walking sets in and is gone from speed 0.5, where walks reaches 1.
  const float peck = (1 - walks) * std::max(swing, 0.0f) * 75, nod = walks * swing * 14;
  neck->SetLocalEulerAngles({peck + nod - 22 * m_Panic, 0, 0});
  neck->SetLocalScale(Vector3(1 + 0.3f * m_Panic));
}

void ChickenAntics::Cry() {
  const bool panics = m_Panic > 0.9f;
  // A reference, so the new time lands in the timer of the voice that was heard and the other
  // keeps its own.
  double& next = panics ? m_NextSquawk : m_NextCluck;
  if (Clock::Now() < next) return;
  next = Clock::Now() + (panics ? Random::Float(3, 6) : Random::Float(12, 30));
  (panics ? squawks : clucks).PlayRandom(GetTransform()->Position());
  if (panics) feathers->Play();
}

}  // namespace game
