#pragma once

#include "backend/client/modules/Price.h"
#include "backend/protocol/Missions.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/motion/TweenAnimation.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/prefs/PersistentObject.h"
#include "models/Currency.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class LocalizedText;
class MissionContainer;
class MissionsUI;
class MissionVisualizer;
class UIButton;
class UIElementBase;
class UIPurchaseButton;
class UIWatchAdButton;

struct RerollHistory {
  DESCRIBED(RerollHistory)
  FIELD(resetUTC, int64_t) = 0;  // when the counts expire
  FIELD(rerolls, int) = 0;       // paid ones
  FIELD(free, int) = 0;
};

// The window that draws another mission in the place of one. The last draw counts.
class MissionRerollUI : public MonoModuleBase<MissionsUI> {
  DESCRIBED(MissionRerollUI, Component)

 public:
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(canvasGroup, Ref<CanvasGroup>);  // of the box: during a roll taps fall through it, onto the shade
  FIELD(rerollsText, Ref<LocalizedText>);
  FIELD(fromMission, Ref<MissionVisualizer>);
  FIELD(toMission, Ref<MissionVisualizer>);
  FIELD(rerollAnimation, Ref<TweenAnimation>);
  FIELD(gemsButton, Ref<UIPurchaseButton>);
  FIELD(adButton, Ref<UIWatchAdButton>);
  FIELD(freeButton, Ref<UIButton>);
  FIELD(rerollSFX, SoundIdentityReference);
  FIELD(rerollFinishedSFX, SoundIdentityReference);

  void Visualize(const MissionVisualizer& card);
  void UpdateButtons();
  void FreeReroll() { Reroll(&RerollHistory::free, {}, {}); }
  void GemsReroll(const tessel::HeldPrice& price) { Reroll(&RerollHistory::rerolls, Token::GE, price); }
  void AdReroll(const tessel::HeldPrice& price) { Reroll(&RerollHistory::rerolls, Token::AD, price); }

  void Destroy() override { OnHide(); }

 protected:
  void OnInitialize() override;

 private:
  void Reroll(int RerollHistory::*count, std::optional<Token> token, const tessel::HeldPrice& price);
  Routine RerollCoroutine();
  void ShowResult(bool isShown);
  void SetInteractable(bool value);
  void OnHide();

  const PersistentObject<RerollHistory> rerollHistory{"m_rerolls", {}};
  Shared<tessel::Mission> current, rerollResult;
  Shared<MissionContainer> m_Container;  // of the last draw
  bool m_IsPaid = false;                 // it, or one before it
};

}  // namespace game
