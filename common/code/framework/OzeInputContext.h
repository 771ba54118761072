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

// Player 1, the second of a split screen, has a context of their own.
void SendLocalNotification(std::int8_t context, std::uint8_t player = 0);
