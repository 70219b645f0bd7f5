// What the preset "threads" knows from the start.
#if __has_feature(thread_sanitizer)

// The software driver and the films' encoder are built without the sanitizer, which sees only half of how their threads
// agree.
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so\nrace:libx264.so"; }

// Tests with several processes begin them as copies of themselves.
extern "C" const char* __tsan_default_options() { return "die_after_fork=0"; }

#endif
