#include "platform/window/Headless.h"

#include <SDL2/SDL.h>

void win::RunWithoutDisplay()
{
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
}
