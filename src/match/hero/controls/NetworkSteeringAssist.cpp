/*
 * Reads the player's stick axes, eases them and turns them into world directions through the
 * camera, then may bend the movement along a navigation path. inputDirection keeps what the stick
 * said; direction starts equal to it and changes only when the path offers a usable first leg. The
 * order in UpdateInput matters, because UpdatePath looks ahead along direction and so needs this
 * frame's push in it first.
 */
#include "match/hero/controls/NetworkSteeringAssist.h"

#include "engine/graphics/Camera.h"
#include "engine/input/VirtualInput.h"
#include "engine/navigation/Navigation.h"
#include "match/hero/Hero.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(NetworkSteeringAssist);

namespace {

constexpr int kAllAreas = -1;
constexpr float kDeepestStep = 0.15f;  // he may want to jump off

}  // namespace

void NetworkSteeringAssist::OnCreate() {
  m_Input = Get<NetworkInput>();
  m_Player = Get<NetworkPlayer>();
}

void NetworkSteeringAssist::UpdateInput() {
  Ref<PlayerData> record = m_Player->Data();
  Ref<NetworkCharacter> character = record ? record->Character() : nullptr;
  // Without a character the three directions keep the values of the last call.
  if (!character) return;
  auto stick = [&](const char* axis) {
    float value = VirtualInput::Axis(axis);
    // The curve is given only the size and the sign is put back afterwards, so -0.5 eases exactly
    // as 0.5 does, mirrored.
    return std::copysign(m_Input->analogueEasing.Evaluate(std::abs(value)), value);
  };
  Vector2 push(stick("horizontal"), stick("vertical"));
  if (!m_Camera)
    if (Ref<Camera> camera = Camera::MainOrAny()) m_Camera = camera->GetTransform();
  aimDirection = AimInWorld(m_Camera);
  inputDirection = direction = ToWorld(m_Camera, push);
  if (m_Input->SteeringAssist && character->Hero()) FollowPath(*character->Hero(), Length(push));
}

Vector3 NetworkSteeringAssist::ToWorld(const Ref<Transform>& camera, Vector2 push) {
  Vector3 ahead = camera ? camera->Forward() : Vector3::Forward();
  ahead.y = 0;
  // Under a level camera a push of (1, 1) would come out about 1.41 long; the clamp keeps
  // diagonals from being faster.
  return ClampLength(ahead * push.y + Cross(Vector3::Up(), ahead) * push.x, 1);
}

Vector3 NetworkSteeringAssist::AimInWorld(const Ref<Transform>& camera) {
  const Vector2 push(VirtualInput::Axis("aim_horizontal"), VirtualInput::Axis("aim_vertical"));
  // Normalizing removes the shortening that the camera's pitch causes, so the length comes from
  // the stick alone: (0.3, 0.4) aims 0.5 long.
  return Normalized(ToWorld(camera, push)) * std::min(Length(push), 1.0f);
}

void NetworkSteeringAssist::FollowPath(Hero& hero, float speed) {
  if (speed == 0 || !UpdatePath(hero) || m_Path.corners.size() < 2) return;
  const Vector3 from = m_Path.corners[0], way = m_Path.corners[1] - from;
  // A first leg that drops more than 0.15, or that points against the stick, leaves direction as
  // the player pushed it.
  if (way.y < -kDeepestStep || Dot(way, inputDirection) < 0) return;
  direction = Normalized(way) * std::min(speed, 1.0f);
}

bool NetworkSteeringAssist::UpdatePath(Hero& hero) {
  const Vector3 source = hero.Syncher()->Bones[HeroRig::Pelvis]->Position();
  // The goal lies nearer for a weaker push: 1.5 ahead at full length, 0.75 at half. If no path
  // leads there, the nearest walkable point within 2 is tried instead.
  Vector3 target = source + direction * lookForwardDist;
  return Navigation::FindPath(source, target, kAllAreas, m_Path) ||
         (Navigation::Nearest(target, raycastPointRadius, kAllAreas, target) &&
          Navigation::FindPath(source, target, kAllAreas, m_Path));
}

}  // namespace game
