#pragma once

#include "match/bots/BotRoof.h"
#include "match/rules/GameplaySettings.h"

namespace game {

// A dedicated host in the scene that has all mechanisms. Its heroes are bots without a will of their own.
struct Works : BotRoof {
  explicit Works(const Text& scene = "Works") {
    host.In([&] {
      Admit();
      GameplayManager::Inst()->SwitchScene(scene);
    });
    Frame();
    host.In([] { GameplayManager::Inst()->StartDefaultMode(); });
  }

  static void Admit() {  // the scene is no arena that players get
    auto& scenes = Resources::Load<GameplaySettings>("Match/Gameplay")->allScenes;
    auto works = Shared<SceneSettings>::Make(Copy(*scenes.First()));
    works->id = "Works";
    works->bounds = {{Vector3(-100), Vector3(100)}};
    scenes.Add(works);
  }
  Peer& JoinOnBadLine(const Text& playerId) {
    Peer& client = Join(playerId);
    client.In(&Admit);
    line.Way(client.world) = {.loss = 0.1f, .delay = 0.04f, .jitter = 0.04f};
    return client;
  }

  // By names from the top of the scene: "Gate/Door".
  static Object& Part(const Text& path) {
    List<Ref<Object>> level = Scenes::Roots();
    Ref<Object> found;
    for (const Text& name : path.Split('/')) {
      auto named = level.Find([&](const Ref<Object>& object) { return object->Name() == name; });
      found = named ? *named : nullptr;
      level.Clear();
      for (Transform* child : found->GetTransform()->Children()) level.Add(child->GetObject());
    }
    return *found;
  }
  template <class T>
  T& The(const Text& path) {
    return host.In([&]() -> T& { return *Part(path).Get<T>(); });
  }
  Vector3 PlaceOf(const Text& path) { return The<Transform>(path).Position(); }

  AI_Controller& Stand(const Text& path, Vector3 offset = {}, uint8_t team = 1) {
    AI_Controller& bot = AddBot(std::to_string(++m_Bots), PlaceOf(path) + offset + Vector3(0, 0.05f, 0), team);
    EXPECT_TRUE(RunUntil([&] { return bot.hero && bot.hero->IsReady(); }, 1));
    return bot;
  }
  HealthState HealthOf(const AI_Controller& bot) {
    return host.In([&] { return bot.hero ? bot.hero->Status->HealthState() : HealthState::Dead; });
  }
  void Steer(AI_Controller& bot, float x, float z) {
    bot.hero->Input->Horizontal = x;
    bot.hero->Input->Vertical = z;
  }

  // As a behaviour does: again and again, whenever the arena isn't telling it something else.
  bool Travels(AI_Controller& bot, Vector3 goal, double seconds) {
    return RunUntil(
        [&] {
          if (!bot.Actions->IsRunning() && !bot.Movement->HasDestination) bot.Movement->SetDestination(goal);
          return Distance(At(bot), goal) < 0.9f;
        },
        seconds);
  }

  // "killed 1 by 2; ", from now on.
  std::string defeats;
  void NoteDefeats() {
    auto note = [this](const char* what) {
      return [=, this](const Hit& hit) {
        defeats +=
            Format("{0} {1} by {2}; ", what, hit.victim->PlayerID(), hit.attacker ? hit.attacker->PlayerID() : "nobody")
                .Str();
      };
    };
    host.In([&] {
      ModeEventsBase::OnPlayerKnockedOut->Add(note("knocked out"));
      ModeEventsBase::OnPlayerKilled->Add(note("killed"));
    });
  }

 private:
  int m_Bots = 0;
};

}  // namespace game
