#pragma once

#include "code/data/KeyMapping.h"

#include <optional>
#include <span>

// The two tables of OzeInputMgr: the actions with their default keys, and the bindings of each input context.
struct OzeInputBindings {
    struct Key {
        std::int32_t keyCode;
        std::int32_t message;
        std::uint32_t flags;
        std::int32_t releaseMessage = -1; // -1: same as message
    };
    struct Action { // bound to whichever keys the player has chosen
        std::int32_t action;
        std::int32_t message;
        std::uint32_t flags;
    };

    DefaultKeyBinding::View view = DefaultKeyBinding::kNoView; // also binds the actions of this view
    bool hasPointer = false; // binds the pointer, two buttons and the screenshot key
    std::span<const Key> keys = {};
    std::span<const Action> actions = {};
    bool capturesKeys = false;                // every key that has a name sends kMsgCaptureKey
    std::optional<bool> isCursorCentred = {}; // empty: unchanged
    bool stopsPlayers = false;                // key releases wouldn't reach the players in this context

    static std::span<const DefaultKeyBinding> GetActions();
    static std::span<const Key> GetPointerKeys();
    static const OzeInputBindings& Get(std::int8_t context);
};
