#pragma once

#include <cstdint>

// Selects what the keys and the mouse do. Screens and the player's view switch it with kMsgSetInputContext.
enum OzeInputContext : std::int8_t {
    kInputOnFoot,
    kInputScoped,
    kInputMenu,
    kInputAdvancedOrders,
    kInputConsole, // reads characters; no key is bound
    kInputMovie,
    kInputOrderMenu,
    kInputRespawn,
    kInputSecurityCamera,
    kInputNothing,
    kInputKeyCapture, // waits for any key
    kInputDeathView,
    kInputSpectating,
    kInputContextCount
};

// Whether the keys move the player, not a menu.
constexpr bool IsInPlay(std::int8_t context)
{
    return context == kInputOnFoot || context == kInputScoped;
}

// Switches a player's context. Player 1 is the second player of a split screen.
void SendLocalNotification(std::int8_t context, std::uint8_t player = 0);
