#pragma once

#include "engine/base/Described.h"
#include "engine/base/Text.h"

namespace engine {

// Something that content files hold and many objects share: a mesh, a sound, a table of settings.
class Asset : public Tracked {
  DESCRIBED(Asset)

 public:
  Asset();
  int Id() const { return m_Id; }
  const Text& Name() const { return m_Name; }  // its file's, without folder and ending
  void SetName(Text name) { m_Name = std::move(name); }

  virtual void OnLoaded() {}  // its described members are filled
  virtual void Shrink() {}    // memory is wanted: drops what it can make again

  static constexpr bool kIsAsset = true;

 private:
  Text m_Name;
  int m_Id;
};

class TextAsset : public Asset {
  DESCRIBED(TextAsset, Asset)

 public:
  Text text;
};

}  // namespace engine
