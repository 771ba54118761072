#include <chrono>
#include <filesystem>
#include <thread>

// Part of the programs with checks. SDL and EGL unload Mesa's driver before the leak check, which then takes
// all that the driver's globals hold for leaks and cannot even name it. So libraries stay until the program
// ends.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}

namespace {

// The leak check crashes on a thread that ends while it looks. It comes after this, and drivers have told
// their threads to end before.
struct ThreadsEndFirst {
    ~ThreadsEndFirst()
    {
        const auto countThreads = [] {
            return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
        };
        for (int tries = 0; tries < 20 && countThreads() > 1; ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
} gThreadsEndFirst;

} // namespace
