#pragma once

#include <SDL2/SDL_keyboard.h>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// The keyboard as the window's messages and the input devices share it. A key has three names: its place in
// SDL's terms, its scan code (a place too) and its virtual key (for letters what the key writes).
namespace keyboard {

void Follow(); // from now on; may be repeated

int GetVirtualKey(const SDL_Keysym& key); // 0 when it has none
bool IsDown(int virtualKey);
std::array<std::uint8_t, 256> GetScanCodes(); // 128 for each that is down
SDL_Scancode GetPlace(int scanCode);
int GetScanCode(SDL_Scancode place);  // 0 when it has none
std::string GetKeyName(int scanCode); // as the player's layout names it; empty for no key

} // namespace keyboard
