/*
 * Starts raw messages in one writer per world; each start wipes the last.
 */
#include "net/Message.h"

#include "engine/base/PerWorld.h"

namespace net {

Writer& BeginMessage(uint16_t type) {
  static PerWorld<Writer> writer;
  writer->Clear();
  writer->Write(type);
  return *writer;
}

}  // namespace net
