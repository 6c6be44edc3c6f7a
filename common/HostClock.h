// Where the host is in its song.
#pragma once

namespace kelmo
{
// Without a playing host that tells its tempo: these defaults.
struct HostClock
{
    double ppqPosition = 0.0;              // quarter notes
    double quarterNotesPerSample = 0.0;    // 0: no tempo
    double quarterNotesPerBar = 4.0;
    double lastBarStartPpq = 0.0;
    double barPosition = 0.0;
};
} // namespace kelmo
