/*
 * Answers a share with the result set beforehand, and puts the text into the clipboard only if
 * that is Shared; an error always gives NotShared.
 */
#include "services/LocalShareSheet.h"

#include "engine/world/Clipboard.h"

namespace services {

ShareSheet& ShareSheet::Inst() { return *LocalShareSheet::Current; }

void LocalShareSheet::Share(const Text& text, Callback<Result, Text> done) {
  Reply("Share " + text, [this, text, done](const Text& error) {
    if (!error.IsAbsent()) return done(Result::NotShared, target);
    if (result == Result::Shared) engine::Clipboard::Set(text);
    done(result, target);
  });
}

}  // namespace services
