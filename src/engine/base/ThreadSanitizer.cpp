// What the preset "threads" knows from the start.
#if __has_feature(thread_sanitizer)

// The software driver is built without the sanitizer, which sees only half of how its threads agree.
extern "C" const char* __tsan_default_suppressions() { return "race:swrast_dri.so"; }

// Tests with several processes begin them as copies of themselves.
extern "C" const char* __tsan_default_options() { return "die_after_fork=0"; }

#endif
