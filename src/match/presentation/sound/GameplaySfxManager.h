/*
 * Keeps the sounds, tuning values and timing state with which events of a match are made audible.
 * Other code calls the public methods directly, while the private handlers take the arguments of
 * match events such as a hit, a score, a crown changing hands or a jump. A sound is set either as
 * a single reference or as an array to pick from. Sounds that aren't due yet wait in a list with
 * their times, and the clock values here are game time in seconds.
 */
#pragma once

#include "foundation/core/MonoSingleton.h"
#include "match/players/DamageInfo.h"
#include "online/records/MatchTypes.h"
#include "ui/sound/SoundIdentityReferenceArray.h"
#include "ui/sound/SoundTrigger.h"

namespace game {

class BrawlPointObject;
class CrownObject;
class NetworkCharacter;
class PlayerData;
class PlayerParticles;
struct HeroConfig;
// The fixed underlying type is what lets handlers take this enum by value without its full
// definition. It has to match the type given there.
enum class FootballEventType : uint8_t;

// One row of a table kept as a list. Nothing in the type stops two rows from carrying the same
// heroId.
struct HeroSFXReference {
  DESCRIBED(HeroSFXReference)
  FIELD(heroId, Text);
  FIELD(sounds, SoundIdentityReferenceArray);
};

// Turns what happens in a match into sound: music, crowd, hits, moves, prizes. What the local player does and suffers
// is the loudest.
class GameplaySfxManager : public MonoSingleton<GameplaySfxManager> {
  DESCRIBED(GameplaySfxManager, MonoSingleton<GameplaySfxManager>)

 public:
  static constexpr float BACKGROUND_VOLUME_MULTIPLIER = 0.35f;

  void OnPlayerTookDamage(const Hit& hit);
  void PlayPunch(Vector3 position, bool isHeavy, float volume = 1,  // of the clip's own
                 float pitch = SoundIdentityReference::kOwnPitch) const;
  void EndGameStarted();  // the music hurries, and ends with the match
  void PlayLaugh(NetworkCharacter* character);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  enum class JumpState { None, SingleJump, DoubleJump };
  // The constants below fill this by position, so big must stay first. Swapped members would still
  // compile but would turn both ranges round, giving large heroes the high pitch.
  struct Pitches {
    float big, small;
  };
  static constexpr Pitches kHit{0.5f, 1.6f}, kLaugh{0.4f, 1.5f};
  static float SizePitch(Hero& hero, Pitches pitches);

  void OnGameplayModeChanged(GameplayMode mode);
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnPlayerKnockOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void OnTeammateRevived(Hero* reviver, Hero* revived);
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnTargetScoreCoundownChange(double deadline);
  void OnCoinActivityChanged(BrawlPointObject* point);
  // The owner can be empty, so test it before use. The particles' handler of this event does the
  // same.
  void OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData> former, CrownObject* crown);
  void WhistleIn(double seconds);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);
  void OnSpawned(Hero* hero);
  void OnJumpedStart(PlayerParticles* particles);
  void OnJumpEnd(PlayerParticles* particles);

  void UpdateHeroSFX();
  void PlayDueWhooshes();
  void Queue(double time, const SoundIdentityReferenceArray& sounds);
  Routine Countdown();

  FIELD(musicPlayer, Ref<SoundSource>);
  FIELD(crowdCountdown, SoundIdentityReference);
  FIELD(crowdWon, SoundIdentityReference);
  FIELD(crowdLost, SoundIdentityReference);
  FIELD(teammateRevived, SoundIdentityReference);
  FIELD(music, List<SoundClipActionExtended>) = List<SoundClipActionExtended>::Empty();
  FIELD(laughs, List<HeroSFXReference>) = List<HeroSFXReference>::Empty();
  FIELD(usualLaugh, SoundIdentityReferenceArray);  // of heroes without one
  FIELD(punch, SoundIdentityReferenceArray);
  FIELD(heavyPunch, SoundIdentityReferenceArray);
  FIELD(whoosh, SoundIdentityReferenceArray);
  FIELD(jumpSfx, SoundIdentityReferenceArray);
  FIELD(feetLanding, SoundIdentityReferenceArray);
  FIELD(feetLandingHeavy, SoundIdentityReferenceArray);
  FIELD(bodyDropSfx, SoundIdentityReferenceArray);
  FIELD(bodyDropSfxHeavy, SoundIdentityReferenceArray);
  FIELD(crowdCheering, SoundIdentityReferenceArray);
  FIELD(pointCollect, SoundIdentityReference);
  FIELD(pointSpawn, SoundIdentityReference);
  FIELD(pointDespawn, SoundIdentityReference);
  FIELD(goalScored, SoundIdentityReferenceArray);
  FIELD(enemyGoalScored, SoundIdentityReferenceArray);
  FIELD(footballWhistle, SoundIdentityReferenceArray);
  FIELD(footballKick, SoundIdentityReferenceArray);
  FIELD(onDamageLaughChance, float) = 0;
  // Read as a share of one, 0.08 is about one in twelve, while the default of 0 above comes to
  // none.
  FIELD(onDamageLocalPlayerLaughChance, float) = 0.08f;
  FIELD(intenseMusicPitch, float) = 1.1f;
  FIELD(intenseMusicVolumeMultiplier, float) = 3;
  FIELD(matchCountdownSeconds, double) = 4.6;

  // Game time.
  double nextPunchWhooshTime = 0, nextHeadbuttWhooshTime = 0, nextPointSpawnTime = 0;
  // Starts out false, so a countdown counts as not yet begun.
  bool countDownStarted = false;
  JumpState jumpState = JumpState::None;
  // Each entry pairs a time with one sound reference rather than an array, so it already says
  // which sound is due.
  std::vector<std::pair<double, SoundIdentityReference>> delayedPlayerWhooshSfx;  // heard when the host has answered
  Ref<Hero> localHero;
  Shared<HeroConfig> localHeroConfig;
};

}  // namespace game
