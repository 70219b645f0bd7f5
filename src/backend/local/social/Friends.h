#pragma once

#include "backend/local/store/LocalUsers.h"

namespace game::tessel {

List<Shared<PlayerProfileModel>> FriendsOf(LocalUsers& users, const LocalUser& user);

// Whether somebody is there, when he was, and what he is doing is for his friends. A friend may have gone while the
// game was away, so others are passed over.
std::vector<const LocalUser*> WhomHeMaySee(LocalUsers& users, const Text& userId, const List<Text>& ids);

inline Text FeedTopic(const Text& ownerId) { return "feed/" + ownerId; }

}  // namespace game::tessel
