/*
 * Answers requests about match tickets and match rewards. Tickets lie in the backend's memory:
 * Create adds one, FindTicket looks it up by a member's user id, and Cancel and Leave act only if
 * its own id is the requested one too. Rewards change the player's record: Grant pays out and
 * notes the amounts in matchReward, from which Double may pay once more before it empties the
 * list. AnswerMatches registers the handlers with the backend.
 */
#include "backend/local/Areas.h"
#include "backend/local/Belongings.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Matchmaking.h"
#include "foundation/math/Convert.h"
#include "foundation/math/RandomGenerator.h"

namespace game::tessel {
namespace {

// ---- Searching. There are no match servers, so nobody is ever found: the game then hosts a match itself.

// Who left the game while searching must not find himself in a match the next day.
Shared<Ticket>* FindTicket(LocalBackend& backend, const Text& userId) {
  constexpr int64_t kLongestSearch = 5 * 60'000;  // ms
  // Old tickets go whenever somebody looks for one, without a timer. One made at 0 ms is still
  // found at 300,000 and gone at 300,001. The result points into the list, so it holds only until
  // the list changes.
  backend.tickets.RemoveIf([](const auto& ticket) { return ticket->timestamp + kLongestSearch < Time::UtcNow(); });
  return backend.tickets.Find([&](const Shared<Ticket>& ticket) {
    return ticket->users.Find([&](const Shared<UserProfile>& user) { return user && user->userId == userId; });
  });
}

Answer<CreateTicketRequest> Create(LocalBackend& backend, LocalUser& user, const CreateTicketRequest& request) {
  auto profiles = request.users;
  if (profiles.IsEmpty()) profiles.Add(Shared<UserProfile>::Make(UserProfile{.userId = user.Id()}));
  // Former tickets of everybody in the new one go first, so that FindTicket can't come upon an
  // outdated one.
  for (const Shared<UserProfile>& profile : profiles)
    if (profile)
      if (auto former = FindTicket(backend, profile->userId)) backend.tickets.Remove(*former);
  backend.tickets.Add(Shared<Ticket>::Make(Ticket{.id = RandomGenerator::RandomString(12, Convert::ALPHABET_62),
                                                  .timestamp = Time::UtcNow(),
                                                  .users = profiles,
                                                  .searchFields = request.searchFields}));
  return CreateTicketResponse{.result = backend.tickets.Last()};
}

Answer<FetchTicketRequest> Fetch(LocalBackend& backend, LocalUser& user, const FetchTicketRequest&) {
  auto ticket = FindTicket(backend, user.Id());
  return FetchTicketResponse{.ticket = ticket ? *ticket : nullptr};
}

Answer<CancelTicketRequest> Cancel(LocalBackend& backend, LocalUser& user, const CancelTicketRequest& request) {
  auto ticket = FindTicket(backend, user.Id());
  bool exists = ticket && (*ticket)->id == request.ticketId;
  if (exists) backend.tickets.Remove(*ticket);
  // From here on only `exists` may be asked, since `ticket` pointed at the entry that was removed.
  return CancelTicketResponse{.ticketId = request.ticketId, .canceled = exists, .exists = exists};
}

Answer<UnassignTicketRequest> Leave(LocalBackend& backend, LocalUser& user, const UnassignTicketRequest& request) {
  auto ticket = FindTicket(backend, user.Id());
  bool exists = ticket && (*ticket)->id == request.ticketId;
  if (exists)
    (*ticket)->users.RemoveIf([&](const Shared<UserProfile>& profile) {
      // Without ids the caller takes out himself alone; the ticket stays in the list.
      return request.userIds.IsEmpty() ? profile->userId == user.Id() : request.userIds.Contains(profile->userId);
    });
  return UnassignTicketResponse{.ticketId = request.ticketId, .unassigned = exists, .exists = exists};
}

// ---- Rewards

Answer<GrantMatchRewardRequest> Grant(LocalBackend&, LocalUser& user, const GrantMatchRewardRequest& request) {
  if (std::min({request.rewardKeys, request.rewardCoins, request.rewardGems}) < 0)
    return ToResponse(ErrorCode::BadRequest, "A reward takes nothing away.");
  PlayerInfo& info = *user.data->playerInfo;
  UserInventoryModel& inventory = *user.inventory;
  // Keys are paid out of the player's tokens, and each doubler booster adds one key more. With 8
  // asked for, 5 tokens and 3 boosters, keys is 5 and doubled is 3: he gets 8 keys and has no
  // token or booster left. matchReward notes the 5 alone.
  int keys = std::min(request.rewardKeys, info.keyTokens);
  int doubled = std::min(keys, Belongings::Count(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER));
  info.keyTokens -= keys;
  Belongings::Take(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER, doubled);
  Belongings::Give(inventory, {GD::Currency::KE, doubled});

  user.matchReward = Fresh;
  for (auto [id, amount] : {std::pair(GD::Currency::CO, request.rewardCoins),
                            {GD::Currency::GE, request.rewardGems},
                            {GD::Currency::KE, keys}}) {
    Belongings::Give(inventory, {id, amount});
    user.matchReward.Add(Shared<TheoreticalItem>::Make(id, amount));
  }
  InventoryHeroItem* hero = Belongings::FindHero(inventory, request.heroId);
  // Trophies may be negative, unlike the rewards above. The sum is made in 64 bits, so it can't
  // overflow before the clamp: 10 trophies and a change of -25 give 0.
  if (hero) hero->trophy = int(std::clamp<int64_t>(int64_t(hero->trophy) + request.trophies, 0, 1'000'000));
  // Taken from the inventory, so it must come after the hero's change.
  user.data->stats->totalTrophies = Belongings::Trophies(inventory);
  return GrantMatchRewardResponse{.playerInfo = user.data->playerInfo,
                                  .currency = inventory.currency,
                                  .heroId = request.heroId,
                                  .trophies = hero ? hero->trophy : 0,
                                  .keyBoosterCount = Belongings::Count(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER)};
}

// Once for each match, and no more than it gave.
Answer<DoubleMatchRewardRequest> Double(LocalBackend& backend, LocalUser& user,
                                        const DoubleMatchRewardRequest& request) {
  if (user.matchReward.IsEmpty()) return ToResponse(ErrorCode::Forbidden, "There is nothing to double.");
  if (!Belongings::PayExtra(*user.inventory, request.token, backend.rules.ads.adToGemsRate))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  DoubleMatchRewardResponse response{.token = request.token, .reward = Fresh};
  // Goes by what was granted, and takes the first wanted entry with the same id, so an item listed
  // twice in the request counts once. Of 40 granted coins, a wish for 100 gives 40 and one for 25
  // gives 25.
  for (const Shared<TheoreticalItem>& granted : user.matchReward)
    for (const Shared<TheoreticalItem>& wanted : request.reward)
      if (wanted && wanted->id == granted->id) {
        response.reward.Add(Shared<TheoreticalItem>::Make(granted->id, std::min(wanted->amount, granted->amount)));
        Belongings::Give(*user.inventory, *response.reward.Last());
        break;
      }
  user.matchReward = Fresh;
  return response;
}

}  // namespace

void AnswerMatches(LocalBackend& backend) {
  backend.On(&Create);
  backend.On(&Fetch);
  backend.On(&Cancel);
  backend.On(&Leave);
  backend.On(&Grant);
  backend.On(&Double);
}

}  // namespace game::tessel
