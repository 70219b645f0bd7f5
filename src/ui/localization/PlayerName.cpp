#include "ui/localization/PlayerName.h"

#include "engine/canvas/Label.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game::PlayerName {

Text Plain(const Text& name) {
  constexpr int kLongest = 25;
  if (name.Trim().IsEmpty()) return Localization::Translate("#board_nameless");
  return Label::Harmless(name.Cut(kLongest).Replace("\n", " "));
}

Text Shown(const Text& name) { return LocalizationOrder::FixOrder(Plain(name)); }

Text Coloured(const Text& name, std::string_view color) { return Format("<color={0}>{1}</color>", color, Shown(name)); }

}  // namespace game::PlayerName
