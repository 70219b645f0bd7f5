/*
 * Keeps an object only on the locally controlled hero: headless servers drop it on creation,
 * others once the hero is ready, and without a hero above it, it stays as it is.
 */
#include "match/presentation/markers/DestroyIfNotLocalPlayer.h"

#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"

namespace game {

REGISTER(DestroyIfNotLocalPlayer);

void DestroyIfNotLocalPlayer::OnCreate() {
  if (net::NetworkServer::IsHeadless()) DestroyNow(GetObject());
}

Routine DestroyIfNotLocalPlayer::Decide() {
  Ref<Hero> hero = GetInParents<Hero>();
  if (!hero) co_return;
  co_await Until([&] { return hero->IsReady(); });
  if (!hero->Character()->IsControlledLocally())
    Destroy(Ref(GetObject()));
  else if (shownWhenLocal)
    shownWhenLocal->SetActive(true);
}

}  // namespace game
