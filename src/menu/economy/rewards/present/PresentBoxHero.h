#pragma once

#include "engine/graphics/Material.h"
#include "engine/world/Routine.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class PresentBoxScene;

// Who was in the present: first a glow, then a shadow, and at a tap himself.
class PresentBoxHero : public ShowcaseRagdollVisualizer {
  DESCRIBED(PresentBoxHero, ShowcaseRagdollVisualizer)

 public:
  static inline const LocalizedKey unlockedKey = "Unlocked", commonKey = "Common", rareKey = "Rare", epicKey = "Epic",
                                   legendaryKey = "Legendary";

  void Init();
  void Prepeare(const Text& id);
  void Reveal();

 private:
  struct Paint {
    Ref<Material> material;  // may be missing
    Color own = Color::White();

    void Set(Color color) const;
  };

  Routine RevealCoroutine();
  void WriteName();
  void FindPaints();
  void Glow(float brightness);
  Routine Darken();
  Routine AwaitTap();
  Routine Colorize();
  Routine OfferButtons();
  void Select();

  Ref<PresentBoxScene> scene;
  Text heroId;
  RoutineHandle coroutine;
  Paint m_Body, m_Clothing;
};

}  // namespace game
