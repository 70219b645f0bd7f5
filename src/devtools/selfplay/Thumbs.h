#pragma once

#include "match/bots/NavigationAgent.h"

namespace game {

class AI_RacePath;
class NetworkCharacter;

// A player of flesh and blood, as far as the game can tell: he sees his screen and has two thumbs. In a race he runs
// for the finish; else he goes after the nearest opponent, strikes him, and throws whom he finds on the ground.
class Thumbs {
 public:
  void Play();  // once in each frame of his world
  void LetGo();

 private:
  void Fight(const NetworkCharacter& own, const NetworkCharacter& target);
  void Race(const NetworkCharacter& own, const AI_RacePath& track, const NetworkCharacter* rival);
  void LeaveDoor(Vector3 place);
  void Steer(Vector3 place, Vector3 way);
  void Push(Vector3 way);
  void LiftRight();  // the left one rests on the stick, whatever befalls him
  void Hold(const char* button, bool isHeld, int finger);

  std::array<bool, 5> m_Held{};
  int m_Beat = 0;
  // In a race
  NavigationAgent m_Way;
  Vector3 m_LastPlace;  // some time ago
  int m_HeldUp = 0;     // for so many such times
  int m_Flight = 0;     // frames left of a leap
};

}  // namespace game
