/*
 * Counts the warnings and errors of a running game, compares what is alive after each round, and
 * reports when nothing changes for too long. Everything meets in the log: CompareCounts and
 * OnStandstill write errors, and OnLine, which listens to the log, adds them to the faults in
 * Result. The end of a match stores the arena's name; the next main menu that is built counts the
 * round and clears the name. With a positive number after -rounds the game quits at that round, or
 * earlier at a standstill.
 */
#include "devtools/selfplay/SoakWatch.h"

#include <unistd.h>

#include <fstream>

#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Life.h"
#include "engine/world/WorldSettings.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/ModeManagerBase.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "net/NetworkManager.h"
#include "online/MatchSearch.h"
#include "online/TesselManager.h"

namespace game {

REGISTER(SoakWatch);

namespace {

constexpr size_t kMostKept = 20;
constexpr float kLongestFrame = 0.1f;  // s; on a slow machine the game gets no further in a longer one

// atoi also gives 0 for text that doesn't begin with a number, so such an argument sets no end
// either.
int WantedRounds() { return std::atoi(WorldSettings::Current->ArgumentAfter("-rounds").c_str()); }  // 0: no end

// Where the game is. Any change of it is progress; so is a match's clock.
Text Stage() {
  Text stage = Scenes::ActiveName();
  if (MenuManager::IsReady->Value) {
    if (MenuManager::Inst()->rewardManager->Current) return stage + ", presenting a reward";
    return stage + (TesselManager::Inst()->Search->IsAwaitingMatch() ? ", searching" : ", ready");
  }
  Ref<ModeManagerBase> match = ModeManagerBase::HasInstanceNoCheck() ? ModeManagerBase::Inst() : nullptr;
  if (!match) return stage;
  // Clamped before the cast, since a double beyond int's range can't be converted. 75.8 reads as
  // 75, so a running clock changes the text about once a second.
  double left = match->MatchTimeLeft();
  return Format("{0}, {1}, {2} s left", stage, match->MatchStatus(), int(std::clamp(left, 0.0, 9999.0)));
}

std::map<std::string, int> CountAll() {
  return {{"components", Scenes::FindAll<Component>(WithInactive).Count()},
          {"routines", Life::Current->routines.Count()},
          {"listeners to the match's status", ModeEventsBase::OnMatchStatusChange->Count()},
          {"listeners to damage", ModeEventsBase::OnPlayerTookDamage->Count()},
          {"listeners to new heroes", Hero::OnSpawned->Count()},
          {"listeners to lost connections", net::NetworkManager::OnClientDisconnected->Count()}};
}

int ResidentMb() {
  int64_t pages = 0;
  // The second number is the resident size in pages; the first is read into the same variable and
  // overwritten.
  std::ifstream("/proc/self/statm") >> pages >> pages;
  // Shifting by 20 turns bytes into MB: 51200 pages of 4096 bytes are 209715200 bytes, or 200 MB.
  return int(pages * sysconf(_SC_PAGESIZE) >> 20);
}

Text SavePicture() {
  if (!Window::IsOpen()) return "Without a window there is no picture.";
  // A blind painter is made to draw this one frame, then gets its old state back.
  bool wasBlind = std::exchange(Painter::Current->isBlind, false);
  Painter::Current->DrawFrame();
  Painter::Current->isBlind = wasBlind;
  Files::Path file = Files::DataFolder() / "standstill.png";
  Bytes png = Screen::Capture().ToPng();
  Files::Write(file, {png.begin(), png.end()});
  return "See " + Text(file.string());
}

}  // namespace

bool SoakWatch::Verdict::IsPassed() const { return faults == 0 && rounds >= WantedRounds(); }

void SoakWatch::OnCreate() {
  Log::OnLine->Add(this, &SoakWatch::OnLine);
  Scenes::OnBuilt->Add(this, &SoakWatch::OnSceneBuilt);
  App::OnQuitting->Add(this, &SoakWatch::End);
  // The name has to be taken now; once the menu is built, ActiveName gives the menu's.
  ModeEventsBase::OnMatchStatusChange->Add(this, [this](MatchStatus status, MatchStatus) {
    if (status == MatchStatus::Finished) m_PlayedArena = Scenes::ActiveName();
  });
}

void SoakWatch::OnLine(const Text& text, const Text&, Log::Kind kind) {
  if (kind == Log::Kind::Info) return;
  if (tolerated.Find([&](const Text& part) { return text.Contains(part); })) return;
  // The count goes on after the list is full: the 21st fault makes it 21, while 20 texts are kept.
  ++Result->faults;
  if (Result->firstFaults.size() < kMostKept) Result->firstFaults.push_back(text.Str());
}

// The arena is gone and the menu hasn't begun: whatever differs from the last time has been left behind.
void SoakWatch::OnSceneBuilt() {
  // A menu with no finished match before it, such as the first one, is no round.
  if (Scenes::ActiveName() != GameplayConst::Scenes::MainMenu || m_PlayedArena.IsEmpty()) return;
  ++Result->rounds;
  // Comes after the count and before the name is cleared, as its line shows both.
  CompareCounts();
  m_PlayedArena = {};
  if (Result->rounds == WantedRounds()) App::Quit();
}

void SoakWatch::CompareCounts() {
  Text line = Format("Round {0} is over, in {1}: {2} MB,", Result->rounds, m_PlayedArena, ResidentMb());
  for (const auto& [what, count] : CountAll()) {
    line += Format(" {0} {1},", count, what);
    // try_emplace leaves an existing entry alone, so the first round just sets the mark. With 40,
    // 43 and 42 the second round logs an error and the third is silent, as the mark stays at 43.
    int& highest = m_Highest.try_emplace(what, count).first->second;
    if (count > highest) Log::Error(Format("There are more and more {0}: {1} after {2}.", what, count, highest));
    highest = std::max(highest, count);
  }
  Log::Info(line + Format(" {0} faults.", Result->faults));
}

void SoakWatch::OnEachFrame() {
  // A frame of 5 s adds only 0.1 s, so a patience of 60 s takes at least some 600 frames without a
  // change.
  if (Text stage = Stage(); stage != m_Stage) {
    m_Stage = stage;
    m_StandsFor = 0;
  } else if ((m_StandsFor += std::min(Clock::RealDelta(), kLongestFrame)) > patience) {
    OnStandstill();
  }
}

void SoakWatch::OnStandstill() {
  // Starts over, or a game without an end would report the same standstill in each following
  // frame.
  m_StandsFor = 0;
  Log::Error(Format("No progress for {0} s: {1}. {2}", patience, m_Stage, SavePicture()));
  if (WantedRounds() > 0) App::Quit();
}

void SoakWatch::End() const {
  Log::Info(Format("Rounds played: {0}. Faults: {1}.", Result->rounds, Result->faults));
  for (const std::string& fault : Result->firstFaults) Log::Info("  " + fault);
}

}  // namespace game
