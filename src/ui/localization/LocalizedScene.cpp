/*
 * Keeps registries of labels and pictures and passes each new language and font on to them.
 * Registration applies the present language and font at once, and the first frame applies both
 * again to whatever has registered by then. The editor tag of an object decides which of the two
 * registries takes it.
 */
#include "ui/localization/LocalizedScene.h"

#include "ui/localization/Localization.h"

namespace game {

REGISTER(LocalizedScene);
REGISTER(LocalizedMultiScene);
REGISTER(RegisterSceneTextComponents);

void LocalizedSceneBase::Register(LocalizedText* text) {
  // A label with the wrong tag is logged and left out, whereas a sprite with one is passed over
  // without a message.
  if (Tag tag = TagComponent::GetEditorTag(*text); tag != RequiredTag()) {
    Log::Error(Format("[{0}] Invalid text tag is invalid {1} != {2} GO:{3}", dynamic_cast<Component&>(*this).Name(),
                      tag, RequiredTag(), text->Name()));
    return;
  }
  text->m_IsRegistered = true;
  // Copies carry this described flag but not m_IsRegistered, so OnCreate of a copy registers it
  // with the scene. Labels of LocalizedMultiScene don't get the flag.
  text->m_FollowsScene = RequiredTag() == Tag::Unassigned;
  if (TextListeners.Register(text)) text->OnLanguageChanged(Localization::Language().Get());
  if (auto mesh = dynamic_cast<LocalizedTextMesh*>(text)) {
    FontListeners.Register(mesh);
    mesh->OnFontChanged(Localization::CurrentFont());
  }
}

void LocalizedSceneBase::Register(LocalizedSprite* sprite) {
  if (TagComponent::GetEditorTag(*sprite) == RequiredTag() && SpriteListeners.Register(sprite))
    sprite->OnLanguageChanged(Localization::Language().Get());
}

void LocalizedSceneBase::Unregister(LocalizedText* text) {
  // With the flag cleared, a copy made later doesn't register itself.
  text->m_IsRegistered = text->m_FollowsScene = false;
  TextListeners.Unregister(text);
  if (auto mesh = dynamic_cast<LocalizedTextMesh*>(text)) FontListeners.Unregister(mesh);
}

void LocalizedSceneBase::Unregister(LocalizedSprite* sprite) { SpriteListeners.Unregister(sprite); }

void LocalizedSceneBase::OnLanguageChanged(LanguagePreset* language) {
  TextListeners.Invoke(&LocalizedText::OnLanguageChanged, language);
  SpriteListeners.Invoke(&LocalizedSprite::OnLanguageChanged, language);
}

void LocalizedSceneBase::OnFontChanged(FontPreset* font) {
  FontListeners.Invoke(&LocalizedTextMesh::OnFontChanged, font);
}

void LocalizedSceneBase::TellCurrent() {
  OnLanguageChanged(Localization::Language().Get());
  OnFontChanged(Localization::CurrentFont());
}

void RegisterSceneTextComponents::OnCreate() {
  for (const Ref<LocalizedText>& text : GetAllInChildren<LocalizedText>()) LocalizedScene::Inst()->Register(text.Get());
  for (const Ref<LocalizedSprite>& sprite : GetAllInChildren<LocalizedSprite>())
    LocalizedScene::Inst()->Register(sprite.Get());
  Destroy(this);
}

}  // namespace game
