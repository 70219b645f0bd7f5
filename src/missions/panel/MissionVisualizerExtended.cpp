/*
 * Draws a mission card by its state, locked, finished or playable, and answers its buttons.
 * Visualize works out the lock once and keeps it in m_IsImpossible, which the reroll button and
 * the list's ordering read afterwards. A tap on the main button claims, explains the lock or
 * starts playing; claiming, playing and rerolling are handed on to the missions panel.
 */
#include "missions/panel/MissionVisualizerExtended.h"

#include "engine/graphics/Material.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/GameplaySettings.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shell/MenuManager.h"
#include "missions/MissionExtensions.h"
#include "missions/panel/MissionRerollUI.h"
#include "missions/panel/MissionsUI.h"
#include "models/SharedCatalog.h"
#include "models/TrophyRoad.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIButton.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(MissionVisualizerExtended);

using MissionExtensions::IsFinished;

namespace {

MissionsUI& Panel() { return *MenuManager::Inst()->missionsUI; }

// The name must come translated already; only the key is translated here, and its text takes the
// highlighted name in place of {0}.
Text NeedToUnlock(const Text& key, const Text& name) {
  return Format(Localization::Translate(key), "<color=#F7D621><b>" + name + "</b></color>");
}

}  // namespace

void MissionVisualizerExtended::OnCreate() {
  if (goButton) goButton->onClickKadraEvent.Add(this, &MissionVisualizerExtended::OnGoClicked);
  if (rerollButton) rerollButton->onClickKadraEvent.Add(this, &MissionVisualizerExtended::OnRerollClicked);
  if (infoButton) infoButton->onClickKadraEvent.Add(this, &MissionVisualizerExtended::OnInfoClicked);
}

void MissionVisualizerExtended::Visualize(const Shared<tessel::Mission>& mission) {
  MissionVisualizer::Visualize(mission);
  // The base class has dealt with the missing mission; everything below reads through the pointer.
  if (!mission) return;
  bool isFinished = IsFinished(*mission);
  buttonText->SetKey(isFinished ? "Claim" : "GO!");
  infoButton->GetObject()->SetActive(!mission->video.IsEmpty());
  // This must be set before the colours below and UpdateRerollButton read it, or a reused card
  // would show the lock of its former mission.
  m_IsImpossible = RequiredHeroesAreLocked() || RequiredModesAreLocked();
  missionImage->material = m_IsImpossible ? grayscaleMaterial : nullptr;
  // Locked is tested before finished, here and for the button's sprite.
  bgImage->color = m_IsImpossible ? bgImpossibleColor : isFinished ? bgReadyColor : bgDefaultColor;
  goButtonImage->sprite = m_IsImpossible ? buttonBgImpossible : isFinished ? buttonBgReady : buttonBgDefault;
  UpdateRerollButton();
}

void MissionVisualizerExtended::UpdateRerollButton() {
  if (!rerollButton) return;
  // Only the word "false", in any case, forbids a reroll; "False" is lowered first and matches
  // too.
  bool isAllowed = Mission()->parameters.Get("reroll").ToLower() != "false";
  // A locked mission offers the reroll whatever the toggle says. Another one needs the toggle on
  // and must not be finished.
  bool isWanted = m_IsImpossible || (!IsFinished(*Mission()) && Panel().rerollToggle->IsOn());
  rerollButton->GetObject()->SetActive(isAllowed && isWanted);
}

void MissionVisualizerExtended::OnGoClicked() {
  // Finished comes first, so that a reward can be claimed even while the mission's hero or mode is
  // locked.
  if (IsFinished(*Mission())) return ClaimReward();
  if (RequiredHeroesAreLocked()) return TellOfLockedHero();
  if (RequiredModesAreLocked()) return TellOfLockedMode();
  Panel().GoClicked(*this);
}

void MissionVisualizerExtended::ClaimReward() { Panel().Claim(Mission(), goButton->GetTransform()->Position()); }

void MissionVisualizerExtended::TellOfLockedHero() const {
  const Text& id = Mission()->heroes.First();
  Shared<HeroProperties> hero = SharedCatalog::Heroes->Get(id);
  // Only the first hero is named, even if the mission lists several. One that the catalog doesn't
  // know is shown by its id.
  Text name = Localization::Translate(hero ? hero->displayName : id).ToUpper();
  UIPopup::Notification()->Clear().SetTitleValue(NeedToUnlock("#need_to_unlock_X_hero", name)).Open();
}

void MissionVisualizerExtended::TellOfLockedMode() const {
  const Text& id = Mission()->modes.First();
  Shared<GameModeSettings> mode = gameplaySettings->GetMode(id);
  Text tag = GameplayConst::Modes::GetModeSpriteTag(id);
  Text title = NeedToUnlock("#need_to_unlock_X_mode", tag + (mode ? mode->modeName.Value() : id).ToUpper() + tag);
  // If the trophy road opens this mode, a second line tells how many trophies it takes.
  if (Shared<TrophyRoadRewardItem> gate = Title::TrophyRoad->Value->FindItem(GD::Prefix::GAME_EVENT, id))
    title += "<br><sprite name=trophy>" + LocalizationOrder::FixOrder(gate->requiredTrophies);
  UIPopup::Notification()->Clear().SetTitleValue(title).SetCloseTimer(2.3f).Open();
}

void MissionVisualizerExtended::OnRerollClicked() { Panel().reroll->Visualize(*this); }

void MissionVisualizerExtended::OnInfoClicked() {
  VideoClipResource film;
  film.resourcePath = Mission()->video;
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  popup.Clear();
  popup.SetDescription(descriptionText->GetTextValue()).SetVideo(film).AddCloseButtons().Open();
}

}  // namespace game
