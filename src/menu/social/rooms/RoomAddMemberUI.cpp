/*
 * Runs the panel for a seat that is free or held by a bot. Open remembers the seat and its
 * occupant, and Visualize hides the panel once either no longer matches. The buttons send requests
 * and leave the views alone; those are bound anew when the room changes.
 */
#include "menu/social/rooms/RoomAddMemberUI.h"

#include "backend/client/modules/UserRooms.h"
#include "foundation/math/RandomGenerator.h"
#include "menu/social/Social.h"
#include "menu/social/friends/PotentialTeammateList.h"
#include "menu/social/rooms/RoomMemberUI.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/UIMaterialSwapper.h"

namespace game {

REGISTER(RoomAddMemberUI);

using RoomExtensions::IsEmpty;
using RoomExtensions::IsMutable;
using RoomScreens::CurrentRoom;

namespace {

// Switches the button's parent, so whatever shares that row goes with it.
void ShowRowOf(const UIButtonBase& button, bool shows) {
  button.GetTransform()->Parent()->GetObject()->SetActive(shows);
}

}  // namespace

void RoomAddMemberUI::OnInitialize() {
  RoomSpotPanelUI::OnInitialize();
  takeSpotButton->onClickKadraEvent.Add(this, &RoomAddMemberUI::OnTakeSpot);
  addBotButton->onClickKadraEvent.Add(this, &RoomAddMemberUI::OnAddBot);
  removeBotButton->onClickKadraEvent.Add(this, &RoomAddMemberUI::OnRemoveBot);
  teammateList->OnUpdated.Add(this, &RoomAddMemberUI::OnTeammateListUpdated);
  teammateList->OnVisualizerSpawned.Add(this, &RoomAddMemberUI::OnTeammateVisualizerSpawned);
}

void RoomAddMemberUI::Open(RoomMemberUI* view) {
  // Stored before the base class opens the panel, so that a Visualize it brings on compares with
  // this seat, not the last one.
  m_Seat = {view->GroupIdx, view->MemberIdx};
  m_WhoSatThere = view->MemberId();
  teammateList->side = uint8_t(view->GroupIdx);
  RoomSpotPanelUI::Open(view);
}

void RoomAddMemberUI::Visualize(const RoomMember& spot) {
  // Views get bound to other seats: a panel opened for {0, 1} hides when its view has become {1,
  // 0}, or when a bot now sits on the free seat.
  bool isSameSeat = m_Seat == RoomSpot{memberUI->GroupIdx, memberUI->MemberIdx};
  if (!isSameSeat || spot.id.View() != m_WhoSatThere.View()) return uiElement->Hide();  // the view shows another one
  headerText->SetTextValue(RoomScreens::TeamName(memberUI->GroupIdx));
  ShowRowOf(*takeSpotButton, !IsOnPlayersSide());
  ShowRowOf(*addBotButton, IsMutable(spot));
  addBotButton->GetObject()->SetActive(IsEmpty(spot));
  removeBotButton->GetObject()->SetActive(!IsEmpty(spot));
  // Without the lead the buttons stay, with material 0, and a click ends at the toast in Seat.
  bool maySeatBots = Social::Rooms().IsLeader() && IsMutable(spot);
  for (const Ref<UIMaterialSwapper>& swapper : botButtonMaterials) swapper->SwapMaterial(maySeatBots ? -1 : 0);
}

void RoomAddMemberUI::OnTakeSpot() {
  // A bot's seat is requested with swap set, a free one without. If the seat isn't mutable, its
  // member is asked instead.
  Shared<RoomMember> spot = GetMember();
  if (spot && IsMutable(*spot))
    RoomScreens::Requests().TakeSpot.Execute(
        {.id = CurrentRoom()->id, .groupIdx = uint8_t(memberUI->GroupIdx), .swap = !IsEmpty(*spot)});
  else if (spot)
    memberUI->AskToSwapSpots();
  uiElement->Hide();
}

void RoomAddMemberUI::OnAddBot() {
  constexpr int kLetters = 16;
  constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  Seat(RoomMember::MUTABLE_PREFIX + RandomGenerator::RandomString(kLetters, kAlphabet));
}

// An empty id frees the seat, as OnRemoveBot does. After the toast the panel stays open, since
// that path returns before Hide.
void RoomAddMemberUI::Seat(const Text& botId) {
  if (!Social::Rooms().IsLeader()) return Social::Toast(RoomScreens::LeaderOnly());
  if (GetMember())
    RoomScreens::Requests().ModifyMember.Execute({.id = CurrentRoom()->id,
                                                  .groupIdx = uint8_t(memberUI->GroupIdx),
                                                  .memberIdx = uint8_t(memberUI->MemberIdx),
                                                  .setMemberId = botId});
  uiElement->Hide();
}

void RoomAddMemberUI::OnTeammateListUpdated(const List<Ref<PotentialTeammateVisualizer>>& list) {
  // Moving one after another to the end keeps the list's order: A, B, then the invite button.
  for (const Ref<PotentialTeammateVisualizer>& entry : list) entry->GetTransform()->MoveToLast();
  if (teammateList->inviteButton) teammateList->inviteButton->GetTransform()->MoveToLast();
}

void RoomAddMemberUI::OnTeammateVisualizerSpawned(PotentialTeammateVisualizer* visualizer) {
  visualizer->inviteActionButton->onClickKadraEvent.Add(uiElement.Get(), &UIElementBase::Hide);
}

}  // namespace game
