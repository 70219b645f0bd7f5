/*
 * Turns match events and the local player's buttons into sounds, and steers the music. OnCreate
 * subscribes to the events, and OnGameplayModeChanged swaps those of football and crown with the
 * mode. OnEachFrame foretells the local hero's swings from input, queues their sounds, plays the
 * ones that are due and starts the final countdown. The jump handlers and UpdateHeroSFX share
 * jumpState, which decides whether a second jump is heard and how the landing sounds.
 */
#include "match/presentation/sound/GameplaySfxManager.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Random.h"
#include "foundation/time/EveryFrames.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/status/PlayerStatusUIStamina.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/brawl/BrawlModeEvents.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "models/SharedCatalog.h"
#include "net/NetworkTime.h"
#include "online/records/GameModeSettings.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(HeroSFXReference);
REGISTER(GameplaySfxManager);

namespace {

constexpr float kOwnVolume = SoundIdentityReference::kOwnVolume, kOwnPitch = SoundIdentityReference::kOwnPitch;

Ref<NetworkCharacter> CharacterOf(PlayerData* player) { return player ? player->Character() : nullptr; }

}  // namespace

float GameplaySfxManager::SizePitch(Hero& hero, Pitches pitches) {
  float scale = hero.Syncher()->Scale();
  // A scale of 1.3 takes the big pitch, give or take 0.05, and 0.8 the small one, give or take
  // 0.1. From 0.9 to 1.1 the sound keeps its own pitch.
  if (scale > 1.1f) return pitches.big + RandomGenerator::Range(-0.05f, 0.05f);
  if (scale < 0.9f) return pitches.small + RandomGenerator::Range(-0.1f, 0.1f);
  return kOwnPitch;
}

void GameplaySfxManager::OnCreate() {
  if (EndsOnHeadless(this)) return;
  ModeEventsBase::OnGameplayModeChanged->Add(this, &GameplaySfxManager::OnGameplayModeChanged);
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &GameplaySfxManager::OnPlayerKnockOut);
  ModeEventsBase::OnPlayerKilled->Add(this, &GameplaySfxManager::OnPlayerKilled);
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplaySfxManager::OnMatchStatusChange);
  ModeEventsBase::OnPlayerTookDamage->Add(this, &GameplaySfxManager::OnPlayerTookDamage);
  ModeEventsBase::OnTeammateRevived->Add(this, &GameplaySfxManager::OnTeammateRevived);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &GameplaySfxManager::OnPlayerScoreChange);
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &GameplaySfxManager::OnTargetScoreCoundownChange);
  BrawlModeEvents::OnPointActivityChanged->Add(this, &GameplaySfxManager::OnCoinActivityChanged);
  PlayerParticles::OnJumpedStart->Add(this, &GameplaySfxManager::OnJumpedStart);
  PlayerParticles::OnJumpEnd->Add(this, &GameplaySfxManager::OnJumpEnd);
  Hero::OnSpawned->Add(this, &GameplaySfxManager::OnSpawned);
  // A mode that was set before this object subscribed is taken up by hand.
  if (ModeManagerBase::HasInstance()) OnGameplayModeChanged(ModeManagerBase::Inst()->GameplayMode());
}

// ---- The match

void GameplaySfxManager::OnGameplayModeChanged(GameplayMode mode) {
  // Both handlers are removed first, so that a change to the same mode does not subscribe one
  // twice.
  FootballModeEvents::OnFootbalEvent->Remove(this, &GameplaySfxManager::OnFootbalEvent);
  CrownModeEvents::OnCrownOwnerChanged->Remove(this, &GameplaySfxManager::OnCrownOwnerChanged);
  if (mode == GameplayMode::Football)
    FootballModeEvents::OnFootbalEvent->Add(this, &GameplaySfxManager::OnFootbalEvent);
  if (mode == GameplayMode::Crown)
    CrownModeEvents::OnCrownOwnerChanged->Add(this, &GameplaySfxManager::OnCrownOwnerChanged);
}

void GameplaySfxManager::OnMatchStatusChange(MatchStatus status, MatchStatus previous) {
  if (status == MatchStatus::Active && !music.IsEmpty()) music[Random::Int(0, music.Count())].Invoke();
  const bool isBeginning = status == MatchStatus::Active && previous != MatchStatus::None;  // else he comes late
  if (isBeginning && ModeManagerBase::Inst()->GameplayMode() == GameplayMode::Football)
    WhistleIn(FootballModeManager::SecondsToKickOff(*ModeManagerBase::Inst()->Settings()));
  // Which track was picked is not remembered here, so all are stopped.
  if (status == MatchStatus::Finished)
    for (const SoundClipActionExtended& track : music) track.Stop();
}

