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

void SendLocalNotification(std::int8_t context); // of OzeInputContext
