/*
 * Finds content by path without ending and turns it into assets and templates, which each world
 * builds for itself and keeps in its Store. A ContentFolder lists the files once per thread and
 * shares parsed JSON between that thread's worlds. LoadAsset() tries the registered file loaders
 * first and then a JSON tree that names a class; LoadTemplate() builds an object from a JSON tree
 * without one. Loaders and completions have to be registered before the first load that needs
 * them.
 */
#include "engine/world/Resources.h"

#include <fstream>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Post.h"
#include "engine/world/Breakdown.h"
#include "engine/world/ContentBuilder.h"
#include "engine/world/Life.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Asset);
REGISTER(TextAsset);

namespace {

struct FileLoaderEntry {
  // A function and not a reference, so the class is asked for only when something is loaded, not
  // while statics are still being set up.
  const ClassInfo& (*asset)();
  std::string ending;
  Resources::FileLoader load;
};
std::vector<FileLoaderEntry>& Loaders() {
  // Local to the function, so it exists as soon as a static in any other file registers a loader,
  // whatever order the files are initialized in.
  static std::vector<FileLoaderEntry> loaders;  // filled before the program starts
  return loaders;
}

std::vector<Resources::TemplateCompletion>& Completions() {
  static std::vector<Resources::TemplateCompletion> completions;  // filled before the program starts
  return completions;
}

std::string ReadAll(const std::filesystem::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) throw FileFault("Can't read " + file.string());
  return std::string(std::istreambuf_iterator<char>(stream), {});
}

// What a folder of content holds. It never changes while the program runs, so all worlds of a thread share one.
struct ContentFolder {
  std::map<std::string, std::vector<std::filesystem::path>, std::less<>> files;  // by path without ending
  std::map<std::filesystem::path, std::shared_ptr<const Value>> trees;           // as far as they were read

  static ContentFolder& At(const std::filesystem::path& root) {
    thread_local std::map<std::filesystem::path, ContentFolder> folders;
    auto [found, isNew] = folders.try_emplace(std::filesystem::absolute(root));
    if (isNew) found->second.List(root);
    return found->second;
  }

  void List(const std::filesystem::path& root) {
    // With an error code, a missing or unreadable root gives the end iterator and so an empty
    // index, where the other overload would throw.
    std::error_code none;
    for (auto entry = std::filesystem::recursive_directory_iterator(root, none);
         entry != std::filesystem::recursive_directory_iterator(); entry.increment(none)) {
      if (!entry->is_regular_file(none)) continue;
      std::filesystem::path path = entry->path().lexically_relative(root);
      // Under root "content", "content/Icons/Star.png" is entered as "Icons/Star". Files that
      // differ only in their ending share one entry.
      files[path.replace_extension().generic_string()].push_back(entry->path());
    }
    // Directories come in no fixed order; sorting makes Find() with an empty ending pick the same
    // file each time.
    for (auto& [name, found] : files) std::sort(found.begin(), found.end());
  }

  std::shared_ptr<const Value> Read(const std::filesystem::path& file) {
    if (auto found = trees.find(file); found != trees.end()) return found->second;
    // The right side is evaluated first, so a file that can't be read or parsed throws before an
    // entry is made for it.
    return trees[file] = std::make_shared<const Value>(ParseJson(ReadAll(file)));
  }
};

struct Store {
  ContentFolder& folder = ContentFolder::At(WorldSettings::Current->content);
  std::map<std::string, std::shared_ptr<const Value>, std::less<>> trees;  // null for broken files
  std::map<std::string, Ref<Object>, std::less<>> templates;
  std::map<std::string, std::unique_ptr<Asset>, std::less<>>
      assets;                                            // by path; files of other kinds "Texture:Icons/Star"
  std::unordered_map<int, std::unique_ptr<Asset>> made;  // by code, under their ids
  // Paths of the templates now being built, by which LoadTemplate() notices one that contains
  // itself.
  std::set<std::string, std::less<>> underWay;

  ~Store() {
    // This runs before the members are destroyed, so the assets still exist while the templates
    // go.
    for (auto& [path, object] : templates) DestroyNow(object);
  }

  const std::filesystem::path* Find(std::string_view path, std::string_view ending) const {
    auto found = folder.files.find(path);
    if (found == folder.files.end()) return nullptr;
    for (const auto& file : found->second)
      if (ending.empty() || file.extension() == ending) return &file;
    return nullptr;
  }

  // A game builds each template and asset once, while tests build them in many worlds.
  void ForgetTree(std::string_view path) {
    // Driven worlds keep the trees, so that the next world on this thread needn't parse them
    // again.
    if (WorldSettings::Current->driven) return;
    if (auto found = trees.find(path); found != trees.end()) trees.erase(found);
    // Needs a path that has a .json file; both callers got their tree from it. Pointers into the
    // tree may be dead after this, so it comes once building is done.
    folder.trees.erase(*Find(path, ".json"));
  }
};
PerWorld<Store> s_Store;

// Made once under each key, and entered before it is filled, since assets may refer to each other.
template <class Make, class Fill>
Asset* Keep(const std::string& key, const Text& path, Make make, Fill fill) {
  auto& assets = s_Store->assets;
  if (auto found = assets.find(key); found != assets.end()) return found->second.get();
  std::unique_ptr<Asset> made;
  Guard(path, [&] { made.reset(make()); });
  // Nothing has been entered yet, so the next load tries again.
  if (!made) return nullptr;
  // "Icons/Star" is named "Star". Without a slash, rfind() gives npos, and npos + 1 is 0, which
  // keeps the whole path.
  made->SetName(path.Str().substr(path.Str().rfind('/') + 1));
  Asset* asset = (assets[key] = std::move(made)).get();
  fill(*asset);
  Guard(path, [&] { asset->OnLoaded(); });
  return asset;
}

