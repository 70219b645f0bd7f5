#pragma once

// What the backend answers, with a file for each area.
namespace game::tessel {

class LocalBackend;
struct LocalUser;
struct Rules;

void AnswerAccounts(LocalBackend& backend);
void AnswerMatches(LocalBackend& backend);
void AnswerHeroes(LocalBackend& backend);
void AnswerShop(LocalBackend& backend);
void AnswerProgress(LocalBackend& backend);
void AnswerBoards(LocalBackend& backend);
void AnswerTheRest(LocalBackend& backend);  // the last: whatever nobody else does

// What changes by itself: key tokens come back, seasons end. Before each request of a player.
void LetTimePass(const Rules& rules, LocalUser& user);

}  // namespace game::tessel
