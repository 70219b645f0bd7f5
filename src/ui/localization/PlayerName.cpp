/*
 * Makes a player's name fit to show, alone or in colour.
 */
#include "ui/localization/PlayerName.h"

#include "engine/base/Letters.h"
#include "engine/canvas/Label.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game::PlayerName {

Text Shown(const Text& name) {
  constexpr int kLongest = 25;
  // Trim serves this test only; other names keep their outer spaces.
  if (name.Trim().IsEmpty()) return Localization::Translate("#board_nameless");
  // The cut comes first, so the limit applies to the name as given.
  Text plain = Label::Harmless(name.Cut(kLongest).Replace("\n", " "));
  // Most names run as their label does.
  return LocalizationOrder::IsRightToLeft() || HasRightToLeftLetters(plain) ? TextMarkup::Written(plain) : plain;
}

// The colour tags go on after Shown, so Harmless doesn't touch them.
Text Coloured(const Text& name, std::string_view color) { return Format("<color={0}>{1}</color>", color, Shown(name)); }

}  // namespace game::PlayerName