void GameplaySfxManager::EndGameStarted() {
  if (!musicPlayer || !musicPlayer->IsPlaying()) return;
  AudioSource& source = *musicPlayer->Source();
  float left = float(ModeManagerBase::Inst()->MatchTimeLeft());
  source.SetLoop(false);  // on into its ending
  // Places the music so that its end falls on the end of the match. At a pitch of 1.2, 30 seconds
  // left use up 36 seconds of the clip, so one of 120 seconds goes on from 84. A clip too short
  // for that starts at 0.
  source.SetTime(std::max(source.Clip()->Length() - intenseMusicPitch * left, 0.0f));
  source.SetPitch(intenseMusicPitch);
  source.SetVolume(source.Volume() * intenseMusicVolumeMultiplier);
}

void GameplaySfxManager::OnTargetScoreCoundownChange(double deadline) {
  if (!musicPlayer) return;
  // A real deadline quickens the music. When it is called off, the pitch returns to 1 only if more
  // than notifyOnSecondsLeft remain, so the faster music of the closing seconds is kept.
  if (deadline < ModeManagerBase::kNoDeadline) {
    musicPlayer->Source()->SetPitch(intenseMusicPitch);
  } else if (ModeManagerBase::HasInstance()) {
    ModeManagerBase& mode = *ModeManagerBase::Inst();
    if (mode.MatchTimeLeft() > mode.Settings()->notifyOnSecondsLeft) musicPlayer->Source()->SetPitch(1);
  }
}

Routine GameplaySfxManager::Countdown() {
  crowdCountdown.Play();
  // Waits for the last second of the match, or for the mode to go away, so that the routine cannot
  // wait forever once the match is left.
  co_await Until([] { return !ModeManagerBase::HasInstance() || ModeManagerBase::Inst()->MatchTimeLeft() <= 1; });
  if (!NetworkPlayer::HasLocal()) co_return;
  const Team* own = Teams::GetTeam(Teams::LocalTeam());
  // One other team with a higher total is enough to be behind; a tie at the top gets crowdWon.
  bool isBehind = false;
  for (const auto& [id, team] : *Teams::Dict)
    isBehind |= team.Get() != own && team->GetTotalScore() > own->GetTotalScore();
  (isBehind ? crowdLost : crowdWon).Play();
}

// ---- Fights

void GameplaySfxManager::PlayPunch(Vector3 position, bool isHeavy, float volume, float pitch) const {
  // Any() may yield no sound, and the punch is then silent.
  if (const SoundIdentityReference* sound = (isHeavy ? heavyPunch : punch).Any())
    sound->PlayWithMultipledVolume(volume, pitch, false, position);
}

void GameplaySfxManager::OnPlayerTookDamage(const Hit& hit) {
  Ref<NetworkCharacter> attacker = CharacterOf(hit.attacker.Get()), hurt = CharacterOf(hit.victim.Get());
  // Hits on someone who is not healthy are silent here; OnPlayerKnockOut plays a heavy punch of
  // its own.
  if (!attacker || !hurt || hurt->HealthState() != HealthState::Healthy) return;
  if (hit.type > DamageType::ThrownObject && hit.type != DamageType::Projectile) return;
  bool isLocal = attacker->IsControlledLocally() || hurt->IsControlledLocally();
  PlayPunch(hurt->Hero()->BreastPosition(), IsHeavy(hit.type, hit.flags), isLocal ? 1 : BACKGROUND_VOLUME_MULTIPLIER,
            SizePitch(*attacker->Hero(), kHit));
  // One draw decides on the laugh, with a separate chance for fights in which the local player
  // takes part.
  if (Random::Unit() < (isLocal ? onDamageLocalPlayerLaughChance : onDamageLaughChance)) PlayLaugh(attacker.Get());
}

void GameplaySfxManager::OnPlayerKnockOut(const Hit& hit) {
  Ref<NetworkCharacter> attacker = CharacterOf(hit.attacker.Get()), hurt = CharacterOf(hit.victim.Get());
  if (!attacker || !hurt) return;
  bool isLocal = attacker->IsControlledLocally() || hurt->IsControlledLocally();
  PlayPunch(hurt->Hero()->BreastPosition(), true, isLocal ? 1 : BACKGROUND_VOLUME_MULTIPLIER);
  // Strangers' knock-outs are heard at background volume and without a laugh, whereas a kill makes
  // its attacker laugh whoever he is.
  if (isLocal) PlayLaugh(attacker.Get());
}

