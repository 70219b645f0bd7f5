#pragma once

#include "engine/world/Object.h"
#include "ui/localization/LocalizedScene.h"

namespace game {

// A copy of a hidden model, as the last of its siblings. It is filled, then switched on, and follows the language.
template <class T>
Ref<T> SpawnBeside(const Ref<T>& model, const Text& name, auto fill) {
  Ref<T> copy = CloneInactive(model, model->GetTransform()->Parent());
  copy->GetObject()->SetName(name);
  for (const auto& text : copy->template GetAllInChildren<LocalizedText>())
    LocalizedScene::Inst()->Register(text.Get());
  fill(*copy);
  copy->GetObject()->SetActive(true);
  return copy;
}

template <class T>
Ref<T> SpawnBeside(const Ref<T>& model, const Text& name) {
  return SpawnBeside(model, name, [](T&) {});
}

}  // namespace game
