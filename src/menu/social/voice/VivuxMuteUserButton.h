/*
 * Declares an entry that stands for one user id and shows whether he is muted. The owner gives it
 * the id, then enables or refreshes it.
 */
#pragma once

#include "engine/base/Color.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class LocalizedText;
class UIButtonBase;

// Somebody in the list of mutes.
class VivuxMuteUserButton : public Component {
  DESCRIBED(VivuxMuteUserButton, Component)

 public:
  FIELD(button, Ref<UIButtonBase>);
  FIELD(defaultColor, Color) = Color::White();
  // Colours the name as well as the icon, since Refresh copies the icon's colour to the label.
  FIELD(localPlayerColor, Color) = Color::White();
  FIELD(voiceIco, Ref<Image>);
  // May be missing; the entry then shows the icon alone.
  FIELD(displayName, Ref<LocalizedText>);
  FIELD(voiceActiveIco, Ref<Sprite>);
  FIELD(voiceMuteIco, Ref<Sprite>);
  FIELD(localVoiceActiveIco, Ref<Sprite>);
  FIELD(localVoiceMuteIco, Ref<Sprite>);

  const Text& UserId() const { return userId; }
  void SetUserId(const Text& id);
  void Refresh();

  void OnCreate() override;
  void OnEnabled() override { Refresh(); }

 private:
  Text GetDisplayName() const;
  void OnClick();

  // Empty until SetUserId is called, and Refresh does nothing until then.
  Text userId;
};

}  // namespace game
