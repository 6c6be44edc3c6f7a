// Shows that a stretch of work takes no memory, as the audio thread must not.
#pragma once

namespace kelmo
{
// How often this thread has asked for memory so far. Stands still where the C library cannot be listened to: off
// Linux, and under the address sanitizer.
int allocationsSoFar();

template <typename Work> int allocationsOf(Work&& work)
{
    const int before = allocationsSoFar();
    work();
    return allocationsSoFar() - before;
}
} // namespace kelmo
