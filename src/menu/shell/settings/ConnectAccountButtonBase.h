/*
 * Declares the common button for linking an account and one subclass for each service. A subclass
 * supplies IsConnected, Connect and Disconnect; the base calls them from OnEnabled and OnClick and
 * passes the result to UpdateButton. Setup is split over several callbacks, so a subclass that
 * overrides one which the base implements has to call the base version too.
 */
#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class CanvasGroup;
class Image;
class Sprite;
}  // namespace engine

namespace game {

class LocalizedText;

// Shows whether the account is linked to an outside service, and links or unlinks it.
class ConnectAccountButtonBase : public UIButton, public ISceneAwakeListener {
  DESCRIBED(ConnectAccountButtonBase, UIButton)

 public:
  FIELD(stateImage, Ref<Image>);
  FIELD(connectionText, Ref<LocalizedText>);
  // Opaque while linked, transparent otherwise; the next list is its opposite.
  FIELD(enableOnConnected, List<Ref<CanvasGroup>>);
  FIELD(enableOnDisconnected, List<Ref<CanvasGroup>>);
  FIELD(connectedState, Ref<Sprite>);
  FIELD(disconnectedState, Ref<Sprite>);
  FIELD(connectedKey, LocalizedKey);
  FIELD(disconnectedKey, LocalizedKey);
  FIELD(disconnectPopUpConfirmation, LocalizedKey);
  // By default a click can link but not unlink. With both off the button only shows the state.
  FIELD(triggerConnection, bool) = true;
  FIELD(triggerDisconnection, bool) = false;

  virtual bool IsConnected() const = 0;
  // Empty, so that only a button with work to do at scene start overrides it.
  void OnSceneAwake() override {}
  virtual void UpdateButton(bool isConnected);
  virtual void Connect() = 0;
  virtual void Disconnect() = 0;
  void OnClick();

  // Subscribes the click. An override that leaves it out would give a button that shows its state
  // but doesn't react.
  void OnFirstFrame() override;
  void OnEnabled() override;
};

// To the social network.
class ConnectFacebookButton : public ConnectAccountButtonBase {
  DESCRIBED(ConnectFacebookButton, ConnectAccountButtonBase)

 public:
  bool IsConnected() const override;
  void Connect() override;
  void Disconnect() override;
  void OnCreate() override;
};

// To the platform's games services.
class ConnectPlayServicesButton : public ConnectAccountButtonBase {
  DESCRIBED(ConnectPlayServicesButton, ConnectAccountButtonBase)

 public:
  bool IsConnected() const override;
  void Connect() override;
  void Disconnect() override;
  void OnSceneAwake() override;
};

// To those of the other platform: here it removes itself.
class ConnectGameCenterButton : public ConnectAccountButtonBase {
  DESCRIBED(ConnectGameCenterButton, ConnectAccountButtonBase)

 public:
  bool IsConnected() const override;
  void Connect() override;
  void Disconnect() override;
  void OnSceneAwake() override;
};

}  // namespace game
