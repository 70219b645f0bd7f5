/*
 * Stands a hero's ragdoll on this object and keeps it posed. Create clones the model, strips it
 * and ties its feet to a spot on the floor. Each physics step then updates the body, lets
 * ShowcasePose push it and copies its parts to the bones of the mesh. Turns and jumps move the
 * spot, and the feet go with it. Destroy takes all this down and turns the stand back, so the next
 * hero starts afresh; m_Maker is null while nobody stands here.
 */
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"

#include "engine/graphics/Camera.h"
#include "engine/world/Object.h"
#include "foundation/core/Prefabs.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Constants.h"
#include "match/hero/rig/Skin.h"

namespace game {

REGISTER(ShowcaseRagdollVisualizer);

namespace {

// Hands keep the pose that their arms give them.
constexpr const char* kCopiedParts[] = {"pelvis",        "left_femur", "left_knee",      "right_femur",
                                        "right_knee",    "middle",     "breast",         "head",
                                        "left_shoulder", "left_arm",   "right_shoulder", "right_arm"};
constexpr float kSpot = -0.2f;                    // m; the height of the spot that holds his feet
constexpr float kWidestLook = 40, kEyeSpeed = 3;  // degrees from straight ahead, and in each step
constexpr const char* kPartsForMatches[] = {"rendering", "sounds", "shadow"};

// Removes the named objects first, then each component that is neither built in nor the maker
// itself, which is still needed for its roots and its name.
void Strip(RagdollMaker& maker) {
  for (const char* name : kPartsForMatches)
    if (Ref<Transform> part = Tools::FindTransformViaName(maker.GetTransform(), name))
      DestroyNow(Ref(part->GetObject()));
  for (const Ref<Component>& component : maker.GetAllInChildren<Component>())
    if (!component->IsBuiltIn() && component != &maker) DestroyNow(component);
}

// Out of the simulation at once: its successor may stand in its place before the frame ends.
void Remove(const Ref<Transform>& part) {
  part->GetObject()->SetActive(false);
  Tools::SafeDestroy(Ref(part->GetObject()));
}

}  // namespace

void ShowcaseRagdollVisualizer::OnCreate() {
  defaultLookDirection = lookDirection;
  if (shadow) shadow->GetObject()->SetActive(false);
  Object& spot = *NewObject(DRAG_TO_ROTATE, this);
  spot.SetLayer(Constants::Layers->HERO);
  spot.GetTransform()->SetLocalPosition(Vector3(0, kSpot, 0));
  dragToRotate = spot.AddComponent<SphereCollider>();
  // As a trigger it blocks no bodies, yet the touch camera's ray, which also hits triggers, finds
  // it and knows it by its name.
  dragToRotate->isTrigger = true;
  dragToRotate->radius = 0.4f;
}

void ShowcaseRagdollVisualizer::FitToScreen() {
  Ref<Camera> camera = disableScreenAdjustment ? nullptr : Camera::MainOrAny();
  // Places the stand again only when the aspect has changed. The remembered ratio starts at 0, so
  // the first camera found sets it.
  if (!camera || std::exchange(m_FittedRatio, camera->Aspect()) == camera->Aspect()) return;
  // With limits of 1.3 and 2.3, a ratio of 1.8 gives 0.5, and the default curve puts the stand
  // halfway between the two positions.
  float share = Clamp01(magicCurve.Evaluate(InverseLerp(minScreenRatio, maxScreenRatio, m_FittedRatio)));
  GetTransform()->SetPosition(Lerp(minPosition, maxPosition, share));
}

// ---- Coming and going

void ShowcaseRagdollVisualizer::Create(const Text& heroId) {
  if (Ref<RagdollMaker> model = Prefabs::GetCharacter<RagdollMaker>(heroId)) return Create(model.Get());
  Destroy();
}

void ShowcaseRagdollVisualizer::Create(RagdollMaker* model) {
  // The same hero keeps his body, skins and turn, so a caller may ask for him again whenever
  // something else has changed.
  if (m_Maker && m_Maker->Name() == model->Name()) return;
  Destroy();
  // Before the cloning, so that the body is built where the stand will be.
  FitToScreen();
  m_Maker = CloneInactive(model, GetTransform()->Position(), GetTransform()->Rotation(), this);
  m_Maker->CreateRagdoll();
  // The clone is still inactive here, so what a showcase doesn't need is gone before BuildBody
  // switches it on.
  Strip(*m_Maker);
  BuildBody();

  if (shadow) shadow->GetObject()->SetActive(true);
  m_SkinnedMesh = m_Maker->GetInChildren<SkinnedMeshRenderer>();
  m_SkinnedMesh->SetEnabled(m_IsVisible);
  m_SkinTarget = m_Maker->GetObject()->AddComponent<game::SkinTarget>();
  m_SkinTarget->SetUp();
}

void ShowcaseRagdollVisualizer::BuildBody() {
  // The name goes into the seed so that stands filled in the same frame don't move alike.
  m_Luck = RandomStream(std::hash<std::string_view>()(Name().View()) + uint64_t(Clock::Frames()));
  m_Pose.Begin(m_Luck.Float(0, 60));
  m_Glance = defaultLookDirection;
  m_LooksAside = true;  // so that the player gets his first glance
  m_NextGlance = 0;
  Transform* root = m_Maker->PhysicsRoot.Get();
  // Makes the parts siblings under the root, so that none is carried along by another's transform.
  for (const Ref<RigidBody>& part : root->GetAllInChildren<RigidBody>()) part->GetTransform()->SetParent(root);
  m_Maker->GetObject()->SetActive(true);
  body.Initialize(root);
  Remove(body.AnchorSphere.trans);
  Remove(body.Anchor.trans);

  for (Text part : kCopiedParts)
    m_Bones.emplace_back(root, part + "_physics", m_Maker->BonesRoot.Get(), part + "_bone");
  for (BodyPart* foot : {&body.LeftFoot, &body.RightFoot}) {
    // Forces don't move a kinematic foot. It follows the spot that it is hung on, and the rest of
    // him is held by his feet.
    foot->rigid->SetKinematic(true);
    foot->trans->SetParent(dragToRotate->GetTransform());
  }
}

void ShowcaseRagdollVisualizer::Destroy() {
  if (!m_Maker) return;
  m_SkinTarget->DestroyAll();
  // The feet were moved out of the maker's object in BuildBody, so they have to be removed by
  // themselves.
  for (const Ref<Transform>& part : {Ref(m_Maker->GetTransform()), body.LeftFoot.trans, body.RightFoot.trans})
    Remove(part);
  if (shadow) shadow->GetObject()->SetActive(false);
  m_Maker = nullptr;
  m_SkinnedMesh = nullptr;
  m_SkinTarget = nullptr;
  m_Bones.clear();
  // Brings m_Turned back to 0 along with the spot and the three directions. The line after it also
  // drops a look that a finger drew.
  Turn(-m_Turned);  // the next one is made facing the front
  lookDirection = defaultLookDirection;
}

// ---- His look

void ShowcaseRagdollVisualizer::ApplySkins(const List<Text>& skinIds) {
  if (!m_Maker) return;
  // The ids are the whole outfit and not an addition to it, so an empty list undresses him.
  m_SkinTarget->DestroyAll();
  Skin::Spawn(m_SkinTarget.Get(), skinIds);
  // Gives the new skins the visibility of the stand, which may be hidden.
  SetVisibility(m_IsVisible);
}

void ShowcaseRagdollVisualizer::SetVisibility(bool visible) {
  m_IsVisible = visible;
  if (shadow) shadow->SetEnabled(visible);
  // The spot goes with him, so that nobody can turn a hero who isn't seen.
  if (dragToRotate) dragToRotate->SetEnabled(visible);
  if (!m_Maker) return;
  m_SkinnedMesh->SetEnabled(visible);
  for (const Ref<Skin>& skin : m_SkinTarget->Applied) skin->SetVisibility(visible);
}

// ---- His pose

void ShowcaseRagdollVisualizer::Turn(float degrees) {
  m_Turned += degrees;
  dragToRotate->GetTransform()->Turn(Vector3(0, degrees, 0));
  // Both look directions turn alike and so stay equal while no finger draws a look, which is what
  // Look goes by.
  for (Vector3* direction : {&forwardDirection, &lookDirection, &defaultLookDirection})
    *direction = AngleAxis(degrees, Vector3::Up()) * *direction;
}

void ShowcaseRagdollVisualizer::OnPhysicsStep() {
  if (!m_Maker) return;
  body.Update();
  // At the top of a jump the spot is at -0.2 + 0.16 = -0.04 m. It is moved only when the height
  // has changed.
  if (float height = m_Pose.FeetHeight(); std::exchange(m_FeetHeight, height) != height)
    dragToRotate->GetTransform()->SetLocalPosition(Vector3(0, kSpot + height, 0));
  m_Pose.Stand(body, forwardDirection, Look(), appliedForce);
  if (raisesFists) m_Pose.RaiseFists(body, forwardDirection, appliedForce);
  // The pelvis sets the place of the whole skeleton. The others take over their rotation alone, so
  // a joint that gives way under a pull doesn't stretch the mesh.
  m_Bones.front().Sync();
  for (PhysicsBone& bone : std::span(m_Bones).subspan(1)) bone.SyncRotation();
}

// Where a finger draws his look; else at the player, and now and then at somebody beside him.
Vector3 ShowcaseRagdollVisualizer::Look() {
  // Keeping m_Glance up to date here lets his eyes travel back from the drawn look, not leap, once
  // it is over.
  if (lookDirection != defaultLookDirection) return m_Glance = lookDirection;
  if (Clock::Now() >= m_NextGlance) {
    // The first step flips the true set by BuildBody, so he begins with the camera for 2 to 4.5 s.
    // Glances aside are shorter, 0.9 to 1.7 s.
    m_LooksAside = !m_LooksAside;
    m_NextGlance = Clock::Now() + (m_LooksAside ? m_Luck.Float(0.9f, 1.7f) : m_Luck.Float(2, 4.5f));
    m_Sight = ChooseSight();
  }
  // Somebody 60 degrees to the side gets a look of 40. The eyes cover 3 degrees in each step, so a
  // change of 30 takes ten.
  Vector3 wanted = RotateTowards(defaultLookDirection, Normalized(m_Sight - HeadPosition()), kWidestLook, 0);
  return m_Glance = RotateTowards(m_Glance, wanted, kEyeSpeed, 0);
}

Vector3 ShowcaseRagdollVisualizer::ChooseSight() {
  Ref<Camera> camera = Camera::MainOrAny();
  if (!m_LooksAside && camera) return camera->GetTransform()->Position();
  std::vector<Vector3> mates;
  // The mates are the stands under the same parent. Empty and hidden ones are passed over.
  for (Transform* place : GetTransform()->Parent()->Children())
    if (Ref<ShowcaseRagdollVisualizer> mate = place->Get<ShowcaseRagdollVisualizer>(); mate && mate != this)
      if (mate->Maker() && mate->IsVisible()) mates.push_back(mate->HeadPosition());
  if (!mates.empty()) return mates[size_t(m_Luck.Int(0, int(mates.size())))];
  // With no mates he looks 32 degrees to one side or the other, at even odds.
  return HeadPosition() + AngleAxis(m_Luck.Int(0, 2) ? 32 : -32, Vector3::Up()) * defaultLookDirection;
}

}  // namespace game
