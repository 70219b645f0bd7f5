#pragma once

#include "foundation/core/MonoSingleton.h"
#include "ui/localization/ListenerCollection.h"
#include "ui/localization/LocalizedSprite.h"
#include "ui/localization/LocalizedText.h"

namespace game {

// Tells labels and pictures of each new language and font, and of the present ones as they register.
class LocalizedSceneBase {
 public:
  virtual ~LocalizedSceneBase() = default;

  ListenerCollection<LocalizedText> TextListeners;
  ListenerCollection<LocalizedTextMesh> FontListeners;
  ListenerCollection<LocalizedSprite> SpriteListeners;

  void Register(LocalizedText* text);
  void Register(LocalizedSprite* sprite);
  void Unregister(LocalizedText* text);
  void Unregister(LocalizedSprite* sprite);

  void OnLanguageChanged(LanguagePreset* language);
  void OnFontChanged(FontPreset* font);

 protected:
  virtual Tag RequiredTag() const = 0;
  void TellCurrent();
};

// Of one scene:  LocalizedScene::Inst()->Register(label);
class LocalizedScene : public MonoSingletonCreateable<LocalizedScene>, public LocalizedSceneBase {
  DESCRIBED(LocalizedScene, MonoSingletonCreateable<LocalizedScene>)

 public:
  void OnFirstFrame() override { TellCurrent(); }

 protected:
  Tag RequiredTag() const override { return Tag::Unassigned; }
};

// Of what outlives scenes.
class LocalizedMultiScene : public MonoSingletonCreateableDontDestroyOnLoad<LocalizedMultiScene>,
                            public LocalizedSceneBase {
  DESCRIBED(LocalizedMultiScene, MonoSingletonCreateableDontDestroyOnLoad<LocalizedMultiScene>)

 public:
  void OnFirstFrame() override { TellCurrent(); }

 protected:
  Tag RequiredTag() const override { return Tag::SceneIndependent; }
};

// Registers every label and localised picture below its object with the scene, inactive ones included.
class RegisterSceneTextComponents : public Component {
  DESCRIBED(RegisterSceneTextComponents, Component)

 public:
  void OnCreate() override;
};

}  // namespace game
