/*
 * Offers a few heroes as black figures, brings the chosen one into colour and hands his id to the
 * caller. Create makes the scene or takes the living one, sets its listener and fills the stands.
 * Buttons and arrow keys go through Activate, whose index tells OnEachFrame which materials to
 * draw towards their own colours. A stand, its button and its hero's id share one index.
 */
#include "menu/heroes/pick/PickHeroScene.h"

#include "foundation/core/Prefabs.h"
#include "menu/economy/rewards/studio/Studio.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/heroes/views/HeroVisualizer.h"
#include "menu/heroes/views/SuperpowerFilm.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shell/MenuManager.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/localization/Localization.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(PickHeroScene);

namespace {

constexpr float kFade = 0.1f;
const Color kDark(0, 0, 0, 1);

}  // namespace

void PickHeroScene::Create(const List<Text>& heroIds, const Callback<Text>& callback) {
  // Init goes with the cloning, so the buttons and keys of a living scene aren't wired a second
  // time when it is offered anew.
  if (!HasInstanceCheck()) Clone(Prefabs::Need<PickHeroScene>("Prefabs/MenuScenes/PickHeroScene"))->Init();
  PickHeroScene& scene = *Inst();
  // A scene that is used again drops its former listener, and the latest caller alone gets the
  // pick.
  scene.onFinishedCallback.Clear();
  scene.onFinishedCallback.Add(callback);
  // Comes before Offer, because a stand must be active when its hero is created.
  scene.SetVisibility(true);
  scene.Offer(heroIds);
}

void PickHeroScene::Init() {
  m_Camera = GetInChildren<engine::Camera>();
  m_Canvas = GetInChildren<engine::Canvas>();
  for (const Ref<LocalizedText>& label : GetAllInChildren<LocalizedText>()) label->Refresh();
  for (int i = 0; i < buttons.Count(); ++i) buttons[i]->onClickKadraEvent.Add(this, [this, i] { Activate(i); });
  pickButton->onClickKadraEvent.Add(this, &PickHeroScene::Pick);
  infoButton->onClickKadraEvent.Add(this, &PickHeroScene::ShowInfo);
  Input::OnKey->Add(this, &PickHeroScene::OnKey);
  Attention::Enter(this, Attention::Prize, [] { return true; });
}

void PickHeroScene::Offer(const List<Text>& ids) {
  heroIds = ids;
  materials.clear();
  // No stand has the index -1, so all of them stay dark until somebody is chosen.
  Activate(-1);
  for (int i = 0; i < visualizers.Count(); ++i) {
    ShowcaseRagdollVisualizer& stand = *visualizers[i];
    stand.Destroy();  // one who stayed would have black for his own colour
    if (i < ids.Count()) stand.Create(ids[i]);
    // A stand is empty if there are fewer ids than stands or the id is unknown; its button goes
    // too.
    buttons[i]->GetObject()->SetActive(bool(stand.Maker()));
    if (!stand.Maker()) continue;
    if (Ref<HeroVisualizer> view = buttons[i]->Get<HeroVisualizer>())
      view->Visualize(Shared<InventoryHero>::Make(ids[i]));
    for (int slot = 0; slot < stand.SkinnedMesh()->Materials().Count(); ++slot) {
      Material& material = stand.SkinnedMesh()->OwnMaterial(slot);
      // His colour is noted before the next line blackens it. The other way round, black would
      // count as his own.
      materials.push_back({i, &material, material.MainColor()});
      material.SetMainColor(kDark);
    }
  }
}

void PickHeroScene::Activate(int index) {
  activeIndex = index;
  if (index >= 0) visualizers[index]->Jump();
  // Pick and ShowInfo use activeIndex on heroIds unchecked, so their buttons are on only while
  // somebody is chosen.
  pickButton->GetObject()->SetActive(index >= 0);
  infoButton->GetObject()->SetActive(index >= 0);
  invitation->GetObject()->SetActive(index < 0);
}

// The arrows go from one to the next. Enter takes whom the finger points at, and then is the pick button's.
void PickHeroScene::OnKey(Key key, bool isDown) {
  const int step = key == Key::Right ? 1 : key == Key::Left ? -1 : 0;
  if (!isDown || Attention::IsTaken(Attention::ToPickHero)) return;
  // The first key starts in the middle: of three heroes, index 1.
  if (activeIndex < 0 && (step || key == Key::Enter))
    Activate(heroIds.Count() / 2);
  else if (step)
    Activate(std::clamp(activeIndex + step, 0, heroIds.Count() - 1));
}

void PickHeroScene::SetVisibility(bool visible) {
  GetObject()->SetActive(visible);
  m_Camera->SetEnabled(visible);
  Studio::ShowMenu(!visible);
  if (!MenuManager::HasInstanceCheck()) return;
  UIElement& home = *MenuManager::Inst()->navigationManager.arenaElement;
  visible ? home.Hide() : home.Show();
}

void PickHeroScene::OnEachFrame() {
  for (const Paint& paint : materials) {
    Color goal = paint.stand == activeIndex ? paint.color : kDark;
    // Each frame starts from the present shade, so a choice changed midway fades on without a
    // leap, and the one left behind darkens the same way.
    paint.material->SetMainColor(Lerp(paint.material->MainColor(), goal, Clock::Share(kFade)));
  }
}

void PickHeroScene::Pick() {
  Text heroId = heroIds[activeIndex];
  // Gives the menu and its home element back, which were hidden when the scene was shown.
  SetVisibility(false);
  DestroyNow(Ref(GetObject()));  // the listener may open the next one
  onFinishedCallback.RaiseGuarded(heroId);
  onFinishedCallback.Clear();
}

void PickHeroScene::ShowInfo() {
  const Text& heroId = heroIds[activeIndex];
  const ProgressiveSuperpower& power = (*SharedCatalog::Heroes)[heroId]->customData->superpower.First();
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  popup.Clear().SetTitleValue({}).AddCloseButtons();
  popup.SetDescription(Localization::Translate(power.localizedDescription)).SetStill(stills->GetSprite(heroId));
  popup.SetVideo(SuperpowerFilm(power)).Open();
}

}  // namespace game
