#pragma once

#include "backend/client/modules/Price.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/time/TaskContainer.h"

namespace engine {
class Image;
}

namespace game {

class LocalizedText;
class LocalizedTextMesh;
class UINotification;
class UIWatchAdButton;
struct KeyTokens;
struct PlayerInfo;

// The key tokens, the time until they are full, and their refill by an advertisement.
class KeyTokensVisualizer : public Component, public ITaskListener {
  DESCRIBED(KeyTokensVisualizer, Component)

 public:
  static constexpr const char* tokensTextFormatA = "<color=#FFF>{0}</color>";
  static constexpr const char* tokensTextFormatB = "<color=#AAA>/{0}</color>";
  static inline const PersistentLong nextAdRefillUTC{"next_token_ad_refill"};  // by the backend's clock

  FIELD(fillSlider, Ref<Image>);
  FIELD(tokensText, Ref<LocalizedText>);
  FIELD(rechargeText, Ref<LocalizedText>);
  FIELD(exhaustedNotification, Ref<UINotification>);
  FIELD(watchAdButton, Ref<UIWatchAdButton>);
  FIELD(adRefillText, Ref<LocalizedTextMesh>);

  void Refresh();
  void OnAdRefill(const tessel::HeldPrice& price);
  void TaskInvoke() override { Refresh(); }

  void OnFirstFrame() override;

 private:
  void Recharge(PlayerInfo& info, int64_t dueUtc);
  void Fetch(int64_t dueUtc);
  void ShowRecharge(const KeyTokens& tokens);

  int64_t m_FetchedFor = 0;  // the last recharge that the backend was asked about
};

}  // namespace game
