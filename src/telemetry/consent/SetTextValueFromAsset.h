#pragma once

#include "engine/world/Asset.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Fills the label beside it with a long text.
class SetTextValueFromAsset : public Component {
  DESCRIBED(SetTextValueFromAsset, Component)

 public:
  FIELD(asset, Ref<TextAsset>);
  FIELD(translations, Text);  // a folder of texts by language; the player's comes first

  void OnFirstFrame() override;

 private:
  void Fill();
};

}  // namespace game
