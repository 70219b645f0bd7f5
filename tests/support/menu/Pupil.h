#pragma once

#include "engine/base/Vector3.h"
#include "support/menu/MenuTest.h"

namespace game {

class Hero;

// Somebody in the tutorial, who does with two thumbs what the screen asks of him: he reads, presses what is framed,
// follows the line, and hits whoever stands.
class Pupil {
 public:
  explicit Pupil(MenuTest& test) : m_Test(test) {}

  bool usesSuperpower = true;

  bool PlayUntil(const std::function<bool()>& test, double seconds = 90);  // whether that came in time
  void Act();                                                              // before a frame
  void Steer(Vector3 way);
  void Hold(const char* control, bool isHeld);
  void LetGo();

  static Hero* OwnHero();
  static std::vector<Hero*> Enemies();
  static Vector3 PlaceOf(Hero* hero);

 private:
  bool Sees(const char* control);
  bool Beat(int frames) const { return m_Frames % frames < 4; }
  void Fight(Hero& enemy);
  void FollowLine();
  void CarryTo(Vector3 spot);

  MenuTest& m_Test;
  std::map<std::string, int> m_Fingers;  // by the control that they hold
  int m_Frames = 0, m_NextFinger = 2;
  bool m_HasRunUp = false;  // with the body that he holds
};

}  // namespace game
