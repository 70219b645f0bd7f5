/*
 * Keeps a menu screen and the separate 3D wheel scene in step. Showing the screen opens the scene
 * and hiding it closes the scene, while the scene's own visibility event shows the screen or leads
 * back to the arena. Changes of the user data or of the title's progress settings run one update,
 * which sets the notification tag, the buttons and the card.
 */
#include "menu/economy/wheel/Wheelspin3DTrigger.h"

#include "menu/economy/wheel/Wheelspin3DScene.h"
#include "menu/economy/wheel/WheelspinCard.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

REGISTER(Wheelspin3DTrigger);

void Wheelspin3DTrigger::OnSceneStart() {
  uiElement->onShowKadraEvents.Add(this, &Wheelspin3DTrigger::OnShow);
  uiElement->onHideKadraEvents.Add(this, &Wheelspin3DTrigger::OnHide);
  Wheelspin3DScene::OnVisivilityChange->Add(this, &Wheelspin3DTrigger::OnVisivilityChange);
  Callback<> update{this, &Wheelspin3DTrigger::OnDataUpdated};
  Title::Settings->Progress.AddListener(update, false);
  TesselManager::Inst()->User->Data.AddListener(update, true);
}

void Wheelspin3DTrigger::OnSceneDestroy() {
  // Built from the same object and method as at the start, since that pair is what identifies the
  // listener to remove.
  Callback<> update{this, &Wheelspin3DTrigger::OnDataUpdated};
  Title::Settings->Progress.RemoveListener(update);
  if (TesselManager::HasInstanceCheck()) TesselManager::Inst()->User->Data.RemoveListener(update);
  Wheelspin3DScene::OnVisivilityChange->Remove(this, &Wheelspin3DTrigger::OnVisivilityChange);
}

void Wheelspin3DTrigger::OnShow() {
  if (!Wheelspin3DScene::IsOpen()) Wheelspin3DScene::Open();
  OnDataUpdated();
}

void Wheelspin3DTrigger::OnHide() { Wheelspin3DScene::Close(); }

void Wheelspin3DTrigger::OnVisivilityChange(bool isVisible) {
  if (isVisible) return uiElement->Show();
  // Not when another screen takes its place, nor before a prize.
  if (uiElement->IsVisible() && Wheelspin3DScene::Inst()->TargetSlot() < 0)
    MenuManager::Inst()->navigationManager.arenaElement->Show();
}

void Wheelspin3DTrigger::OnDataUpdated() {
  Shared<WheelspinDrop> wheel = WheelspinSale::Drop();
  if (!wheel) return;
  if (uiElement->IsVisible()) LastWheelspinNotification.SetValue(wheel->utcValidUntil);  // the next day's, too
  // A wheel counts as seen by its end time: with 1000 stored, a wheel ending at 1000 clears the
  // tag and one ending at 2000 sets it.
  NotificationTagManager::UpdateValue(NotificationTag::Wheelspin,
                                      LastWheelspinNotification.Value() != wheel->utcValidUntil);
  const Shared<ProgressSettings>& progress = Title::Settings->Progress.Value;
  // Missing progress settings hide the buttons too; the card below heeds the wheel's own flag
  // alone.
  for (const Ref<UIButton>& button : uiButtons)
    button->GetObject()->SetActive(wheel->enabled && progress && progress->enableWheelspins);
  if (spawnThumbnail) ShowWheelspinCard(wheel->enabled, wheelspinThumbnail, thumbnail);
}

}  // namespace game
