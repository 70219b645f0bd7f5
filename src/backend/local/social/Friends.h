#pragma once

#include "backend/local/store/LocalUsers.h"

namespace game::tessel {

List<Shared<PlayerProfileModel>> FriendsOf(LocalUsers& users, const LocalUser& user);

inline Text FeedTopic(const Text& ownerId) { return "feed/" + ownerId; }

}  // namespace game::tessel
