// Shows that a stretch of work takes no memory, as the audio thread must not.
#include "tests/support/Allocations.h"

#include <cstdlib>

namespace kelmo
{
static thread_local int allocations = 0;

int allocationsSoFar() { return allocations; }
} // namespace kelmo

// Operator new ends here too, and the framework's own blocks take memory without it.
#if defined(__GLIBC__) && !defined(QUORVANE_SANITIZED)
extern "C"
{
void* __libc_malloc(std::size_t);
void* __libc_calloc(std::size_t, std::size_t);
void* __libc_realloc(void*, std::size_t);

void* malloc(std::size_t size)
{
    ++kelmo::allocations;
    return __libc_malloc(size);
}

void* calloc(std::size_t count, std::size_t size)
{
    ++kelmo::allocations;
    return __libc_calloc(count, size);
}

void* realloc(void* block, std::size_t size)
{
    ++kelmo::allocations;
    return __libc_realloc(block, size);
}
}
#endif