void GameplaySfxManager::OnPlayerKilled(const Hit& hit) {
  Ref<NetworkCharacter> attacker = CharacterOf(hit.attacker.Get());
  if (!attacker) return;
  if (attacker->IsControlledLocally()) crowdCheering.PlayRandom();
  PlayLaugh(attacker.Get());
}

void GameplaySfxManager::PlayLaugh(NetworkCharacter* character) {
  Ref<PlayerData> record = character->Data();
  if (!record) return;
  // A hero without an entry in laughs gets usualLaugh; the pitch follows his size in both cases.
  const HeroSFXReference* own = laughs.Find([&](auto& laugh) { return laugh.heroId == record->HeroId(); });
  Hero& hero = *character->Hero();
  (own ? own->sounds : usualLaugh).PlayRandom(kOwnVolume, SizePitch(hero, kLaugh), false, hero.BreastPosition());
}

void GameplaySfxManager::OnTeammateRevived(Hero* reviver, Hero* revived) {
  if (reviver->Character()->IsControlledLocally() || revived->Character()->IsControlledLocally())
    teammateRevived.Play();
}

// ---- Prizes

void GameplaySfxManager::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  // Gains of the whole local team are heard, not just the player's own, and losses are silent.
  if (score <= oldScore || player->TeamID() != Teams::LocalTeam() || !ModeManagerBase::HasInstance()) return;
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  if (mode != GameplayMode::Brawl && mode != GameplayMode::Chicken && mode != GameplayMode::Crown) return;
  bool isLocal = player->IsControlledLocally();
  const SoundIdentityReference& sound = isLocal && mode == GameplayMode::Brawl ? pointDespawn : pointCollect;
  // While the effect is playing, the sound is put off by its full duration, counted from now.
  if (isLocal && SuperCoolEffect::IsPlayingNow())
    TaskMaster::AddDelayed({this, [&sound] { sound.Play(); }}, SuperCoolEffect::Inst()->effectDuration);
  else
    sound.Play();
}

// Points that come together are heard one after the other, and of many only the first few.
void GameplaySfxManager::OnCoinActivityChanged(BrawlPointObject* point) {
  if (!point->IsActive()) return;
  Vector3 place = point->GetTransform()->Position();
  // nextPointSpawnTime is the next free slot, and each point moves it on by 0.1, heard or not. Of
  // ten points at once, the first sounds immediately, the next five after 0.1 to 0.5 seconds, and
  // the other four are silent.
  double wait = nextPointSpawnTime - Clock::Now();
  if (wait <= 0) {
    pointSpawn.Play(place);
    nextPointSpawnTime = Clock::Now();
  } else if (wait < 0.55) {
    TaskMaster::AddDelayed({this, [this, place] { pointSpawn.Play(place); }}, wait);
  }
  nextPointSpawnTime += 0.1;
}

void GameplaySfxManager::OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData>, CrownObject*) {
  if (owner && owner->IsControlledLocally()) crowdCheering.PlayRandom();
}

void GameplaySfxManager::OnFootbalEvent(FootballEventType type, Ref<PlayerData> player) {
  // Each football event other than a goal sounds as a kick at the ball, if there is one.
  if (type != FootballEventType::Goal) {
    if (BallTransform::HasInstanceCheck()) footballKick.PlayRandom(BallTransform::Inst()->GetTransform()->Position());
    return;
  }
  // A goal without a known player counts as the enemy's. The local player's own goal is louder,
  // 0.8 against 0.5.
  bool isOurs = player && player->TeamID() == Teams::LocalTeam();
  (isOurs ? goalScored : enemyGoalScored).PlayRandom(player && player->IsControlledLocally() ? 0.8f : 0.5f, kOwnPitch);
  WhistleIn(FootballModeManager::ROUND_RESET_DELAY);
}

void GameplaySfxManager::WhistleIn(double seconds) {
  TaskMaster::AddDelayed({this, [this] { footballWhistle.PlayRandom(); }}, seconds);
}

// ---- The local player's moves

void GameplaySfxManager::OnSpawned(Hero* hero) {
  if (!hero->Character()->IsControlledLocally()) return;
  localHero = hero;
  localHeroConfig = hero->Character()->Config();
  // The catalogue fills in when the character has no config yet; UpdateHeroSFX stays idle without
  // one.
  if (!localHeroConfig) localHeroConfig = SharedCatalog::GetConfig(hero->HeroId());
}

