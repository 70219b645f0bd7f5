#pragma once

#include "engine/base/Log.h"
#include "foundation/core/Engine.h"

namespace game {

// Judges a game that plays itself: warnings, errors, a standstill, and what piles up from round to round. A round
// leads from the menu through a match back to the menu. After those of `-rounds N` it ends the game.
class SoakWatch : public Component {
  DESCRIBED(SoakWatch, Component)

 public:
  struct Verdict {
    int rounds = 0;
    int faults = 0;
    std::vector<std::string> firstFaults;

    bool IsPassed() const;  // no fault, and all the rounds that were asked for
  };
  static inline PerWorld<Verdict> Result;

  FIELD(patience, float) = 60;   // seconds without progress
  FIELD(tolerated, List<Text>);  // parts of warnings and errors that are no faults

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnLine(const Text& text, const Text& stack, Log::Kind kind);
  void OnSceneBuilt();
  void CompareCounts();
  void OnStandstill();
  void End() const;

  Text m_Stage;
  double m_StandsFor = 0;                // s, also while the game's clock rests
  Text m_PlayedArena;                    // from a match's end until the menu
  std::map<std::string, int> m_Highest;  // counts, by what they count
};

}  // namespace game
