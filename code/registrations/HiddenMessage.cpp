#include "common/code/core/BFConsole.h"

namespace {

const BFConsoleCommand kWater("water1", [](const BFConsoleVariable*, int, const char* const*) {
    BFConsole::Get().Printf("%s\n", "Still waters run deep. So do the cellars below the brickworks.");
});

} // namespace
