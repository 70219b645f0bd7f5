/*
 * Offers one extra mission for gems or an ad and puts it into the section's container. RefreshUI
 * draws the candidate, and blocks both buttons when there is none or the limit is reached;
 * GenerateBonusMission later uses up that same candidate. The count and its reset time are static
 * persistent values, which is how the sections share one limit.
 */
#include "missions/panel/MissionBonusCreator.h"

#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "missions/MissionManager.h"
#include "missions/panel/MissionsUI.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(MissionBonusCreator);

void MissionBonusCreator::OnInitialize() {
  gemsButton->SetCurrency(Currency::GE).SetCallback({this, &MissionBonusCreator::GenerateWithGems});
  adButton->SetCallback({this, &MissionBonusCreator::GenerateWithAd});
}

void MissionBonusCreator::RefreshUI() {
  if (TesselTime::IsOver(NextBonusMissionResetUTC, MissionsUI::kLimitPeriod)) {
    // The new period runs from the present server time, not from the old reset, so time spent away
    // does not add up to several periods.
    NextBonusMissionResetUTC.SetValue(TesselTime::ServerUtc() + MissionsUI::kLimitPeriod);
    BonusMissionGeneratedCount.SetValue(0);
  }
  const AdSettings& settings = *Title::Settings->Ads.Value;
  const int count = BonusMissionGeneratedCount;
  getNewMission->SetTextValue(
      Format("{0} ({1})", Localization::Translate("get_bonus_mission"),
             LocalizationOrder::FixOrder(Format("{0}/{1}", count, settings.bonusMissionsPerDay))));
  // The key has to be one that MissionManager set up, since the container is dereferenced
  // unchecked.
  m_Next = MissionManager::Inst()->Containers[containerId]->DrawAnother();
  bool isOffered = m_Next && count < settings.bonusMissionsPerDay;
  gemsButton->SetPrice(float(settings.adToGemsRate)).SetClickable(isOffered, LoKeys::LimitReached.key);
  isOffered ? adButton->RemoveUnclickableReason(LoKeys::LimitReached)
            : adButton->AddUnclickableReason(LoKeys::LimitReached);
}

void MissionBonusCreator::GenerateBonusMission(Token token, const tessel::HeldPrice& price) {
  // Taking the candidate out makes a second call without a RefreshUI in between stop here, before
  // it counts or pays.
  Shared<tessel::Mission> mission = std::exchange(m_Next, nullptr);
  if (!mission) return Log::Error("Generated bonus mission is null");
  BonusMissionGeneratedCount.SetValue(BonusMissionGeneratedCount + 1);
  MissionContainer& container = *MissionManager::Inst()->Containers[containerId];
  container.Buy(token, price, mission);
  container.collection->missions.Add(mission);
  // Comes after the mission was added, so that the saved collection and the update both include
  // it.
  container.Commit();
  GameEvents::OnBonusMissionCreated->RaiseGuarded(container.SaveKey, token == Token::GE ? "GE" : "AD",
                                                  mission->tracker);
  Manager()->missionInfo->Visualize(mission);
  Manager()->missionInfoElement->Show();
}

}  // namespace game
