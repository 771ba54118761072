// Part of the programs with checks.

// SDL and EGL unload Mesa's driver before the leak check, which then takes all that the driver's globals hold
// for leaks and cannot even name it. So libraries stay until the program ends.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}

// The leak checker guesses where libraries keep their thread-local data, by an inner detail of the allocator
// that does not hold on every C library; a wrong guess crashes it while it reads that data. It finds all of
// it without guessing.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}

// SDL leaves D-Bus as it is when it ends, and Mesa 25 some of its driver.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libdbus\nleak:libgallium";
}
