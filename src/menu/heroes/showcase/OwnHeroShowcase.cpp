/*
 * Puts the selected hero in his selected skins on this object's stand, at the first frame and
 * after each change of either.
 */
#include "menu/heroes/showcase/OwnHeroShowcase.h"

#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "models/OwnedItems.h"
#include "online/LocalPlayerInfo.h"

namespace game {

REGISTER(OwnHeroShowcase);

void OwnHeroShowcase::OnFirstFrame() {
  LocalPlayerInfo::OnCharacterSelected->Add(this, [this](const Shared<InventoryHero>&) { Refresh(); });
  LocalPlayerInfo::OnSkinsSelected->Add(this, [this](const List<Text>&) { Refresh(); });
  Refresh();
}

void OwnHeroShowcase::Refresh() {
  ShowcaseRagdollVisualizer& stand = *Get<ShowcaseRagdollVisualizer>();
  // The hero comes first, since ApplySkins does nothing on an empty stand.
  stand.Create(LocalPlayerInfo::GetSelectedCharacter(""));
  stand.ApplySkins(LocalPlayerInfo::SelectedSkins());
}

}  // namespace game
