#include "tools/lobby/Service.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <unistd.h>

// lobby [port]: the port of the page that lists all other ports. The program ends when its parent does.
int main(int argc, char** argv)
{
    Service service;
    if (!service.Open(argc > 1 ? std::uint16_t(std::atoi(argv[1])) : std::uint16_t(0))) {
        std::fputs("This port is taken.\n", stderr);
        return 1;
    }
    std::printf("%u\n", unsigned(service.GetPagePort()));
    std::fflush(stdout);
    const pid_t starter = getppid();
    while (service.Update() && getppid() == starter) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}
