/*
 * Shows the skins of the open tab and dresses the selected hero's ragdoll in them. Refreshtems
 * keeps a cell for each skin in the inventory, and CheckActivity shows those that belong to the
 * tab, or hides the whole panel when no tab of its own is on. A tap goes to SelectSkin, which
 * takes a worn skin off or puts a new one on and then saves what the ragdoll wears. The saved list
 * is thus the shared state: the marks on the cells and the ragdoll of the next hero are drawn from
 * it.
 */
#include "menu/heroes/SkinManager.h"

#include "match/hero/rig/Skin.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/heroes/views/HeroVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/Session.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(SkinManager);

namespace {

using Session::Inventory;

// The smallest comes first: what runs out, then what he owns from the rarest down, then the rest from the commonest up.
std::tuple<int, int64_t, std::string_view> Rank(const Ref<SkinVisualizer>& cell) {
  const InventorySkin& skin = *cell->Item();
  int rarity = int(SharedCatalog::GetRarity(skin.id));
  // Tested first, so a skin with an end goes to the front whatever else holds; the one that ends
  // soonest leads.
  if (skin.expire > 0) return {0, skin.expire, skin.id.View()};
  // Negated for the rarest first: rarities 3 and 1 give -3 and -1. The group below keeps the sign
  // and runs the other way.
  if (skin.IsUnlocked()) return {1, -rarity, skin.id.View()};
  return {2, rarity, skin.id.View()};
}

void AppendSquash(const Tween& sequence, Transform* piece, Vector3 from, Vector3 to, float lastDuration) {
  const Vector3 tall(0.8f, 1.2f, 0.8f), wide(1.2f, 0.8f, 1.2f);
  // Each step starts where the last one ended. A piece takes 0.35 plus lastDuration: 0.4 in
  // TakeOff, 0.45 in PutOn.
  sequence.Append(Tweens::Scale(piece, tall, 0.2f).From(from))
      .Append(Tweens::Scale(piece, wide, 0.15f).From(tall))
      .Append(Tweens::Scale(piece, to, lastDuration).From(wide));
}

void TakeOff(Skin& skin) {
  skin.Dismantle();
  // One sequence holds all the pieces, so the skin is destroyed once, after the last of them;
  // PutOn gives each piece its own.
  Tween sequence = Tweens::Sequence(&skin).Ease(Ease::OutQuad).OnDone(&skin, &Skin::Destroy);
  for (const Ref<SkinElement>& element : skin.elements) {
    Transform* piece = element->GetTransform();
    AppendSquash(sequence, piece, piece->LocalScale(), Vector3(0.4f), 0.05f);
    piece->SetLocalScale(Vector3(0.4f));
  }
  sequence.PlayOnce();
}

}  // namespace

void SkinManager::OnInitialize() {
  Base::OnInitialize();
  Inventory().Skins.AddListener(Callback<>{this, &SkinManager::Refreshtems}, true);
  etalonSkin->GetObject()->SetActive(false);
  hatsAndHelmetsToggle->toggleGroup->onGroupValueChanged.Add(this, &SkinManager::CheckActivity);
  nextButton->onClickKadraEvent.Add(this, &SkinManager::OnNextClicked);
  prevButton->onClickKadraEvent.Add(this, &SkinManager::OnPrevClicked);
  CheckActivity();
  MenuManager::IsReady->AddListener({this, &SkinManager::OnMenuReady}, true);
}

void SkinManager::OnMenuReady(bool isReady) {
  if (isReady) ValidateSelectedSkins();
}

void SkinManager::ValidateSelectedSkins() {
  engine::List<Text> worn = LocalPlayerInfo::SelectedSkins();
  worn.RemoveIf([](const Text& id) {
    Shared<InventorySkin> skin = Inventory().Skins.Find(id);
    return !skin || !skin->IsUnlocked();
  });
  LocalPlayerInfo::SetSelectedSkins(worn);
}

void SkinManager::OnShow() {
  ShowSelectedHero();
  Refreshtems();
}

void SkinManager::OnHide() {
  ragdoll->Destroy();
  ragdoll->SetVisibility(false);
}

// ---- The cells

const List<Text>* SkinManager::IdsOfOpenTab() const {
  using namespace GD::IDs;
  if (hatsAndHelmetsToggle->IsOn()) return &SKIN_HATS_IDS;
  if (maskToggle->IsOn()) return &SKIN_MASKS_IDS;
  if (glassesToggle->IsOn()) return &SKIN_GLASSES_IDS;
  if (mustacheToggle->IsOn()) return &SKIN_MUSTACHE_IDS;
  return otherToggle->IsOn() ? &SKIN_OTHER_IDS : nullptr;
}

