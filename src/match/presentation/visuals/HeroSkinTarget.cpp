/*
 * Works out which areas of a hero's skin are shown. It starts from all of them, takes away the
 * head under a crown and lets the superpower override the result. This is done anew when a crown
 * changes hands or SuperCoolEffect stops.
 */
#include "match/presentation/visuals/HeroSkinTarget.h"

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"

namespace game {

REGISTER(HeroSkinTarget);

void HeroSkinTarget::OnFirstFrame() {
  // Here hero stays null, which makes RefreshVisability() return at once.
  if (net::NetworkServer::IsHeadless()) return;
  hero = Component::Get<Hero>();
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &HeroSkinTarget::OnCrownOwnerChanged);
  SuperCoolEffect::OnStop->Add(this, &HeroSkinTarget::RefreshVisability);
  RefreshVisability();
}

void HeroSkinTarget::OnDestroying() {
  CrownModeEvents::OnCrownOwnerChanged->Remove(this, &HeroSkinTarget::OnCrownOwnerChanged);
  SuperCoolEffect::OnStop->Remove(this, &HeroSkinTarget::RefreshVisability);
}

void HeroSkinTarget::RefreshVisability() {
  if (!hero) return;
  // With the body's own renderer off, the skin must vanish as a whole, whatever crown or power
  // say.
  if (hero->Refs->skinnedMeshRenderer && !hero->Refs->skinnedMeshRenderer->IsEnabled())
    return SetVisability(SkinArea::All, false);
  SkinArea areas = CrownObject::IsWornBy(hero->Character()->Data()) ? ~SkinArea::Head : SkinArea::All;
  // The power gets the crown's result and has the last word: it may bring the head back.
  if (hero->Status->superpower) areas = SkinArea(hero->Status->superpower->OverrideSkinVisibility(int(areas)));
  SetVisability(areas, true);
  SetVisability(~areas, false);  // what is only partly free to be seen isn't seen
}

}  // namespace game
