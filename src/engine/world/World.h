#pragma once

#include <functional>
#include <span>

#include "engine/base/PerWorld.h"
#include "engine/base/Post.h"
#include "engine/base/Text.h"
#include "engine/world/Clock.h"
#include "engine/world/WorldSettings.h"

namespace engine {

// Everything that a program with one game would call global: its clocks, objects, services. Several live side by side.
class World {
 public:
  explicit World(WorldSettings settings = {});  // current on this thread from now on
  World(const World&) = delete;
  ~World();

  static World& Current();

  // Switches for a block:  World::Use use(other);
  class Use {
   public:
    explicit Use(World& world) : m_Former(WorldValues::Use(&world.m_Values)) {}
    Use(const Use&) = delete;
    ~Use() { WorldValues::Use(m_Former); }

   private:
    WorldValues* m_Former;
  };

  void Start(const Text& scene = "");  // load hooks, then this scene, or the first of the list

  // A driven world's time moves only here.
  void Frame(double seconds = kStep);
  void Run(double seconds);
  static void RunAll(std::span<World* const> worlds, double seconds);  // frame by frame in turn
  static void RunAll(std::initializer_list<World*> worlds, double seconds) { RunAll(std::span(worlds), seconds); }

  void Loop();   // real time, until the game quits
  void Close();  // as the game quits: says so, tears the scenes down, finishes jobs

  bool IsPaused() const { return m_Paused; }
  void SetPaused(bool paused);  // no frames, unless there is reason to go on; real time does
  static inline PerWorld<std::vector<bool (*)()>> ReasonsToGoOn;  // asked while it is paused: one yes is enough

 private:
  bool StandsStill();
  void RunFrame(int64_t real, int64_t game);  // microseconds

  WorldValues m_Values;
  std::shared_ptr<Mailbox> m_Mailbox = std::make_shared<Mailbox>();
  bool m_Paused = false;
  bool m_IsHalted = false;
  bool m_Closed = false;
};

}  // namespace engine
