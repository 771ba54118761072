#pragma once

#include <SDL2/SDL_keyboard.h>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// Keyboard state, shared by window messages and input devices. A key has three identifiers: its place (SDL's
// scancode), its scan code (also a place) and its virtual key (for letters, the character typed).
namespace keyboard {

void Follow(); // starts tracking; may be called again

int GetVirtualKey(const SDL_Keysym& key); // 0 when it has none
bool IsDown(int virtualKey);
std::array<std::uint8_t, 256> GetScanCodes(); // 128: pressed
SDL_Scancode GetPlace(int scanCode);
int GetScanCode(SDL_Scancode place);  // 0 when it has none
std::string GetKeyName(int scanCode); // key label in the player's layout; empty for an unknown key

} // namespace keyboard
