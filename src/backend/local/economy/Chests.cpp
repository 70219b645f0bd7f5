/*
 * Answers requests to open a chest and to claim its bonus. Open takes the chest, gives its items
 * at once and keeps the bonus in user.chestBonuses; ClaimBonus finds it there by its contents,
 * takes payment and gives it. So a bonus can be claimed only after its chest was opened.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/protocol/Economy.h"

namespace game::tessel {
namespace {

constexpr int kMostBonuses = 50;  // most are never claimed; the oldest make room

Answer<OpenChestRequest> Open(LocalBackend& backend, LocalUser& user, const OpenChestRequest& request) {
  if (GD::ItemClass::ExtractFromId(request.chestId) != GD::ItemClass::CHEST || !backend.rules.IsItem(request.chestId))
    return ToResponse(ErrorCode::BadRequest, "There is no such chest.");
  if (!Belongings::Take(*user.inventory, request.chestId, 1)) return ToResponse(ErrorCode::Forbidden, "No chest.");
  ChestCustomData chest = *backend.rules.About<ChestCustomData>(request.chestId);
  OpenChestResponse response{.claimedItems = Draw(backend.rules, *user.inventory, chest.buckets)};
  Belongings::Give(*user.inventory, response.claimedItems);
  user.data->playerInfo->chestPoints += chest.chestPoints;
  // Drawn after the first items are given, so a bucket for locked items only doesn't offer one of
  // them again.
  response.bonusItems = Draw(backend.rules, *user.inventory, chest.bonus);
  if (!response.bonusItems.IsEmpty()) user.chestBonuses.Add(response.bonusItems);
  if (user.chestBonuses.Count() > kMostBonuses) user.chestBonuses.RemoveAt(0);
  return response;
}

// Once for each chest. A game opens several ahead, so it says which bonus it means.
Answer<ClaimBonusRequest> ClaimBonus(LocalBackend& backend, LocalUser& user, const ClaimBonusRequest& request) {
  auto isSame = [](const Shared<TheoreticalItem>& kept, const Shared<TheoreticalItem>& named) {
    return kept && named && named->id == kept->id && named->amount == kept->amount;
  };
  // The order of the items doesn't matter, but ids and amounts have to match in full.
  const LocalUser::Items* bonus = user.chestBonuses.Find(
      [&](const LocalUser::Items& kept) { return std::ranges::is_permutation(kept, request.bonusItems, isSame); });
  if (!bonus) return ToResponse(ErrorCode::Forbidden, "There is no such bonus.");
  // Paid only once the bonus is found, so a wrong claim costs nothing.
  if (!Belongings::PayExtra(*user.inventory, request.token, backend.rules.ads.adToGemsRate))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  ClaimBonusResponse response{.claimedItems = *bonus};
  // The response has to hold the items by now, as bonus points into the list that this changes.
  user.chestBonuses.Remove(response.claimedItems);
  Belongings::Give(*user.inventory, response.claimedItems);
  return response;
}

}  // namespace

void AnswerChests(LocalBackend& backend) {
  backend.On(&Open);
  backend.On(&ClaimBonus);
}

}  // namespace game::tessel
