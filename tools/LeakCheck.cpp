// Linked into the tests, and into the game when it is built with sanitizers.

// SDL and EGL unload Mesa's driver before the leak check, which then reports everything that the driver's
// globals hold, without symbols. So libraries stay loaded until the program ends.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}

// The leak checker guesses where libraries keep their thread-local data, from an allocator detail that
// doesn't hold for every C library; a wrong guess crashes it. It finds this data even without the guess.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}

// SDL never shuts down D-Bus, and Mesa 25 leaves some of its driver allocated.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libdbus\nleak:libgallium";
}
