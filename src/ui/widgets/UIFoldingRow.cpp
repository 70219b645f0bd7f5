/*
 * Lays out members in a row, or with the first above the other two, and blends between both by
 * m_Folded. The X pass moves that share toward its goal; the Y pass and PreferredSize only read
 * it. With any number of members but three the goal is the plain row.
 */
#include "ui/widgets/UIFoldingRow.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(UIFoldingRow);

namespace {

float Length(std::span<UiRect* const> members, Axis axis, float spacing) {
  // The loop adds one spacing too many, which this takes back: 100, 50 and 60 with spacing 10 give
  // -10 + 110 + 60 + 70 = 230.
  float sum = members.empty() ? 0 : -spacing;
  for (const UiRect* member : members) sum += member->Size()[int(axis)] + spacing;
  return sum;
}

float Largest(std::span<UiRect* const> members, Axis axis) {
  float most = 0;
  for (const UiRect* member : members) most = std::max(most, member->Size()[int(axis)]);
  return most;
}

}  // namespace

float UIFoldingRow::PreferredSize(Axis axis) const {
  auto members = Members();
  bool isAcross = axis == Axis::X;
  float row = isAcross ? Length(members, axis, spacing) : Largest(members, axis);
  if (members.size() != 3) return row;
  auto others = members.subspan(1);
  float first = members[0]->Size()[int(axis)];
  // With those widths the folded one is the larger of 100 and 50 + 10 + 60, so 120.
  float folded = isAcross ? std::max(first, Length(others, axis, spacing)) : first + spacing + Largest(others, axis);
  return Lerp(row, folded, m_Folded);
}

void UIFoldingRow::Arrange(Axis axis) {
  auto members = Members();
  if (axis == Axis::X) {
    const UiRect* around = GetRect()->Parent() ? As<UiRect>(*GetRect()->Parent()) : nullptr;
    bool folds = around && members.size() == 3 && around->Size().x < foldsBelow;
    m_Folded = Lerp(m_Folded, folds ? 1.0f : 0.0f, Clock::RealShare(0.2f));
  }
  float inRow = Start(axis, Length(members, axis, spacing)), folded = 0;
  for (size_t i = 0; i < members.size(); ++i) {
    float size = members[i]->Size()[int(axis)];
    if (axis == Axis::Y) {
      inRow = Start(axis, size);
      folded = Start(axis, PreferredSize(axis)) + (i == 0 ? 0 : members[0]->Size().y + spacing);
    } else if (i < 2) {
      // The third needs no start of its own: the sum at the loop's end puts it behind the second.
      folded = Start(axis, i == 0 ? size : Length(members.subspan(1), axis, spacing));
    }
    Place(*members[i], axis, Lerp(inRow, folded, m_Folded), size);
    inRow += size + spacing, folded += size + spacing;
  }
}

}  // namespace game
