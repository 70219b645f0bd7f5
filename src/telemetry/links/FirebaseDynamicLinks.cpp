/*
 * Builds links from parameters and takes in those that arrive. CreateLink makes the long form, may
 * have it shortened, and hands the result to the callback either at once or when the service
 * answers. An arriving link is stored until RemoveLinks takes it out, while a separate set, not
 * kept in the preferences, holds those already announced in this run. The two are independent:
 * RemoveLinks leaves the set alone, and Reopen touches nothing else.
 */
#include "telemetry/links/FirebaseDynamicLinks.h"

#include "engine/world/Device.h"
#include "engine/world/WorldSettings.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "services/Links.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(FirebaseDynamicLinks::SocialTags);
REGISTER(FirebaseDynamicLinks);

namespace {

std::vector<Text> SplitWithoutEmpty(const Text& text, char separator) {
  std::vector<Text> parts = text.Split(separator);
  std::erase_if(parts, [](const Text& part) { return part.IsEmpty(); });
  return parts;
}

Text QueryOf(std::string_view link) {
  link = link.substr(0, link.find('#'));
  size_t start = link.find_first_not_of('?', link.find('?'));
  return start == link.npos ? "" : link.substr(start);
}

}  // namespace

void FirebaseDynamicLinks::OnAwake() {
  services::Links::Inst().OnReceived.Add(this, &FirebaseDynamicLinks::OnReceived);
  // The received links outlive a wipe of the preferences: they are copied before it and written
  // back after it.
  PlayerPrefsExtension::OnBeforeDeletePrefs->Add(this, [this] { CachedReceivedLinks = ReceivedLinks.Value(); });
  PlayerPrefsExtension::OnAfterDeletePrefs->Add(this, [this] { ReceivedLinks.SetValue(CachedReceivedLinks); });
}

// ---- Making links

void FirebaseDynamicLinks::CreateLink(const Callback<Text>& callback, bool shorten, const Parameters& urlParams) {
  Text longLink = CreateLongLink(urlParams);
  if (shorten && !WorldSettings::Current->HasArgument("-dev")) return ShortenDynamicLink(longLink, callback);
  Log::Info("Dynamic link created: " + longLink);
  callback(longLink);
}

Text FirebaseDynamicLinks::CreateLongLink(const Parameters& urlParams) const {
  if (urlParams.IsEmpty()) Log::Error("Error: URL Params are empty");
  Text query;
  // Nothing is escaped here: a=1 and b=2 become '?a=1&b=2', so a key or value mustn't hold '&',
  // ';' or '#' if it is to be decoded whole.
  for (const auto& [key, value] : urlParams) query += (query.IsEmpty() ? "?" : "&") + key + "=" + value;
  return services::Links::Inst().LongLink({.address = webAddress + query,
                                           .domain = URI_PREFIX,
                                           .application = Device::Facts->identifier,
                                           .title = TagParams.title,
                                           .description = Localization::Translate(TagParams.description),
                                           .picture = TagParams.picture});
}

void FirebaseDynamicLinks::ShortenDynamicLink(const Text& longLink, const Callback<Text>& callback) {
  if (Text known = CachedShortLinks.Value().Get(longLink); !known.IsEmpty()) return callback(known);
  auto onAnswer = [=, this](const services::ShortLink& link, const Text& error) {
    if (!error.IsAbsent()) {
      Log::Error("GetShortLinkAsync encountered an error: " + error);
      // The failure isn't cached, so the next call asks the service again.
      return callback(longLink);
    }
    if (!suppressWarnings)
      for (const Text& warning : link.warnings) Log::Info("WARNING: " + warning);
    // Read anew at the answer, so short links stored meanwhile aren't lost.
    Map<Text, Text> cache = CachedShortLinks;
    cache.Set(longLink, link.address);
    CachedShortLinks.SetValue(cache);
    Log::Info("Short dynamic link created: " + link.address);
    callback(link.address);
  };
  services::Links::Inst().Shorten(longLink, {this, onAnswer});
}

// ---- Those that came

void FirebaseDynamicLinks::OnReceived(const Text& link) {
  // The set decides, not the stored list, so a link kept from an earlier run is announced once
  // more when it arrives again.
  if (!ReceivedLinksHash->Add(link)) return;
  if (List<Text> stored = ReceivedLinks; !stored.Contains(link)) {
    stored.Add(link);
    ReceivedLinks.SetValue(stored);
  }
  Log::Info("Dynamic link received: " + link);
  OnLinkReceived->RaiseGuarded(link, DecodeQueryParameters(link));
}

auto FirebaseDynamicLinks::GetLinksWithParameter(const Text& param) const -> List<std::pair<Text, Parameters>> {
  List<std::pair<Text, Parameters>> found;
  for (const Text& link : ReceivedLinks.Value())
    if (Parameters query = DecodeQueryParameters(link); param.IsEmpty() || query.Contains(param))
      found.Add({link, query});
  return found;
}

void FirebaseDynamicLinks::RemoveLinks(const List<Text>& links) {
  List<Text> stored = ReceivedLinks;
  if (stored.RemoveIf([&](const Text& link) { return links.Contains(link); }) > 0) ReceivedLinks.SetValue(stored);
}

void FirebaseDynamicLinks::Reopen(const Text& link) { ReceivedLinksHash->Remove(link); }

auto FirebaseDynamicLinks::DecodeQueryParameters(const Text& link) -> Parameters {
  auto query = Parameters::Empty();
  for (const Text& piece : SplitWithoutEmpty(QueryOf(link).Replace(";", "&"), '&')) {
    std::vector<Text> parts = SplitWithoutEmpty(piece, '=');
    if (parts.empty()) continue;
    Text value = "";
    // Rejoins a value that held '=' itself; since empty parts were dropped, 'b=x==y' gives 'x=y'.
    for (size_t i = 1; i < parts.size(); ++i) value += (i > 1 ? "=" : "") + parts[i];
    // A repeated key collects its values: 'a=1&a=2' gives '1,2'.
    if (!query.Add(parts[0], value)) query[parts[0]] += "," + value;
  }
  return query;
}

}  // namespace game
