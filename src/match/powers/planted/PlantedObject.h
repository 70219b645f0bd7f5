#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "models/SuperpowerConfig.h"
#include "ui/core/TweenPlayer.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

struct IPlanted {
  virtual ~IPlanted() = default;
  virtual bool IsBusy() const = 0;  // else it rests unseen until its next use
};

// What a PlantingPower sets up. It belongs to a player, outlives his heroes, and rests unseen until he plants it again.
// Its first child is its body, with a bar. T has `playerNetId` and `RpcBegin`.
template <class T, class Power>
class PlantedObject : public NetworkObject<T>, public IPlanted {
 public:
  decltype(Power::Props) Props;  // of its last planting
  bool UseBlueColor = false;

  Ref<PlayerData> Owner() { return PlayerData::Find(this->Self()->playerNetId); }
  Ref<Power> Manager() {  // none while its owner has no hero
    Ref<PlayerData> owner = Owner();
    if (!m_manager && owner && owner->HasCharacter())
      m_manager = dynamic_cast<Power*>(owner->Character()->Hero()->Status->superpower.Get());
    return m_manager;
  }

  void OnCreate() override {
    childTransform = this->GetTransform()->Child(0);
    NetworkObject<T>::OnCreate();
    if (net::NetworkServer::IsHeadless()) return;
    healthSlider = this->template GetInChildren<Slider>();
    levelText = healthSlider->GetInChildren<LocalizedText>();
  }

  void OnFirstFrame() override {
    if (net::NetworkServer::IsHeadless()) return;
    RefreshSide();
    // Whoever joins late learns his own team after all else.
    LocalTeamColorManager::OnRefresh->Add(this, [this](bool) { RefreshSide(); });
  }

 protected:
  virtual void ShowSide() = 0;  // by `UseBlueColor`

  static void Restart(const List<Ref<TweenPlayer>>& tweens) {
    for (const Ref<TweenPlayer>& tween : tweens) tween->Restart();
  }

  void StandAt(Vector3 position, Quaternion rotation) {
    this->GetTransform()->SetPose(position, rotation);
    ReadOwner();
  }

  void PaintBar(Color color) { healthSlider->fill->Get<Image>()->color = color; }

  uint8_t friendlyTeamId = 0;
  Ref<Transform> childTransform;
  Ref<Slider> healthSlider;  // none where nobody looks

 private:
  void RefreshSide() {
    ReadOwner();  // who has joined late saw no planting
    UseBlueColor = Teams::LocalTeam() == friendlyTeamId;
    ShowSide();
  }

  void ReadOwner() {
    Ref<PlayerData> owner = Owner();
    if (!owner) return;
    friendlyTeamId = owner->TeamID();
    if (Ref<Power> power = Manager())
      Props = power->Props;
    else if (Shared<SuperpowerConfig> config = SuperpowerConfig::Get(owner->HeroId(), owner->Level()))
      Props = config->Deserialize("properties", Props);
    if (levelText) levelText->SetTextValue(LocalizationOrder::FixOrder(owner->Level() + 1));  // players count from 1
  }

  Ref<Power> m_manager;
  Ref<LocalizedText> levelText;
};

}  // namespace game
