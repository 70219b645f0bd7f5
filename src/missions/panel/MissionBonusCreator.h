#pragma once

#include "backend/client/modules/Price.h"
#include "backend/protocol/Missions.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/prefs/PersistentValue.h"
#include "models/Currency.h"

namespace game {

class LocalizedText;
class MissionsUI;
class UIPurchaseButton;
class UIWatchAdButton;

// The offer of one more mission, at the end of a section. All offers share one limit.
class MissionBonusCreator : public MonoModuleBase<MissionsUI> {
  DESCRIBED(MissionBonusCreator, Component)

 public:
  static inline const PersistentLong NextBonusMissionResetUTC{"bonus_miss_reset_utc"};
  static inline const PersistentInt BonusMissionGeneratedCount{"bonus_miss_count"};

  FIELD(getNewMission, Ref<LocalizedText>);
  FIELD(gemsButton, Ref<UIPurchaseButton>);
  FIELD(adButton, Ref<UIWatchAdButton>);
  FIELD(containerId, Text);

  void RefreshUI();
  void GenerateWithGems(const tessel::HeldPrice& price) { GenerateBonusMission(Token::GE, price); }
  void GenerateWithAd(const tessel::HeldPrice& price) { GenerateBonusMission(Token::AD, price); }
  void GenerateBonusMission(Token token, const tessel::HeldPrice& price);

 protected:
  void OnInitialize() override;

 private:
  Shared<tessel::Mission> m_Next;  // drawn before it is offered, so that nobody pays for none
};

}  // namespace game
