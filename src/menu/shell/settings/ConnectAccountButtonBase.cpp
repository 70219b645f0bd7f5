/*
 * Links the player's account to outside services and shows on each button whether that is done.
 * The base class handles the look and the click, while the derived buttons name the account field
 * to read and the Auth calls to make. The state is read from the account whenever a button is
 * enabled; in between, the Facebook and Play Services buttons follow their link events.
 */
#include "menu/shell/settings/ConnectAccountButtonBase.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "online/GameEvents.h"
#include "online/Session.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(ConnectAccountButtonBase);
REGISTER(ConnectFacebookButton);
REGISTER(ConnectPlayServicesButton);
REGISTER(ConnectGameCenterButton);

namespace {

using Session::Auth;

// Takes the account field as a member pointer, so one test serves the three services. No manager,
// no account yet and an empty id all count as not linked.
bool IsLinked(Text UserAccountInfo::*identity) {
  if (!TesselManager::HasInstanceCheck()) return false;
  const Shared<UserAccountInfo>& account = TesselManager::Inst()->User->Account.Value;
  return account && !(*account.*identity).IsEmpty();
}

}  // namespace

void ConnectAccountButtonBase::OnFirstFrame() { onClickKadraEvent.Add(this, &ConnectAccountButtonBase::OnClick); }

void ConnectAccountButtonBase::OnEnabled() {
  UIButton::OnEnabled();
  UpdateButton(IsConnected());
}

// Image and text may be missing. The groups are only made transparent or opaque, so their objects
// stay active and keep their place.
void ConnectAccountButtonBase::UpdateButton(bool isConnected) {
  if (stateImage) stateImage->sprite = isConnected ? connectedState : disconnectedState;
  if (connectionText) connectionText->SetKey(isConnected ? connectedKey : disconnectedKey);
  for (const Ref<CanvasGroup>& group : enableOnConnected) group->alpha = isConnected ? 1 : 0;
  for (const Ref<CanvasGroup>& group : enableOnDisconnected) group->alpha = isConnected ? 0 : 1;
}

// What a click may do depends on the state and on the matching trigger; if that is off, nothing
// happens. Unlinking asks first, linking does not.
void ConnectAccountButtonBase::OnClick() {
  if (!IsConnected()) {
    if (triggerConnection) Connect();
  } else if (triggerDisconnection) {
    UIPopup::Main()
        ->Clear()
        .AddText(disconnectPopUpConfirmation)
        .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
        .AddButton(LoKeys::Yes, {this, &ConnectAccountButtonBase::Disconnect}, ButtonStyle::Yellow)
        .Open();
  }
}

// ---- The services

bool ConnectFacebookButton::IsConnected() const { return IsLinked(&UserAccountInfo::facebookId); }
void ConnectFacebookButton::Connect() { Auth().LinkFacebook(false); }
void ConnectFacebookButton::Disconnect() { Auth().UnlinkFacebook(); }

void ConnectFacebookButton::OnCreate() {
  UIButton::OnCreate();
  // Uses the state that the event brings instead of asking IsConnected, so the button doesn't
  // depend on the account data being renewed by then.
  GameEvents::OnFacebookLink->Add(this, [this](bool isLinked) { UpdateButton(isLinked); });
}

bool ConnectPlayServicesButton::IsConnected() const { return IsLinked(&UserAccountInfo::playGamesId); }
void ConnectPlayServicesButton::Connect() { Auth().LinkPlayServices(false); }
void ConnectPlayServicesButton::Disconnect() { Auth().UnlinkPlayServices(); }

void ConnectPlayServicesButton::OnSceneAwake() {
  // Makes the button's object active even if the scene has it switched off.
  GetObject()->SetActive(true);
  GameEvents::OnPlayServicesLink->Add(this, [this](bool isLinked) { UpdateButton(isLinked); });
}

bool ConnectGameCenterButton::IsConnected() const { return IsLinked(&UserAccountInfo::gameCenterId); }
void ConnectGameCenterButton::Connect() { Auth().LinkGameCenter(false); }
void ConnectGameCenterButton::Disconnect() { Auth().UnlinkGameCenter(); }

void ConnectGameCenterButton::OnSceneAwake() {
  for (const Ref<LocalizedText>& text : GetAllInChildren<LocalizedText>())
    LocalizedScene::Inst()->Unregister(text.Get());
  Destroy(GetObject());
}

}  // namespace game