Asset* LoadText(const std::filesystem::path& file) {
  auto asset = std::make_unique<TextAsset>();
  asset->text = ReadAll(file);
  return asset.release();
}
[[maybe_unused]] const bool s_Text = Resources::Loader<TextAsset>("", &LoadText);

}  // namespace

Asset::Asset() : m_Id(Life::Current->NewId()) {}

bool Resources::AddLoader(const ClassInfo& (*asset)(), const char* ending, FileLoader loader) {
  Loaders().push_back({asset, ending, loader});
  // The result only lets a static bool be initialized with the call, which is what makes it run.
  return true;
}

bool Resources::OnTemplate(TemplateCompletion complete) {
  Completions().push_back(complete);
  return true;
}

const Value* Resources::ReadFile(const Text& path) {
  auto& trees = s_Store->trees;
  if (auto found = trees.find(path.View()); found != trees.end()) return found->second.get();
  const std::filesystem::path* file = s_Store->Find(path, ".json");
  if (!file) return nullptr;
  // Entered before reading: if that fails, the null stays, and later calls return it without
  // reading or reporting again. A missing file leaves no entry.
  std::shared_ptr<const Value>& tree = trees[path.Str()];
  try {
    tree = s_Store->folder.Read(*file);
  } catch (const Fault& fault) { Breakdown::OnDamagedGame(path + ": " + fault.what()); }
  return tree.get();
}

Asset* Resources::LoadAsset(const ClassInfo& wanted, const Text& path) {
  for (const FileLoaderEntry& loader : Loaders()) {
    // A loader without an ending accepts any file, so it serves only those who ask for exactly its
    // class. Otherwise a request for a base class could turn an image into text.
    if (!loader.asset().IsA(wanted) || (loader.ending.empty() && &wanted != &loader.asset())) continue;
    if (const std::filesystem::path* file = s_Store->Find(path, loader.ending))
      return Keep(
          std::string(loader.asset().name) + ":" + path.Str(), path, [&] { return loader.load(*file); }, [](Asset&) {});
  }
  // Looked up before ReadFile(), since the tree of a finished asset may be forgotten and would be
  // parsed anew. The asset found may be of another class than wanted; Load() then gives none
  // through its dynamic_cast.
  if (auto found = s_Store->assets.find(path.View()); found != s_Store->assets.end()) return found->second.get();
  const Value* tree = ReadFile(path);
  const ClassInfo* info = tree ? Classes::Find((*tree)["class"].ToText(), wanted) : nullptr;
  if (!info || !info->make) return nullptr;
  return Keep(
      path.Str(), path, [&] { return static_cast<Asset*>(info->asTracked(info->make())); },
      [&](Asset& asset) {
        ContentBuilder(path).FillAsset(asset, *info, *tree);
        s_Store->ForgetTree(path);
      });
}

Object* Resources::LoadTemplate(const Text& path) {
  Store& store = *s_Store;
  // An entry whose object has been destroyed doesn't count, and the template is built again.
  if (auto found = store.templates.find(path.View()); found != store.templates.end() && found->second)
    return found->second.Get();
  const Value* tree = ReadFile(path);
  if (!tree || !tree->AsObject() || tree->AsObject()->Contains("class") || tree->AsObject()->Contains("objects"))
    return nullptr;
  if (!store.underWay.insert(path.Str()).second) {
    Log::Error(path + ": the template contains itself.");
    return nullptr;
  }
  Object* made = ContentBuilder(path).BuildTemplate(*tree);
  if (made)
    for (TemplateCompletion complete : Completions()) complete(*made, path);
  // The mark stays through the completions and goes before the result is entered; from then on the
  // entry answers.
  store.underWay.erase(path.Str());
  store.ForgetTree(path);
  store.templates[path.Str()] = made;
  return made;
}

List<Text> Resources::PathsBelow(std::string_view folder) {
  auto paths = List<Text>::Empty();
  const auto& files = s_Store->folder.files;
  // Keys are sorted, so those with the prefix stand side by side from lower_bound() on. The slash
  // at the end matters: "Prefabs/Skins" would also match "Prefabs/SkinsOld/Red".
  for (auto at = files.lower_bound(folder); at != files.end() && at->first.starts_with(folder); ++at)
    paths.Add(at->first);
  return paths;
}

// std::move is only a cast, so asset still holds its pointer when Id() is read; the assignment
// itself comes last.
Asset* Resources::Own(std::unique_ptr<Asset> asset) { return (s_Store->made[asset->Id()] = std::move(asset)).get(); }

void Resources::Unload(const Ref<Asset>& asset) {
  if (!asset || s_Store->made.erase(asset->Id())) return;
  auto& assets = s_Store->assets;
  // A loaded asset doesn't know its key, so it is searched for by identity. Once it is gone,
  // loading its path makes a new one.
  for (auto at = assets.begin(); at != assets.end(); ++at)
    if (at->second.get() == asset.Get()) {
      assets.erase(at);
      return;
    }
}

void Resources::UnloadUnused() {
  for (auto& [key, asset] : s_Store->assets) asset->Shrink();
}

}  // namespace engine
