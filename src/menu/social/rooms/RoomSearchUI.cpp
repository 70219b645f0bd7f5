/*
 * Turns the chosen filters into a request for rooms and starts the list's search. The list calls
 * GenerateRequest for each search, while the search and close buttons return it to the first page,
 * search and hide this panel. Changing a filter only resets the page and updates the count of
 * filters in use.
 */
#include "menu/social/rooms/RoomSearchUI.h"

#include "menu/shared/dropdown/DropdownIntegerUI.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/social/rooms/RoomListUI.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

REGISTER(RoomSearchUI);

void RoomSearchUI::OnFirstFrame() {
  RoomSettingsBaseUI::OnFirstFrame();
  resetButton->onClickKadraEvent.Add(this, &RoomSearchUI::OnResetClicked);
  searchButton->onClickKadraEvent.Add(this, &RoomSearchUI::OnSearchClicked);
  if (closeButton) closeButton->onClickKadraEvent.Add(this, &RoomSearchUI::OnSearchClicked);
  ForEachDropdown([this](auto& dropdown) {
    dropdown.OnSelectedValueChanged.Add(this, [this](const auto&) { OnAnyValueChanged(); });
  });
}

// The filters end with the menu; the count on their button would outlast it.
void RoomSearchUI::OnDestroying() { NotificationTagManager::UpdateValue(NotificationTag::RoomSearchFilters, 0); }

tessel::FetchRoomsRequest RoomSearchUI::GenerateRequest() const {
  tessel::FetchRoomsRequest request{
      .sort = RoomSorting::Nearest, .privacy = RoomPrivacy::Public, .state = RoomState::Idle};
  // The scene is asked for only along with a mode, since ChosenScene checks that the two fit. With
  // no mode chosen, rooms of all modes and scenes match.
  if (Text mode = ChosenMode(); !mode.IsAbsent()) {
    request.modes = {mode};
    if (Text scene = ChosenScene(mode); !scene.IsAbsent()) request.scenes = {scene};
  }
  // A negative selection stands for no preference and leaves voice chat out of the request.
  if (voiceChatDropdown && voiceChatDropdown->Selected() >= 0)
    request.voiceChat = VoiceChatOption(voiceChatDropdown->Selected());
  return request;
}

void RoomSearchUI::OnAnyValueChanged() {
  // A page number means nothing under other filters: page 3 of the old result may not exist in the
  // new one.
  listUI->CurrentPage = 0;
  int filters = 0;
  // Each dropdown off its default adds one, so a mode and a voice chat choice make 2.
  ForEachDropdown([&](auto& dropdown) { filters += !dropdown.IsDefaultValueSelected(); });
  NotificationTagManager::UpdateValue(NotificationTag::RoomSearchFilters, filters);
}

void RoomSearchUI::OnResetClicked() {
  ForEachDropdown([](auto& dropdown) {
    // The first option is also what the dropdowns start with once filled. No search is started
    // from here.
    if (!dropdown.Options.IsEmpty()) dropdown.Select(dropdown.Options.First()->Value());
  });
}

void RoomSearchUI::OnSearchClicked() {
  listUI->CurrentPage = 0;
  listUI->Search();
  uiElement->Hide();
}

}  // namespace game
