#pragma once

#include "support/menu/MenuTest.h"

namespace game {

// Somebody who has never seen the game: he taps what the screen puts before him, else "Back", and at home "Play". To
// others he says yes, but their teams keep him only if `staysInTeam`. His own matches are cut short.
class Newcomer {
 public:
  explicit Newcomer(MenuTest& test) : me(&test), m_Test(test) { me->isGuided = true; }

  MenuPlayer* me;
  bool wins = true, staysInTeam = false;
  enum { CutShort, Played, Skipped } tutorial = CutShort;
  std::function<void(const std::string& sight)> beforeTap;  // "guide", "spot_claim", or a screen's name

  std::string story;  // what he has read and pressed, and where he has played

  int Step();
  void PlayUntil(const std::function<bool()>& test);  // fails when the game stands still
  void PlayUntilStep(int index);
  void PlayUntilSpot(const std::string& caption);

 private:
  void Act();
  bool AnswerPopUp();
  void FollowSpotlight();
  void PassTutorial();
  void PlayMatch();
  void OpenPresent();
  bool TapIfThere(std::string_view path, const std::string& sight);
  void See(const std::string& sight);

  MenuTest& m_Test;
  std::string m_LastSight;
};

}  // namespace game
