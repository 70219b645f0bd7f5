#pragma once

#include "SeizeMatch.h"
#include "engine/graphics/MeshRenderer.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/presentation/PlayerRendererComponents.h"

namespace game {

// On the roof the shaft begins 3.1 m from ann along z, a deck 0.95 high 4.7 m along x.
struct RideMatch : SeizeMatch {
  // Something of that mesh's name is drawn where the hero was.
  static bool IsDrawnAs(Hero& hero, const char* meshName) {
    for (const Ref<MeshRenderer>& model : hero.GetAllInChildren<MeshRenderer>(ActiveOnly))
      if (model->mesh && model->mesh->Name() == meshName && model->IsEnabled() && model->isDrawn)
        return hero.Refs->rendering->IsHidden() &&
               Distance(model->GetTransform()->Position(), hero.BreastPosition()) < 1;
    return false;
  }
  static bool IsRiding(const Ref<Hero>& hero) { return !hero->Body->PhysicsParent->GetObject()->IsActive(); }
  static Vector3 PlaceOf(const Ref<Hero>& hero) { return hero->Body->Pelvis.Position() - kMiddle; }

  void Mount(double seconds = 0.2) {
    Set(ann->Input->Super, true);
    Run(seconds);
  }
  void Dismount(double seconds = 0.1) {
    Set(ann->Input->Super, false);
    Run(seconds);
  }
  void Push(float x, float z) {  // her stick, in the world
    ann->Input->Horizontal = x;
    ann->Input->Vertical = z;
  }
  void Drive(float x, float z, double seconds) {
    Push(x, z);
    Run(seconds);
    Push(0, 0);
  }
  void SetBounds(Vector3 least, Vector3 most) {
    host->In([&] { SceneData::Inst()->Settings()->bounds = {{least, most}}; });
  }
};

}  // namespace game
