#pragma once

#include <filesystem>

#include "engine/world/Asset.h"
#include "engine/world/Object.h"

namespace engine {

// What the content folder holds, by path without ending: Load<Mesh>("Meshes/Sphere"), Load<Object>("Prefabs/Ball"), or
// a component of a template's root. None for what is missing. An index made at start is searched, so no text from
// outside becomes the name of a file.
class Resources {
 public:
  template <class T>
  static Ref<T> Load(const Text& path) {
    if constexpr (std::is_base_of_v<Asset, T>) {
      return dynamic_cast<T*>(LoadAsset(ClassOf<T>(), path));
    } else {
      Object* object = LoadTemplate(path);
      if constexpr (std::is_same_v<T, Object>)
        return object;
      else
        return object ? object->Get<T>() : Ref<T>();
    }
  }
  static Asset* LoadAsset(const ClassInfo& wanted, const Text& path);
  static Object* LoadTemplate(const Text& path);
  static List<Text> PathsBelow(std::string_view folder);  // "Prefabs/Skins/"

  // An asset that code makes: it lasts until it is unloaded, or else as long as the world.
  template <class T>
  static T* Make() {
    return static_cast<T*>(Own(std::make_unique<T>()));
  }
  static Asset* Own(std::unique_ptr<Asset> asset);
  static void Unload(const Ref<Asset>& asset);
  static void UnloadUnused();  // what assets can make again from their settings

  // How files with an ending become assets: static const bool s_Png = Resources::Loader<Texture>(".png", &LoadPng);
  using FileLoader = Asset* (*)(const std::filesystem::path& file);
  template <class T>
  static bool Loader(const char* ending, FileLoader loader) {
    return AddLoader(&ClassOf<T>, ending, loader);
  }

  // Completes each template with what its file's path says: static const bool s_Path = Resources::OnTemplate(&Name);
  using TemplateCompletion = void (*)(Object& root, const Text& path);
  static bool OnTemplate(TemplateCompletion complete);

 private:
  friend class Scenes;
  static const Value* ReadFile(const Text& path);  // parsed; null when it is missing or broken
  static bool AddLoader(const ClassInfo& (*asset)(), const char* ending, FileLoader loader);
};

}  // namespace engine
