/*
 * Finds the bots that are inside trigger volumes without comparing each volume with every bot. On
 * the server the manager lists the bots of each cell ten times a second, and a volume passes the
 * list of its centre's cell to CheckOnEnter. Cells are held by pointer and never removed, so a
 * trigger can keep the address of its own.
 */
#include "match/bots/AI_VolumeTrigger.h"

#include "match/hero/Hero.h"

namespace game {

REGISTER(AI_VolumeSegmentManager);
REGISTER(AI_VolumeTrigger);
REGISTER(AI_VelocityVolumeTrigger);

Ref<Transform> PresenceOf(const AI_Controller& bot) { return bot.hero ? PresenceOf(*bot.hero) : nullptr; }

// ---- Cells

void AI_Segment::Update() {
  InsideSegment.Clear();
  for (AI_Controller& bot : *AI_Controller::Spawned)
    if (Ref<Transform> place = PresenceOf(bot))
      if (volume.IsInside(place->Position(), AI_VolumeSegmentManager::NodeThickness)) InsideSegment.Add(&bot);
}

const AI_Segment& AI_VolumeSegmentManager::Get(Vector3 position) {
  for (const auto& segment : segments)
    if (segment->volume.IsInside(position)) return *segment;
  Vector3 centre;
  // Cells are centred on multiples of 30: 40 / 30 rounds to 1, so the centre is 30 and the cell
  // goes from 15 to 45.
  for (int axis = 0; axis < 3; ++axis) centre[axis] = std::nearbyint(position[axis] / NodeSize) * NodeSize;
  Vector3 half(NodeSize / 2);
  return *segments.emplace_back(std::make_unique<AI_Segment>(BoxVolume(centre - half, centre + half)));
}

void AI_VolumeSegmentManager::OnEachFrame() {
  if (!net::NetworkServer::IsActive() || Clock::Now() < nextCheckTime) return;
  nextCheckTime = Clock::Now() + 0.1;
  for (const auto& segment : segments) segment->Update();
}

// ---- Volumes

void AI_VolumeTrigger::OnCreate() { Hero::OnDestroyed->Add(this, &AI_VolumeTrigger::OnHeroDestroyed); }

void AI_VolumeTrigger::OnHeroDestroyed(Hero* hero) {
  for (AI_Controller& bot : InsideVolume)
    if (!bot.hero || bot.hero == hero) InsideVolume.Remove(&bot);
}

const Registry<AI_Controller>& AI_VolumeTrigger::Candidates() {
  if (!useSegments) return *AI_Controller::Spawned;
  // A volume fixed in the world keeps its first cell; others look again once their centre has left
  // it.
  bool isStill = segment && !volume.localSpace;
  if (!isStill && (!segment || !segment->volume.IsInside(Center())))
    segment = &AI_VolumeSegmentManager::Inst()->Get(Center());
  return segment->InsideSegment;
}

void AI_VolumeTrigger::OnUpdate() {
  CheckOnStay();
  CheckOnEnter(Candidates());
}

// ---- Moving ones

void AI_VelocityVolumeTrigger::OnCreate() {
  AI_VolumeTrigger::OnCreate();
  rigid = Get<RigidBody>();
  center = prevPosition = GetTransform()->Position();
  // Makes Candidates change cells as the centre moves.
  volume.localSpace = true;
}

void AI_VelocityVolumeTrigger::Measure() {
  Vector3 position = GetTransform()->Position();
  // Without a body the velocity is estimated from the last step: at 0.5, a sudden speed of 1 reads
  // as 0.5, then 0.75.
  velocity =
      rigid ? rigid->Velocity() : Lerp(velocity, (position - prevPosition) * float(updateFrequency), lerpVelocity);
  prevPosition = position;
  center = position + velocity * lookForwardTime;
}

void AI_VelocityVolumeTrigger::OnUpdate() {
  Measure();
  CheckOnStay();
  // Near standstill the velocity gives no usable direction.
  bool moves = LengthSquared(velocity) > 0.001f;
  Quaternion rotation = moves ? Look(velocity) : GetTransform()->Rotation();
  // With the defaults, a speed of 10 gives 1 + 10 * 0.2 * 0.5 = 2, twice the length.
  Vector3 scale(1, 1, 1 + Length(velocity) * scaleZMultiplier * lookForwardTime);
  volumeMatrix = Matrix4::Pose(center, rotation, scale).Inverse();
  CheckOnEnter(Candidates());
}

}  // namespace game
