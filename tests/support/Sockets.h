#pragma once

namespace engine {

// Until all that this program has sent to itself has arrived. A world's time runs faster than the machine's: between
// its frames this makes an answer take the same time however busy the machine is.
void AwaitSockets();

}  // namespace engine
