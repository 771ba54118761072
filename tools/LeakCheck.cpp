// Part of the programs with checks. SDL and EGL unload Mesa's driver before the leak check, which then takes
// all that the driver's globals hold for leaks and cannot even name it. So libraries stay until the program
// ends.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}
