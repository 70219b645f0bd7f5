/*
 * Swaps one mission for another drawn from the same container, and counts each roll against a
 * daily allowance kept in a persistent record. Visualize opens the window for a card, a button
 * leads to Reroll, which stores the draw at once, and RerollCoroutine then plays the roll and
 * shows what came of it. The draw also waits in rerollResult until OnHide commits the container. A
 * further roll before that replaces the earlier draw.
 */
#include "missions/panel/MissionRerollUI.h"

#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "missions/MissionManager.h"
#include "missions/cards/MissionVisualizer.h"
#include "missions/panel/MissionsUI.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(RerollHistory);
REGISTER(MissionRerollUI);

void MissionRerollUI::OnInitialize() {
  uiElement->onHideKadraEvents.Add(this, &MissionRerollUI::OnHide);
  gemsButton->SetCurrency(Currency::GE).SetCallback({this, &MissionRerollUI::GemsReroll});
  adButton->SetCallback({this, &MissionRerollUI::AdReroll});
  freeButton->onClickKadraEvent.Add(this, &MissionRerollUI::FreeReroll);
}

void MissionRerollUI::Visualize(const MissionVisualizer& card) {
  current = card.Mission();
  uiElement->Show();
  SetInteractable(true);
  if (TesselTime::IsOver(rerollHistory.Value().resetUTC, MissionsUI::kLimitPeriod)) {
    RerollHistory newDay;
    // The period starts when the window is opened after the old one has run out, not at a fixed
    // hour. The fresh record also sets both counts back to zero.
    newDay.resetUTC = TesselTime::ServerUtc() + MissionsUI::kLimitPeriod;
    rerollHistory.SetValue(newDay);
  }
  fromMission->Visualize(current);
  ShowResult(false);
  UpdateButtons();
}

void MissionRerollUI::UpdateButtons() {
  constexpr int kFew = 4;
  const AdSettings& settings = *Title::Settings->Ads.Value;
  const RerollHistory history = rerollHistory;
  bool isFree = history.free < settings.freeMissionRerollsPerDay;
  // Free rolls must be used up before gems or an ad are offered, so the free button and the paid
  // ones are never active together.
  bool isForSale = !isFree && history.rerolls < settings.maxMissionRerollsPerDay;
  gemsButton->SetPrice(float(settings.adToGemsRate));
  freeButton->GetObject()->SetActive(isFree);
  adButton->GetObject()->SetActive(isForSale);
  gemsButton->GetObject()->SetActive(isForSale);
  int used = history.free + history.rerolls;
  int total = settings.freeMissionRerollsPerDay + settings.maxMissionRerollsPerDay;
  Text word = Localization::Translate("Reroll");
  // With 2 free and 5 paid rolls a day, two used leave 5 and only the word is shown; a third
  // leaves 4, and the text becomes "Reroll 3/7".
  rerollsText->SetTextValue(
      total - used > kFew ? word : LocalizationOrder::FixOrder(Format("{0} {1}/{2}", word, used, total)));
}

void MissionRerollUI::Reroll(int RerollHistory::*count, std::optional<Token> token, const tessel::HeldPrice& price) {
  // After a first draw the container holds that draw and no longer the card's own mission, so its
  // id is the one to find and replace.
  const Shared<tessel::Mission> replaced = rerollResult ? rerollResult : current;
  Shared<MissionContainer> container = replaced ? MissionManager::Inst()->FindContainer(replaced->id) : nullptr;
  if (!container) return uiElement->Hide();  // new missions have come meanwhile
  m_Container = container;
  RerollHistory history = rerollHistory;
  ++(history.*count);
  rerollHistory.SetValue(history);
  if (Shared<tessel::Mission> drawn = m_Container->DrawAnother(current->tracker)) {
    if (token) m_Container->Buy(*token, price, drawn, replaced->id);
    m_IsPaid |= token.has_value();
    m_Container->collection->Put(rerollResult = drawn, replaced->id);
    MissionManager::Inst()->Save({m_Container->SaveKey});  // or the next save would bring the old one back
  }
  // A roll can arrive when the window is hidden. It is shown again so that the result is seen and
  // the next OnHide commits it.
  if (!uiElement->IsVisible()) uiElement->Show();
  Start(RerollCoroutine());
  GameEvents::OnMissionReroll->RaiseGuarded(m_Container->SaveKey, token ? EnumText(*token) : "FREE", current->tracker);
}

Routine MissionRerollUI::RerollCoroutine() {
  fromMission->Visualize(current);
  toMission->Visualize(rerollResult);
  ShowResult(false);
  rerollSFX.Play();
  SetInteractable(false);
  rerollAnimation->Restart();
  while (rerollAnimation->IsPlaying()) co_await NextFrame();
  // If nothing was drawn, the target card stays hidden.
  ShowResult(bool(rerollResult));
  rerollFinishedSFX.Play();
  SetInteractable(true);
  UpdateButtons();
}

void MissionRerollUI::ShowResult(bool isShown) {
  toMission->GetObject()->SetActive(isShown);
  rerollAnimation->GetObject()->SetActive(!isShown);
}

void MissionRerollUI::SetInteractable(bool value) { canvasGroup->interactable = canvasGroup->blocksTouches = value; }

// Only now the list behind it changes. New missions may have come meanwhile: one that was paid for joins them.
void MissionRerollUI::OnHide() {
  // Emptying the field makes a second call harmless: Destroy runs OnHide again after a normal
  // close.
  Shared<tessel::Mission> result = std::exchange(rerollResult, nullptr);
  const bool isPaid = std::exchange(m_IsPaid, false);
  if (!result || !MissionManager::HasInstanceCheck()) return;
  if (isPaid) m_Container->collection->Put(result, current->id);
  // A roll that comes after closing then starts from the mission that has taken the place.
  current = result;
  m_Container->Commit();
}

}  // namespace game
