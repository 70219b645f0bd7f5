/*
 * Keeps the heroes who hold a thing in the order of their latest grip, each with a bit mask of
 * hands. The last in the list is the current carrier, and the next one back takes over when he
 * lets go.
 */
#include "match/hero/LiftedByInfo.h"

#include "engine/world/Clock.h"
#include "match/hero/Hero.h"

namespace game {

std::vector<LiftedByInfo::Lifter>::iterator LiftedByInfo::Find(const Hero* hero) {
  return std::ranges::find_if(m_Lifters, [=](const Lifter& lifter) { return lifter.hero == hero; });
}

void LiftedByInfo::SetPickedUpBy(Hero* hero, HandSide side) {
  if (CurrentlyPickedUpBy != hero) CurrendPickUpTimestamp = Clock::Now();
  CurrentlyPickedUpBy = hero;
  Lifter own{hero};
  // Moves a known lifter to the back and keeps the bit of his other hand.
  if (auto known = Find(hero); known != m_Lifters.end()) {
    own = *known;
    m_Lifters.erase(known);
  }
  own.sides |= int(side);
  m_Lifters.push_back(own);
}

void LiftedByInfo::SetDroppedBy(Hero* hero, HandSide side) {
  auto own = Find(hero);
  // This also clears the hand's bit: a mask of 3 without bit 1 leaves 2, and he still carries.
  if (own == m_Lifters.end() || (own->sides &= ~int(side)) != 0) return;
  m_Lifters.erase(own);
  std::erase_if(m_Lifters, [](const Lifter& lifter) { return !lifter.hero; });
  CurrentlyPickedUpBy = m_Lifters.empty() ? nullptr : m_Lifters.back().hero;
  if (CurrentlyPickedUpBy) return;
  PreviouslyDroppedUpBy = hero;
  PrevDroppedTimestamp = Clock::Now();
}

double LiftedByInfo::ElapsedSincePickedUp() const { return Clock::Now() - CurrendPickUpTimestamp; }
double LiftedByInfo::ElapsedSinceDroped() const { return Clock::Now() - PrevDroppedTimestamp; }

}  // namespace game
