#pragma once

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"
#include "support/PrintNames.h"

namespace engine {

// A test with a world: the clock moves only as the test says, storage is in memory, and an error line that was not
// announced is a failure.
//   TEST_F(TestWorld, BallBounces) {
//     auto ball = Add<Ball>("Ball");
//     Run(0.5);
//     ExpectLine("The ball is flat.");
class TestWorld : public testing::Test {
 public:
  explicit TestWorld(WorldSettings settings = Settings());
  ~TestWorld() override;

  static WorldSettings Settings();

  World world;
  void Frame() { world.Frame(); }
  void Run(double seconds) { world.Run(seconds); }

  // An object with this component, in one line.
  template <class T>
  T* Add(Text name = ClassName<T>(), Below parent = {}) {
    return NewObject(std::move(name), parent)->AddComponent<T>();
  }

  void ExpectLine(std::string_view part) { m_Log.Expect(part); }  // one error line with this in it, now or later
  std::vector<std::string> lines;                                 // all that were logged

  // Watches one world's log; further worlds of a test need one of their own.
  class LogWatch : public Tracked {
   public:
    explicit LogWatch(std::vector<std::string>& lines);
    ~LogWatch() override;
    void Expect(std::string_view part) { m_Expected.emplace_back(part); }

   private:
    void OnLine(const Text& text, const Text& stack, Log::Kind kind);
    std::vector<std::string>& m_Lines;
    std::vector<std::string> m_Expected, m_Errors;
  };

 private:
  LogWatch m_Log{lines};
};

}  // namespace engine
