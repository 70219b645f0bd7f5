#pragma once

#include "engine/base/Event.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentObject.h"

namespace game {

// Makes the links that invite, and keeps those that opened the game until somebody has acted on them.
class FirebaseDynamicLinks : public MonoDontDestroySingleton<FirebaseDynamicLinks> {
  DESCRIBED(FirebaseDynamicLinks, MonoDontDestroySingleton<FirebaseDynamicLinks>)

 public:
  using Parameters = Map<Text, Text>;

  struct SocialTags {  // shown where a link is shared
    DESCRIBED(SocialTags)
    FIELD(title, Text);
    FIELD(description, Text);
    FIELD(picture, Text);
  };

  static inline PerWorld<Event<Text, Parameters>> OnLinkReceived;  // once for each link while the game runs

  FIELD(suppressWarnings, bool) = false;
  FIELD(URI_PREFIX, Text);  // of the links
  FIELD(webAddress, Text);  // the game's, with "/" at its end
  FIELD(TagParams, SocialTags);

  // The long one comes at once, and in place of a short one that can't be had. Developers get no other.
  void CreateLink(const Callback<Text>& callback, bool shorten, const Parameters& urlParams);
  List<std::pair<Text, Parameters>> GetLinksWithParameter(const Text& param) const;  // without one: all
  void RemoveLinks(const List<Text>& links);
  static void Reopen(const Text& link);  // it led nowhere: the next tap on it counts again

  static Parameters DecodeQueryParameters(const Text& link);  // as they stand: nothing is unescaped

 protected:
  void OnAwake() override;

 private:
  static inline const PersistentObject<List<Text>> ReceivedLinks{"received_dynamic_links", List<Text>::Empty()};
  static inline const PersistentObject<Map<Text, Text>> CachedShortLinks{"cached_short_links",
                                                                         Map<Text, Text>::Empty()};
  static inline PerWorld<Set<Text>> ReceivedLinksHash;

  Text CreateLongLink(const Parameters& urlParams) const;
  void ShortenDynamicLink(const Text& longLink, const Callback<Text>& callback);
  void OnReceived(const Text& link);

  List<Text> CachedReceivedLinks = List<Text>::Empty();  // while the preferences are wiped
};

}  // namespace game
