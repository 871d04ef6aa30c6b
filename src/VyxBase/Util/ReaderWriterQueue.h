// The lock-free queue between one writing and one reading thread.
#pragma once

#if defined(__SANITIZE_THREAD__) && !defined(__has_feature)
// The library explains its fences to the thread sanitizer only if __has_feature reports it, as Clang's does.
#define __has_feature(feature) REVERB_HAS_##feature
#define REVERB_HAS_thread_sanitizer 1
#define REVERB_HAS_address_sanitizer 0
#include <readerwriterqueue/readerwriterqueue.h>
#undef REVERB_HAS_address_sanitizer
#undef REVERB_HAS_thread_sanitizer
#undef __has_feature
#else
#include <readerwriterqueue/readerwriterqueue.h>
#endif