void SkinManager::CheckActivity() {
  const engine::List<Text>* shown = IdsOfOpenTab();
  GetObject()->SetActive(shown);
  ragdoll->SetVisibility(shown);
  bool hasChoice = std::ranges::count_if(Inventory().Heroes, &InventoryHero::IsUnlocked) > 1;
  for (const Ref<UIButton>& arrow : {nextButton, prevButton}) arrow->GetObject()->SetActive(shown && hasChoice);
  if (!shown || List.IsEmpty()) return;
  for (const Ref<SkinVisualizer>& cell : List) cell->GetObject()->SetActive(shown->Contains(cell->ItemId()));
  OnVisualUpdate.RaiseGuarded();
}

void SkinManager::Refreshtems() {
  if (SharedCatalog::Skins->IsEmpty()) return;
  for (const Shared<InventorySkin>& skin : Inventory().Skins) {
    Ref<SkinVisualizer> cell = Find(skin->id);
    if (cell) {
      cell->Visualize(skin);
    } else {
      cell = AddCell(etalonSkin, skin);
      // Only a new cell gets the listener; added at each refresh, one tap would put the skin on
      // and off again.
      cell->Get<UIButton>()->onClickKadraEvent.Add(this, [this, id = skin->id] { SelectSkin(id); });
    }
    cell->Get<UIButton>()->SetInteractable(skin->IsUnlocked());
  }
  std::ranges::sort(List, {}, Rank);
  Arrange(List);
  MarkWorn();
  // Comes last, since new cells have yet to be hidden if they belong to another tab.
  CheckActivity();
}

void SkinManager::MarkWorn() {
  engine::List<Text> worn = LocalPlayerInfo::SelectedSkins();
  for (const Ref<SkinVisualizer>& cell : List) cell->ShowWorn(worn);
}

// ---- The hero

void SkinManager::ShowSelectedHero() {
  Text id = LocalPlayerInfo::GetSelectedCharacter("");
  ragdoll->Create(id);
  ragdoll->ApplySkins(LocalPlayerInfo::SelectedSkins());
  if (Shared<InventoryHero> hero = Inventory().Heroes.Find(id); hero && skinHeroVisualizer)
    skinHeroVisualizer->Visualize(hero);
}

void SkinManager::SwitchCharacter(int idxDelta) {
  const engine::List<Shared<InventoryHero>>& heroes = Inventory().Heroes.Value;
  int count = heroes.Count();
  int start = heroes.IndexOf(Inventory().Heroes.Find(LocalPlayerInfo::GetSelectedCharacter("")));
  // Walks on past locked heroes and stops before it gets back to the start. Of 4 heroes, from
  // index 0 with -1, the first try is (0 - 1 + 4) % 4 = 3; a delta of 0 changes no hero.
  for (int step = idxDelta; step != 0 && std::abs(step) < count; step += idxDelta) {
    const Shared<InventoryHero>& hero = heroes[(start + step + count) % count];
    if (!hero->IsUnlocked()) continue;
    LocalPlayerInfo::SetSelectedCharacter(hero);
    ShowSelectedHero();
    break;
  }
  OnVisualUpdate.RaiseGuarded();
}

Ref<Skin> SkinManager::FindWorn(const Text& skinId) const {
  const auto* found = ragdoll->SkinTarget()->Applied.Find([&](const Ref<Skin>& skin) { return skin->id == skinId; });
  return found ? *found : nullptr;
}

void SkinManager::SelectSkin(const Text& skinId) {
  if (!ragdoll->Maker()) return;
  // Running squashes jump to their end, or TakeOff would start from a half-grown scale. The list
  // is emptied first, so PutOn fills a new one.
  for (const Tween& running : std::exchange(currentlyPlaying, {})) running.Complete();
  if (Ref<Skin> worn = FindWorn(skinId))
    TakeOff(*worn);
  else
    PutOn(skinId);
  LocalPlayerInfo::SetSelectedSkins(ragdoll->SkinTarget()->AppliedIds());
  MarkWorn();
}

void SkinManager::PutOn(const Text& skinId) {
  ragdoll->Jump();
  Skin::Spawn(ragdoll->SkinTarget().Get(), {skinId});
  Ref<Skin> skin = FindWorn(skinId);
  if (!skin) return;
  for (const Ref<SkinElement>& element : skin->elements) {
    Transform* piece = element->GetTransform();
    Tween sequence = Tweens::Sequence(element.Get()).Ease(Ease::OutQuad);
    // The scale after spawning is the goal, and it is read before the tween begins at 0.6.
    AppendSquash(sequence, piece, Vector3(0.6f), piece->LocalScale(), 0.1f);
    currentlyPlaying.push_back(sequence.PlayOnce());
  }
}

}  // namespace game
