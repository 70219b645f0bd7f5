/*
 * Makes links that carry an address inside the game, and reads them back without asking a server.
 * LongLink puts the address into a query, and Shorten turns that into a Base64 code. AddressIn
 * understands both forms, and Open raises OnReceived with the result for links from the launch and
 * from the running app.
 */
#include "services/LocalLinks.h"

#include <curl/curl.h>

#include "engine/storage/Base64.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"

namespace services {

Links& Links::Inst() { return *LocalLinks::Current; }

namespace {

constexpr std::string_view kMark = "?link=", kShortMark = "/s-";

// The converted text belongs to curl, so it is copied and then given back with curl_free. A failed
// conversion, which is null, becomes an empty string.
std::string Converted(char* (*convert)(std::string_view), std::string_view text) {
  char* converted = convert(text);
  std::string result = converted ? converted : "";
  curl_free(converted);
  return result;
}
std::string Escape(std::string_view text) {
  return Converted([](std::string_view from) { return curl_easy_escape(nullptr, from.data(), int(from.size())); },
                   text);
}
std::string Unescape(std::string_view text) {
  return Converted(
      [](std::string_view from) { return curl_easy_unescape(nullptr, from.data(), int(from.size()), nullptr); }, text);
}

// Base64 with letters that links may hold, and without padding: messengers cut off what could end a sentence.
void Swap(std::string& text, std::string_view from, std::string_view to) {
  for (char& letter : text)
    if (size_t at = from.find(letter); at != std::string_view::npos) letter = to[at];
}

// The address in a link of ours; absent in others.
Text AddressIn(const Text& link) {
  std::string_view text = link;
  if (size_t at = text.find(kMark); at != std::string_view::npos) {
    text.remove_prefix(at + kMark.size());
    // Ends at the first "&", which can't belong to the address: Escape has made "%26" of those.
    return Unescape(text.substr(0, text.find('&')));
  }
  if (size_t at = text.find(kShortMark); at != std::string_view::npos) {
    std::string code(text.substr(at + kShortMark.size()));
    Swap(code, "-_", "+/");
    // A full stop that a sentence left behind the link isn't part of the code.
    code.resize(code.find_last_not_of('.') + 1);
    // Restores the padding to a multiple of four: "aG9tZQ" has 6 letters, (6 + 3) / 4 * 4 is 8, so
    // two "=" are added and it decodes to "home".
    code.resize((code.size() + 3) / 4 * 4, '=');
    if (auto bytes = engine::Base64::Decode(code)) return std::string(bytes->begin(), bytes->end());
  }
  return {};
}

}  // namespace

LocalLinks::LocalLinks() {
  engine::App::OnDeepLink->Add(this, &LocalLinks::Open);
  // Later, because nobody can listen to OnReceived yet while the constructor runs.
  Later(0, [this] { Open(engine::Device::Facts->launchAddress); });
}

void LocalLinks::Open(const Text& link) {
  // Links without an address of ours raise nothing.
  if (Text address = AddressIn(link); !address.IsEmpty()) OnReceived.RaiseGuarded(address);
}

Text LocalLinks::LongLink(const LinkSettings& settings) {
  Note("LongLink " + settings.address);
  // The address must be escaped, or its own "&" would end it in AddressIn: "race/7" becomes
  // "race%2F7". Title, text and picture follow only where they are set.
  std::string link = settings.domain.Str() + std::string(kMark) + Escape(settings.address);
  for (auto [name, value] : {std::pair("&app=", &settings.application),
                             {"&title=", &settings.title},
                             {"&text=", &settings.description},
                             {"&picture=", &settings.picture}})
    if (!value->IsEmpty()) link += name + Escape(*value);
  return link;
}

void LocalLinks::Shorten(const Text& longLink, Callback<ShortLink, Text> done) {
  Reply("Shorten " + longLink, [this, longLink, done](const Text& error) {
    if (!error.IsAbsent()) return done({}, error);
    // Only the address gets into the short link; title, text and picture are dropped.
    Text address = AddressIn(longLink);
    std::span letters(reinterpret_cast<const uint8_t*>(address.c_str()), size_t(address.Size()));
    std::string code = engine::Base64::Encode(letters).Str();
    Swap(code, "+/", "-_");
    code.resize(code.find_last_not_of('=') + 1);
    // All before the mark is the domain. Its closing slashes go, as kShortMark brings one.
    std::string domain = longLink.Str().substr(0, longLink.Str().find(kMark));
    while (domain.ends_with('/')) domain.pop_back();
    done({domain + std::string(kShortMark) + code, warnings}, {});
  });
}

}  // namespace services
