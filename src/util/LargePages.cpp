#include "util/LargePages.h"

#include <malloc.h>
#include <sys/mman.h>

#include <algorithm>
#include <climits>
#include <memory>

static constexpr size_t Page = 2 << 20;

void UseLargePages(void* begin, size_t size) {
    if (std::align(Page, Page, begin, size)) madvise(begin, size / Page * Page, MADV_HUGEPAGE);
}

// Lets the heap grow by one large block, marks that, and frees it again: the mark stays.
void PrepareHeap(size_t size) {
    if (size < 4 * Page) return;
    size = std::min<size_t>(size, INT_MAX / 2);
    // The heap must neither give the block back to the system, nor get it from somewhere else.
    mallopt(M_TRIM_THRESHOLD, static_cast<int>(2 * size));
    mallopt(M_MMAP_MAX, 0);
    void* block = malloc(size);
    mallopt(M_MMAP_MAX, 65536);
    // Any setting stops the C library from raising this limit by itself, so it gets the highest that it would reach.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    if (block) UseLargePages(block, size);
    free(block);
}
