#include "code/simulation/senses/SoundTrace.h"

#include "common/code/core/BFConsole.h"

namespace {

template <bool& IsOn> void Toggle(const BFConsoleVariable*, int, const char* const* argv)
{
    IsOn = !IsOn;
    BFConsole::Get().Printf("%s %s", argv[0], IsOn ? "On" : "Off");
}

const BFConsoleCommand kCommands[] = {{"spewprop", Toggle<SoundTrace::sSounds>},
                                      {"spewpropai", Toggle<SoundTrace::sPeople>},
                                      {"spewproppath", Toggle<SoundTrace::sPaths>},
                                      {"spewobs", Toggle<SoundTrace::sObstructions>}};

} // namespace
