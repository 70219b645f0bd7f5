#pragma once

// What the backend answers, with a file for each area.
namespace game::tessel {

class LocalBackend;
struct LocalUser;
struct Rules;

void AnswerAccounts(LocalBackend& backend);
void AnswerCloudSaves(LocalBackend& backend);
void AnswerUserEvents(LocalBackend& backend);
void KeepBans(LocalBackend& backend);

void AnswerFriends(LocalBackend& backend);
void AnswerDirectMessages(LocalBackend& backend);
void AnswerFeeds(LocalBackend& backend);
void AnswerInvitations(LocalBackend& backend);
void AnswerGroups(LocalBackend& backend);
void AnswerRooms(LocalBackend& backend);
void AnswerRoomSeats(LocalBackend& backend);

void AnswerTickets(LocalBackend& backend);
void AnswerMatchServers(LocalBackend& backend);

void AnswerMatchRewards(LocalBackend& backend);
void AnswerHeroes(LocalBackend& backend);
void AnswerShop(LocalBackend& backend);
void AnswerChests(LocalBackend& backend);
void AnswerWheel(LocalBackend& backend);
void AnswerPass(LocalBackend& backend);
void AnswerProgress(LocalBackend& backend);
void AnswerBoards(LocalBackend& backend);

void AnswerTheRest(LocalBackend& backend);

// What changes by itself: key tokens come back, seasons end, items expire. Before each request about a player's record.
void LetTimePass(const Rules& rules, LocalUser& user);

}  // namespace game::tessel
