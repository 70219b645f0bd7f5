/*
 * Places and colours one segment of the 3D wheel and shows its prize. Init works out the position
 * from the segment's index in the scene, and each frame compares that index with the wheel's
 * current slot to fade the colour. SetTarget chooses between the card and a model; a hero is cut
 * down from a copy of its character, while a chest is cloned whole.
 */
#include "menu/economy/wheel/Wheelspin3DSlot.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Clock.h"
#include "foundation/core/Prefabs.h"
#include "foundation/core/Tools.h"
#include "foundation/scene/LookAtTarget.h"
#include "match/hero/rig/RigPose.h"
#include "menu/economy/wheel/Wheelspin3DScene.h"
#include "menu/economy/wheel/Wheelspin3DWheel.h"
#include "models/GD.h"

namespace game {

REGISTER(Wheelspin3DSlot);

namespace {

// Goes at most `step` through the colour space and lands exactly on the goal. Equal colours return
// early too, which avoids dividing by zero.
Color Towards(Color from, Color to, float step) {
  Color gap = to - from;
  float length = std::hypot(std::hypot(gap.r, gap.g), std::hypot(gap.b, gap.a));
  return length <= step ? to : from + gap * (step / length);
}

// What stays is a statue: the mesh, and the bones that bend it.
void Strip(Transform& figure) {
  // Destroying a part takes its children along while they are still in this list, hence the null
  // check. The anchor goes despite its suffix.
  for (const Ref<Transform>& part : figure.GetAllInChildren<Transform>())
    if (part && part != &figure && (!part->Name().EndsWith("_bone") || part->Name() == "anchor_bone"))
      DestroyNow(part->GetObject());
  for (const Ref<Component>& component : figure.GetAllInChildren<Component>())
    if (!component->IsBuiltIn()) DestroyNow(component);
}

}  // namespace

void Wheelspin3DSlot::Init(Wheelspin3DScene* scene) {
  Scene = scene;
  Index = scene->Slots.IndexOf(this);
  int count = scene->Slots.Count();
  bounds = WheelStop::BoundsOf(Index, count);
  // Slots are laid out against the turn: with 8 of them, slot 2 has its middle at 90 and sits at
  // 270, so that turning the wheel by 90 brings it to the pointer.
  GetTransform()->SetLocalEulerAngles(Vector3(0, 360 - bounds.Lerp(0.5f), 0));
  // Colours alternate, but with 7 slots the last one, 6, is even and borders on slot 0, so it gets
  // a third colour.
  defaultColor = Index % 2 == 1 ? oddColor : Index == count - 1 ? altColor : evenColor;
  rend->OwnMaterial().SetMainColor(defaultColor);
  canvas->camera = scene->Camera;
  for (const Ref<LookAtTarget>& look : GetAllInChildren<LookAtTarget>()) look->target = scene->Camera->GetTransform();
}

void Wheelspin3DSlot::OnEachFrame() {
  if (!Scene) return;
  bool isSelected = Scene->wheel->Slot() == Index;
  // Scaled to 60 frames a second: at 30 frames the step doubles. Lighting up is faster than
  // fading.
  float step = (isSelected ? 0.25f : 0.1f) * float(Clock::Delta() * 60);
  Material& paint = rend->OwnMaterial();
  paint.SetMainColor(Towards(paint.MainColor(), isSelected ? selectedColor : defaultColor, step));
}

void Wheelspin3DSlot::LightSpike(bool isLit) { spikeRend->SetMaterials({isLit ? spikeActiveMaterial : spikeMaterial}); }

// ---- Its prize

void Wheelspin3DSlot::SetTarget(const Shared<TheoreticalItem>& target) {
  bool isHero = target && target->itemClass == GD::ItemClass::HERO;
  bool isModel = isHero || (target && target->itemClass == GD::ItemClass::CHEST);
  canvas->GetObject()->SetActive(target && !isModel);
  for (const Ref<Transform>& part : enableOn3D) part->GetObject()->SetActive(isModel);
  for (const Ref<Transform>& part : enableOnEmpty) part->GetObject()->SetActive(!target);
  // A refresh with the same hero or chest keeps its model. The comparison needs the previous item,
  // so it comes before the base class takes the new one.
  if (!isModel || target->id != ItemId()) {
    for (const Ref<Object>& model : std::exchange(spawnedObjects, {})) Destroy(model);
    if (isModel) isHero ? SpawnHero(target->id) : SpawnChest(target->id);
  }
  UniversalTheoreticalItemVisualizer::SetTarget(target);
}

void Wheelspin3DSlot::SpawnHero(const Text& heroId) {
  Ref<Object> model = Prefabs::GetCharacter<Object>(heroId);
  if (!model) return Log::Error("Hero prefab is not found " + heroId);
  // Inactive, so that the character's own components don't start before Strip removes them.
  Ref<Object> copy = CloneInactive(model, GetTransform());
  Ref<SkinnedMeshRenderer> skin = copy->GetInChildren<SkinnedMeshRenderer>();
  Transform& figure = *skin->GetTransform();
  skin->rootBone->SetParent(&figure, false);  // at its own height, which the mesh counts on
  Strip(figure);
  // The figure must leave the copy before that is destroyed, or it would go with it.
  figure.SetParent(GetTransform(), false);
  DestroyNow(copy);

  const Bounds& box = skin->mesh->LocalBounds();
  // Puts the bottom of the mesh at the spawn point: a box from -0.2 to 1.8 has centre 0.8 and
  // extent 1, so it is raised by 0.2.
  figure.SetLocalPosition(spawnPoint + Vector3(0, box.extents.y - box.center.y, 0));
  figure.GetObject()->SetLayer(Layers::Index("Dynamic"));
  figure.GetObject()->SetName(heroId);
  if (heroRigPose) heroRigPose->ApplyTo(skin->rootBone.Get());
  spawnedObjects.Add(figure.GetObject());
}

void Wheelspin3DSlot::SpawnChest(const Text& chestId) {
  auto* prefab =
      chestPrefabs.Find([&](const auto& each) { return Tools::ContainsIgnoreCase(each.resourcePath, chestId); });
  if (!prefab || !prefab->Value()) return Log::Error("Chest prefab is not found " + chestId);
  Ref<Object> chest = Clone(prefab->Value(), GetTransform());
  chest->GetTransform()->SetLocalPosition(spawnPoint);
  chest->GetTransform()->SetLocalScale(Vector3(chestScale));
  chest->SetName(chestId);
  spawnedObjects.Add(chest);
}

}  // namespace game
