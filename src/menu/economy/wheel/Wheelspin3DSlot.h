#pragma once

#include "foundation/core/ResourceReference.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "models/MinMax.h"

namespace engine {
class Canvas;
class Material;
}  // namespace engine

namespace game {

class RigPose;
class Wheelspin3DScene;

// A segment of the 3D wheel, along z, with its prize: a hero, a chest, or else a card.
class Wheelspin3DSlot : public UniversalTheoreticalItemVisualizer {
  DESCRIBED(Wheelspin3DSlot, UniversalTheoreticalItemVisualizer)

 public:
  FIELD(canvas, Ref<Canvas>);  // the card
  FIELD(rend, Ref<Renderer>);
  FIELD(spikeRend, Ref<Renderer>);
  FIELD(enableOn3D, List<Ref<Transform>>);
  FIELD(enableOnEmpty, List<Ref<Transform>>);
  FIELD(chestPrefabs, List<GameObjectResource>);  // each with its chest's id in its path
  FIELD(heroRigPose, Ref<RigPose>);
  FIELD(wheelspinSize, int) = 0;  // slots of the wheel that it fits
  FIELD(evenColor, Color);
  FIELD(oddColor, Color);
  FIELD(altColor, Color);  // the last of an odd number
  FIELD(selectedColor, Color);
  FIELD(spikeMaterial, Ref<Material>);
  FIELD(spikeActiveMaterial, Ref<Material>);
  FIELD(spawnPoint, Vector3) = Vector3(0, 0, 2.5f);
  FIELD(chestScale, float) = 1;

  MinMaxFloat bounds;
  Color defaultColor;
  List<Ref<Object>> spawnedObjects;

  void Init(Wheelspin3DScene* scene);
  void SetTarget(const Shared<TheoreticalItem>& target) override;
  void SpawnHero(const Text& heroId);
  void SpawnChest(const Text& chestId);
  void LightSpike(bool isLit);

  void OnEachFrame() override;

 private:
  Ref<Wheelspin3DScene> Scene;
  int Index = 0;
};

}  // namespace game
