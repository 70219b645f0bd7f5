/*
 * Reads and writes picture addresses with variants for each platform. Create turns a plain address
 * or JSON into full addresses, Url picks the one to fetch, and AsString goes back to text.
 */
#include "foundation/download/MultyUrl.h"

#include "engine/base/Json.h"
#include "foundation/core/Tools.h"

namespace game {

REGISTER(MultyUrl);

namespace {

// "https://host/banner_ios.pvr" for "_ios.pvr" beside "https://host/banner.png".
Text Expand(const Text& variant, const char* postfix, std::string_view url) {
  if (variant != postfix) return variant;
  size_t name = url.rfind('/') + 1, dot = url.find_last_of('.');  // without a slash it begins at 0
  return Text(url.substr(0, dot != std::string_view::npos && dot >= name ? dot : url.size())) + postfix;
}

}  // namespace

MultyUrl MultyUrl::Create(const Text& value) {
  MultyUrl address;
  if (value.StartsWith("{") && value.EndsWith("}"))
    address = FromJson<MultyUrl>(value);
  else
    address.url = value;
  // Done after either branch; a plain address leaves the variants empty, and Expand returns them
  // unchanged.
  address.android = Expand(address.android, ANDROID_POSTFIX, address.url);
  address.ios = Expand(address.ios, IOS_POSTFIX, address.url);
  return address;
}

// Expands again, since the fields can also be filled without Create.
Text MultyUrl::Url() const { return android.IsEmpty() ? url : Expand(android, ANDROID_POSTFIX, url); }

Text MultyUrl::AsString(const MultyUrl& value) {
  if (value.android.IsEmpty() && value.ios.IsEmpty()) return value.url;
  MultyUrl address = value;
  auto shorten = [&](Text& variant, const char* postfix) {
    if (!variant.IsEmpty() && value.url.StartsWith(Tools::RemovePostfix(variant, postfix) + ".")) variant = postfix;
  };
  shorten(address.android, ANDROID_POSTFIX);
  shorten(address.ios, IOS_POSTFIX);
  return ToJson(address);
}

}  // namespace game
