/*
 * Turns the JSON files below two content folders into catalog rows and into a map of title data.
 * Both lists are built through ReadBelow, which runs each file's loading, parsing and use inside
 * Read, so that a Fault is reported with the path of the file it came from. The overload for one
 * key loads its text directly, without parsing it.
 */
#include "models/ShippedData.h"

#include "engine/world/Breakdown.h"
#include "engine/world/Resources.h"

namespace game {
namespace {

// The name is the path without the folder: "TitleData/x" gives "x". So the folder must be passed
// with its closing slash.
template <class Use>  // with the name of each file and what it holds
void ReadBelow(std::string_view folder, Use use) {
  for (const Text& path : Resources::PathsBelow(folder))
    ShippedData::Read(
        path, [&] { use(Text(path.View().substr(folder.size())), ParseJson(Resources::Load<TextAsset>(path)->text)); });
}

}  // namespace

void ShippedData::Read(const Text& file, FunctionRef<void()> read) {
  try {
    read();
  } catch (const Fault& fault) { Breakdown::OnDamagedGame(file + ": " + fault.what()); }
}

List<Shared<CatalogItem>> ShippedData::Catalog() {
  auto rows = List<Shared<CatalogItem>>::Empty();
  auto add = [&](const Value& tree) {
    auto row = FromTree<Value::Object>(tree);
    row.Set("customData", ToJson(row.Get("customData")));  // so that people can read it, it is no text in the file
    rows.Add(FromTree<Shared<CatalogItem>>(row));
  };
  ReadBelow("Catalogue/", [&](const Text&, const Value& tree) {
    // A file may hold a single row or an array of rows.
    if (!tree.AsArray()) return add(tree);
    for (const Value& row : *tree.AsArray()) add(row);
  });
  return rows;
}

Map<Text, Text> ShippedData::TitleData() {
  auto data = Map<Text, Text>::Empty();
  ReadBelow("TitleData/", [&](const Text& key, const Value& tree) { data.Set(key, ToJson(tree)); });
  return data;
}

Text ShippedData::TitleData(std::string_view key) { return Resources::Load<TextAsset>(Text("TitleData/") + key)->text; }

}  // namespace game
