#pragma once

#include <fstream>

#include "engine/base/Value.h"

namespace services {

// A file in the data folder that gets a line of JSON for each entry. It never logs, since what it holds may come from
// the log; what can't be written is lost. A full one begins anew, and stays as NAME.old until the next is full.
class Journal {
 public:
  explicit Journal(const char* file) : m_File(file) {}
  void Write(engine::Value::Object entry);  // with the time

 private:
  static constexpr int kLargestFile = 1 << 20;

  void Open();

  const char* m_File;
  std::ofstream m_Stream;
};

}  // namespace services
