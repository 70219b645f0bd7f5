#pragma once

#include "engine/world/Component.h"
#include "ui/localization/FontManager.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Label;
class PlainLabel;
class TextGraphic;
class UiRect;
}  // namespace engine

namespace game {

class LanguagePreset;

enum class TextAlignment {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
ENUM_NAMES(TextAlignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
           LowerCenter, LowerRight)

// A label in the player's language, or with a text of its own. Once a registry knows it (see LocalizedScene), it
// follows each change of the language, and so do its copies.
class LocalizedText : public Component {
  DESCRIBED(LocalizedText, Component)

 public:
  void SetKey(const LocalizedKey& key);  // an empty one leaves what is shown
  const Text& DictKey() const { return m_dictKey; }
  void SetTextValue(const Text& text);  // as it is, whatever the language
  const Text& GetTextValue() const;

  Color TextColor() const;
  void SetTextColor(Color color);
  virtual TextAlignment Alignment() const = 0;
  virtual void SetAlignment(TextAlignment alignment) = 0;
  Ref<UiRect> RectTransform() const;

  void OnLanguageChanged(LanguagePreset* language);
  virtual void Refresh();

  void OnCreate() override;

 protected:
  virtual Ref<TextGraphic> Graphic() const = 0;
  void KeepValueReadable();  // when the direction of writing has changed since it was set

 private:
  friend class LocalizedSceneBase;

  FIELD(m_dictKey, Text);
  FIELD(m_FollowsScene, bool) = false;  // described, so that a copy has it
  bool m_IsRegistered = false;
  std::optional<bool> m_IsValueRightToLeft;
};

// The usual kind: with mark-up, and in the font of its language.
class LocalizedTextMesh : public LocalizedText {
  DESCRIBED(LocalizedTextMesh, LocalizedText)

 public:
  Ref<Label> TextMesh() const;
  FontMaterialType MaterialType() const { return m_materialType; }
  void SetMaterialType(FontMaterialType type);

  TextAlignment Alignment() const override;
  void SetAlignment(TextAlignment alignment) override;
  void OnFontChanged(FontPreset* font);
  void Refresh() override;

 protected:
  Ref<TextGraphic> Graphic() const override;

 private:
  FIELD(m_materialType, FontMaterialType) = FontMaterialType::Default;
  FIELD(textMesh, Ref<Label>);  // its own object's, unless content names one
};

// The plain kind.
class LocalizedTextKadra : public LocalizedText {
  DESCRIBED(LocalizedTextKadra, LocalizedText)

 public:
  TextAlignment Alignment() const override;
  void SetAlignment(TextAlignment alignment) override;

 protected:
  Ref<TextGraphic> Graphic() const override;
  FIELD(text, Ref<PlainLabel>);  // likewise
};

}  // namespace game