void GameplaySfxManager::OnJumpedStart(PlayerParticles* particles) {
  if (!particles->IsLocal()) return;
  jumpState = JumpState::SingleJump;
  jumpSfx.PlayRandom(particles->Hero->BreastPosition());
}

void GameplaySfxManager::OnJumpEnd(PlayerParticles* particles) {
  if (!particles->IsLocal()) return;
  Hero& hero = *particles->Hero;
  // The bound is 1.2 here but 1.1 in SizePitch, so a hero of scale 1.15 has the big pitch and yet
  // lands with the normal sounds.
  bool isHeavy = hero.Syncher()->Scale() > 1.2f;
  // After a double jump, or when not healthy, he lands on his body. This must be read before
  // jumpState is reset below.
  bool onFeet = jumpState != JumpState::DoubleJump && hero.Character()->HealthState() == HealthState::Healthy;
  const SoundIdentityReferenceArray& sounds =
      onFeet ? (isHeavy ? feetLandingHeavy : feetLanding) : (isHeavy ? bodyDropSfxHeavy : bodyDropSfx);
  sounds.PlayRandom(hero.BreastPosition());
  jumpState = JumpState::None;
}

void GameplaySfxManager::OnEachFrame() {
  UpdateHeroSFX();
  PlayDueWhooshes();
  // The clock is looked at only every 30 frames, and countDownStarted keeps later looks from
  // starting a second countdown.
  if (!EveryFrames(30) || countDownStarted || !ModeManagerBase::HasInstanceNoCheck()) return;
  Ref<ModeManagerBase> mode = ModeManagerBase::Inst();  // none once the player is leaving
  if (!mode || mode->MatchStatus() != MatchStatus::Active || mode->MatchTimeLeft() >= matchCountdownSeconds) return;
  countDownStarted = true;
  Start(Countdown());
}

// A swing is heard when the host's answer shows it.
void GameplaySfxManager::UpdateHeroSFX() {
  if (!localHero || !localHeroConfig || !PlayerStatusUIStamina::CanPlayWhoosh(*localHero)) return;
  double now = Clock::Now();
  const Movement& movement = *localHero->Movement;
  auto isPowerPunching = [] { return PlayerParticles::Local() && PlayerParticles::Local()->IsPowerPunching; };
  // The earliest moment for the next punch. A press shortly before it is kept: with the next one
  // due at 10.3, a press at 10.2 counts for 10.3 if kPressMemory exceeds 0.1. With a duration of
  // 0.2 and an interval of 0.3 at multiplier 1, the one after is due at 10.8.
  double punch = std::max(now, nextPunchWhooshTime);
  if (punch - now < PunchAction::kPressMemory &&
      (VirtualInput::WentDown("hit") || (VirtualInput::WentUp("hit") && isPowerPunching()))) {
    nextPunchWhooshTime = punch + localHeroConfig->punchDuration +
                          localHeroConfig->punchInterval * movement.punching->PunchIntervalMultiplier.Value();
    Queue(punch + net::NetworkTime::Rtt(), whoosh);
  } else if (now > nextHeadbuttWhooshTime && VirtualInput::WentDown("dive")) {
    // Unlike a punch, a headbutt has no press memory: pressing "dive" too early is lost here.
    nextHeadbuttWhooshTime =
        now + localHeroConfig->headbuttInterval * movement.headbutting->HeadbuttIntervalMultiplier.Value();
    Queue(now + 0.1 + net::NetworkTime::Rtt(), whoosh);
  } else if (jumpState == JumpState::SingleJump && VirtualInput::WentDown("jump")) {
    // Moving on to DoubleJump keeps further presses in the same flight silent. This sound does not
    // wait for the round trip, as the swings do.
    jumpState = JumpState::DoubleJump;
    Queue(now + 0.1, jumpSfx);
  }
}

void GameplaySfxManager::Queue(double time, const SoundIdentityReferenceArray& sounds) {
  // The sound is picked now and stored with its time; pitch and place are left for when it is
  // played.
  if (const SoundIdentityReference* sound = sounds.Any()) delayedPlayerWhooshSfx.emplace_back(time, *sound);
}

void GameplaySfxManager::PlayDueWhooshes() {
  // The predicate also plays the sound, which works because erase_if tests each entry exactly
  // once. Entries due after the hero is gone are dropped in silence.
  std::erase_if(delayedPlayerWhooshSfx, [this](const auto& whoosh) {
    if (whoosh.first >= Clock::Now()) return false;
    if (localHero) whoosh.second.Play(kOwnVolume, SizePitch(*localHero, kHit), false, localHero->BreastPosition());
    return true;
  });
}

}  // namespace game
