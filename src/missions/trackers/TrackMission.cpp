/*
 * Ties a tracker to one mission record, tests whether that mission may still advance, and raises
 * its progress. Init comes first, because the other instance methods read the mission without
 * checking that there is one. Subclasses subscribe in OnInit and then report through Advance or
 * AdvanceIf, which tell the MissionManager.
 */
#include "missions/trackers/TrackMission.h"

#include "backend/client/modules/Group.h"
#include "engine/base/Log.h"
#include "match/rules/ModeManagerBase.h"
#include "missions/MissionExtensions.h"
#include "missions/MissionManager.h"
#include "missions/trackers/MissionWays.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/records/GameModeSettings.h"
#include "online/social/TesselTeams.h"

namespace game {

void TrackMission::Init(const Text& type, const Shared<tessel::Mission>& mission) {
  if (!m_type.IsAbsent() || m_mission) return Log::Error("Mission is already inited");
  m_type = type;
  m_mission = mission;
  // Last, so that a subclass finds the type and the mission already set.
  OnInit();
}

void TrackMission::OnGoClicked() {
  if (!m_mission->modes.IsEmpty()) MissionWays::SelectModes(m_mission->modes);
  MissionWays::SelectOneOf(m_mission->heroes);
}

bool TrackMission::MayProgress() const { return !MissionExtensions::IsFinished(*m_mission); }

void TrackMission::Advance(int steps) {
  // Summed in 64 bits, so a large step can't overflow before the cap applies: 8 plus 5 with a
  // target of 10 gives 10.
  m_mission->progress = int(std::min<int64_t>(m_mission->target, int64_t(m_mission->progress) + steps));
  MissionManager::Inst()->OnMissionProgressChanged(m_mission);
}

void TrackMission::AdvanceIf(bool counts) {
  if (counts && MayProgress()) Advance();
}

bool TrackMission::TryGetNumber(int& number, const Text& key) const {
  return MissionExtensions::TryGetNumberParameter(*m_mission, number, key, true);
}

bool TrackMission::FitsHeroAndMode() const {
  const List<Text>&heroes = m_mission->heroes, &modes = m_mission->modes;
  // An empty list allows every hero, and likewise every mode below. If modes are named, one of
  // them must be running.
  if (!heroes.IsEmpty() && !heroes.Contains(LocalPlayerInfo::GetSelectedCharacter("h_panda"))) return false;
  return modes.IsEmpty() ||
         (ModeManagerBase::HasInstance() && modes.Contains(ModeManagerBase::Inst()->Settings()->Id()));
}

int TrackMission::TeamSize() {
  const Shared<tessel::Group>& team = TesselManager::Inst()->Teams->Current;
  return team ? team->Members.Count() : 0;
}

}  // namespace game
