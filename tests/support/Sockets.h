#pragma once

namespace engine {

// Until all that this program has sent to itself has arrived. A world's time runs faster than the machine's: this
// makes an answer take the same time however busy the machine is.
void AwaitSockets();

// From now on the current world does so in each frame, just before it reads. An answer that came one frame later would
// find other clocks and random numbers, and a match would take another course.
void KeepBackendInStep();  // before the world gets one
void KeepClientInStep();

}  // namespace engine
