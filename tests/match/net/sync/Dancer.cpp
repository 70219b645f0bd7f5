#include "match/net/sync/Dancer.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(Dancer);

void Dancer::OnCreate() {
  Transform* parent = GetTransform();
  auto targets = List<Shared<TransformSynchSettings>>::Empty();
  CompressionSettings turns(CompressionMethod::ToShort, 0, 360);
  for (int i = 0; i < kBones; ++i) {
    Transform* bone = NewObject("Bone", parent)->GetTransform();
    if (i % 5 == 0) parent = bone;
    auto space = i == 0 ? TransformSpace::Global : TransformSpace::Local;
    auto settings = Shared<TransformSynchSettings>::Make(bone, space, space);
    settings->interpolationBackTime = 0.02f;
    settings->extrapolateLimitTime = 0.3f;
    settings->rotXCompress = settings->rotYCompress = settings->rotZCompress = turns;
    settings->positionThreshold = 0.01f;
    settings->rotationThreshold = i == 0 ? 0.3f : 0.5f;
    if (i > 0) settings->positionSynchMode = PositionSyncMode::NONE;
    settings->Validate();
    targets.Add(settings);
  }
  GetObject()->Get<NetworkTransform>()->targets = targets;
}

void Dancer::OnEachFrame() {
  if (!net::NetworkServer::IsActive()) return;
  if (!isResting) m_Beat += speed * Clock::Delta();
  auto wave = [this](double rate, int bone) { return float(std::sin(m_Beat * rate * 2 * kPi + bone)); };
  auto& targets = GetObject()->Get<NetworkTransform>()->targets;
  for (int i = 0; i < kBones; ++i) {
    if (i == 0) targets[i]->SetPosition({5 * wave(0.15, 0), 1 + 0.1f * wave(1, 0), 5 * wave(0.15, 2)});
    targets[i]->SetRotation(Euler(30 * wave(0.8, i), i == 0 ? float(m_Beat * 60) : 15 * wave(0.5, 2 * i), 10 * wave(0.6, 3 * i)));
  }
  history[net::NetworkTime::LocalTime()] = Now();
}

Dancer::Pose Dancer::Now() const {
  auto& targets = GetObject()->Get<NetworkTransform>()->targets;
  Pose pose{targets[0]->Position(), {}};
  for (int i = 0; i < kBones; ++i) pose.turns[size_t(i)] = targets[i]->Rotation();
  return pose;
}

Dancer::Pose Dancer::At(double time) const {
  auto next = history.lower_bound(time);
  if (next == history.end()) return history.rbegin()->second;
  if (next == history.begin()) return next->second;
  auto former = std::prev(next);
  float t = float((time - former->first) / (next->first - former->first));
  Pose pose{Lerp(former->second.place, next->second.place, t), {}};
  for (size_t i = 0; i < kBones; ++i) pose.turns[i] = Slerp(former->second.turns[i], next->second.turns[i], t);
  return pose;
}

}  // namespace game
