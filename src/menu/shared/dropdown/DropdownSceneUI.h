#pragma once

#include "menu/shared/dropdown/DropdownStringUI.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

class DropdownSceneUI;

class DropdownSceneEntryUI : public DropdownBaseEntryUI<Text> {
  DESCRIBED(DropdownSceneEntryUI, DropdownBaseEntryUI<Text>)

 public:
  FIELD(text, Ref<LocalizedText>);
  FIELD(sceneImage, Ref<Image>);
  FIELD(dropdown, Ref<DropdownSceneUI>);

  void OnCreate() override;
  void OnValueChanged() override;
};

// Of arenas, by their ids: it offers those in which the mode of another list is played. A value that begins with "#"
// is none, but stands for "any" and its like.
class DropdownSceneUI : public DropdownBaseUI<Text, DropdownSceneEntryUI> {
  DESCRIBED(DropdownSceneUI, DropdownBaseUI<Text, DropdownSceneEntryUI>)

 public:
  FIELD(selectedValue, Ref<LocalizedText>);
  FIELD(selectedImage, Ref<Image>);
  FIELD(localizedValues, List<LocalizedValue<Text>>);
  FIELD(gameplaySettings, Ref<GameplaySettings>);
  FIELD(sceneSprites, Ref<SpriteContainer>);
  FIELD(eventDropdown, Ref<DropdownStringUI>);
  FIELD(disableInteraction, Ref<CanvasGroup>);  // dimmed and deaf while no mode is chosen

  virtual Text GetTextValue(const Text& value) const;
  void ShowOn(Image& image, LocalizedText& label, const Text& value) const;  // its picture, or else its text
  void SetOptions(const List<Text>& optionValues) override;
  void OnFirstFrame() override;

 protected:
  void OnSelectedChanged() override { ShowOn(*selectedImage, *selectedValue, Selected()); }

 private:
  void OnSelectedEventChanged(const Text& eventId);
  void OfferArenasOf(const Text& modeId);
};

}  // namespace game
