// Memory that nobody has touched yet comes from the system page by page, which for a large project takes longer than
// reading it. Large pages come 512 times less often. Where the system has none, all stays as it is.
#pragma once

#include <cstddef>

// Asks for large pages for a block that is allocated, but not yet written to.
void UseLargePages(void* begin, size_t size);

// The same for up to so many bytes of all that this thread allocates next. What is not used takes no memory, and a few
// megabytes are not worth it.
void PrepareHeap(size_t size);
