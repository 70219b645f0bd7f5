#pragma once

#include "engine/base/Color.h"
#include "match/hero/NetworkPlayerEventTrigger.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class HeroBonesSnapshot;
struct CachedSnapshot;

// A hero's afterimages: a few copies of its body in its side's colour, used in turn.
class HeroSnapshotPlayer : public Component, public ITeamChangeListener {
  DESCRIBED(HeroSnapshotPlayer, Component)

 public:
  FIELD(disabled, bool) = false;  // only forced ones are shown

  void Init();  // once; by itself when the hero's team is known
  bool Inited() const { return bool(dummy); }
  Color GetSnapshotColor() const;

  // The copy that shows it, or none.
  Ref<HeroBonesSnapshot> Play(bool force);  // the hero as it is drawn now
  Ref<HeroBonesSnapshot> Play(const CachedSnapshot& pose, bool force);

  void OnTeamChanged(uint8_t teamId) override;
  void OnCreate() override;

 private:
  HeroBonesSnapshot* MakeCopy(int index);
  void OnSnapshotCompleted(HeroBonesSnapshot* copy);

  FIELD(snapshotTemplate, Ref<HeroBonesSnapshot>);  // it takes the hero's mesh
  FIELD(snapshotSfx, SoundIdentityReferenceArray);  // for the local hero
  FIELD(maxSnapshots, int) = 5;
  FIELD(bluePlayer, Color) = Color(0, 1, 1);
  FIELD(redPlayer, Color) = Color(1, 0, 0);

  Ref<Hero> m_hero;
  Ref<HeroBonesSnapshot> dummy;
  std::vector<Ref<HeroBonesSnapshot>> Playing, Idle;  // the oldest first
};

}  // namespace game
