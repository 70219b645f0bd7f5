/*
 * Shows either the text of a key or a text set directly, and keeps both readable as language and
 * font change. An empty m_dictKey marks a text set directly: language changes skip it, and font
 * changes turn it round if the direction of writing differs. The two subclasses supply the graphic
 * that the shared code writes to, and only LocalizedTextMesh follows fonts.
 */
#include "ui/localization/LocalizedText.h"

#include "engine/canvas/Label.h"
#include "engine/canvas/PlainLabel.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"

namespace game {

REGISTER(LocalizedText);
REGISTER(LocalizedTextMesh);
REGISTER(LocalizedTextKadra);

void LocalizedText::OnCreate() {
  if (m_FollowsScene && !m_IsRegistered) LocalizedScene::Inst()->Register(this);
}

void LocalizedText::SetKey(const LocalizedKey& key) {
  m_dictKey = key.key;
  OnLanguageChanged(Localization::Language().Get());
}

void LocalizedText::SetTextValue(const Text& text) {
  // With its key left in place, the next language change would overwrite this text.
  m_dictKey = "";
  Graphic()->text = text;
  m_IsValueRightToLeft = LocalizationOrder::IsRightToLeft();
}

void LocalizedText::KeepValueReadable() {
  // Texts with a key are fetched anew instead, and a text that didn't come through SetTextValue
  // has no recorded direction, so both stay as they are.
  if (!m_dictKey.IsEmpty() || !m_IsValueRightToLeft || *m_IsValueRightToLeft == LocalizationOrder::IsRightToLeft())
    return;
  // SetTextValue records the new direction, so a second call doesn't turn the text back.
  SetTextValue(LocalizationOrder::TurnRound(GetTextValue()));
}

const Text& LocalizedText::GetTextValue() const { return Graphic()->text; }
Color LocalizedText::TextColor() const { return Graphic()->color; }
void LocalizedText::SetTextColor(Color color) { Graphic()->color = color; }
Ref<UiRect> LocalizedText::RectTransform() const { return Graphic()->GetRect(); }
void LocalizedText::Refresh() { OnLanguageChanged(Localization::Language().Get()); }

void LocalizedText::OnLanguageChanged(LanguagePreset* language) {
  if (m_dictKey.IsEmpty()) return;
  if (language && !language->IsLoaded()) language->Load();
  // Without a language the key itself is shown, as it is for a missing text, which is also logged.
  const Text text = language ? language->TextOf(m_dictKey) : m_dictKey;
  if (text.IsAbsent()) Log::Error("Key not found : " + m_dictKey + " on game object : " + Name());
  Graphic()->text = text.IsAbsent() ? m_dictKey : text;
}

// ---- With mark-up

namespace {

// In the order of TextAlignment.
constexpr TextAlign kAligns[] = {TextAlign::UpperLeft,  TextAlign::UpperCenter,  TextAlign::UpperRight,
                                 TextAlign::MiddleLeft, TextAlign::MiddleCenter, TextAlign::MiddleRight,
                                 TextAlign::LowerLeft,  TextAlign::LowerCenter,  TextAlign::LowerRight};

}  // namespace

Ref<Label> LocalizedTextMesh::TextMesh() const { return textMesh ? textMesh : Get<Label>(); }
Ref<TextGraphic> LocalizedTextMesh::Graphic() const { return TextMesh(); }

TextAlignment LocalizedTextMesh::Alignment() const {
  auto found = std::find(std::begin(kAligns), std::end(kAligns), TextMesh()->alignment);
  // MiddleLeft stands at index 3 in kAligns and is 3 in TextAlignment. An alignment that isn't
  // listed counts as MiddleCenter.
  return found == std::end(kAligns) ? TextAlignment::MiddleCenter : TextAlignment(found - kAligns);
}

void LocalizedTextMesh::SetAlignment(TextAlignment alignment) {
  // As size_t a negative value becomes huge, so one test covers both ends.
  if (size_t(alignment) < std::size(kAligns)) TextMesh()->alignment = kAligns[size_t(alignment)];
}

void LocalizedTextMesh::SetMaterialType(FontMaterialType type) {
  m_materialType = type;
  OnFontChanged(Localization::CurrentFont());
}

void LocalizedTextMesh::OnFontChanged(FontPreset* font) {
  if (!font) return;
  Label& label = *TextMesh();
  label.font = font->fontReference;
  label.material = font->GetFontMaterial(m_materialType);
  label.rightToLeft = font->isRightToLeftText;
  KeepValueReadable();
}

void LocalizedTextMesh::Refresh() {
  OnFontChanged(Localization::CurrentFont());
  LocalizedText::Refresh();
}

// ---- Plain

Ref<TextGraphic> LocalizedTextKadra::Graphic() const { return text ? text : Get<PlainLabel>(); }

TextAlignment LocalizedTextKadra::Alignment() const {
  // The cast goes by number, so Anchor must keep the order of TextAlignment.
  return TextAlignment(static_cast<PlainLabel&>(*Graphic()).anchor);
}

void LocalizedTextKadra::SetAlignment(TextAlignment alignment) {
  static_cast<PlainLabel&>(*Graphic()).anchor = Anchor(alignment);
}

}  // namespace game
