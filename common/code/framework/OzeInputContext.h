#pragma once

#include <cstdint>

// What keys and mouse do at the moment. Screens and the player's view switch it with kMsgSetInputContext.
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
    kInputKeyCapture, // any key is an answer
    kInputDeathView,
    kInputSpectating,
    kInputContextCount
};

// The second player of a split screen, 1, has contexts of his own.
void SendLocalNotification(std::int8_t context, std::uint8_t player = 0);
