/*
 * Moves a body of 14 bones on the server in smooth waves and remembers each frame's pose by the
 * network's local time, so that a test can ask for the pose of an earlier moment. Creation makes
 * the bones and hands them to the NetworkTransform beside it; each frame then moves them and adds
 * to the history that At reads. Without an active server the frame step does nothing.
 */
#include "match/net/sync/Dancer.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(Dancer);

void Dancer::OnCreate() {
  CompressionSettings turn(CompressionMethod::ToShort, 0, 360);
  Transform* parent = GetTransform();
  for (int i = 0; i < kBones; ++i) {
    TransformSpace space = i == 0 ? TransformSpace::Global : TransformSpace::Local;
    auto bone = Shared<TransformSynchSettings>::Make(NewObject("Bone", parent)->GetTransform(), space, space);
    // The bones hang in a chain of groups: 1 to 5 under bone 0, 6 to 10 under 5, 11 to 13 under
    // 10.
    if (i % 5 == 0) parent = bone->target.Get();
    bone->interpolationBackTime = 0.02f;
    bone->extrapolateLimitTime = 0.3f;
    bone->rotXCompress = bone->rotYCompress = bone->rotZCompress = turn;
    bone->rotationThreshold = i == 0 ? 0.3f : 0.5f;
    if (i > 0) bone->positionSynchMode = PositionSyncMode::NONE;
    bone->Validate();
    m_Bones.Add(bone);
  }
  Get<NetworkTransform>()->targets = m_Bones;
}

void Dancer::OnEachFrame() {
  if (!net::NetworkServer::IsActive()) return;
  if (!isResting) m_Beat += Clock::Delta();
  auto wave = [this](double rate, int shift) { return float(std::sin(m_Beat * rate * 2 * kPi + shift)); };
  m_Bones[0]->SetPosition({5 * wave(0.1, 0), 1 + 0.1f * wave(0.7, 0), 5 * wave(0.1, 2)});
  for (int i = 0; i < kBones; ++i)
    m_Bones[i]->SetRotation(
        Euler(30 * wave(0.5, i), 15 * wave(0.3, 2 * i) + (i == 0 ? 40 * float(m_Beat) : 0), 10 * wave(0.4, 3 * i)));
  m_History[net::NetworkTime::LocalTime()] = Now();
}

Dancer::Pose Dancer::Now() const {
  Pose pose{m_Bones[0]->Position(), {}};
  for (int i = 0; i < kBones; ++i) pose.turns[size_t(i)] = m_Bones[i]->Rotation();
  return pose;
}

Dancer::Pose Dancer::At(double time) const {
  auto next = m_History.lower_bound(time);
  // Covers an empty history too, so it must come before the look at begin().
  if (next == m_History.end()) return Now();
  if (next == m_History.begin()) return next->second;
  const auto& [before, former] = *std::prev(next);
  // Keys of a map differ, so the divisor is never 0: 1.015 between 1.00 and 1.02 gives 0.75.
  float t = float((time - before) / (next->first - before));
  Pose pose{Lerp(former.place, next->second.place, t), {}};
  for (size_t i = 0; i < kBones; ++i) pose.turns[i] = Slerp(former.turns[i], next->second.turns[i], t);
  return pose;
}

}  // namespace game
