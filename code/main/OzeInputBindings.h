#pragma once

#include "code/data/KeyMapping.h"

#include <optional>
#include <span>

// The two tables of OzeInputMgr: the actions that the player may give other keys, and what each input context
// binds.
struct OzeInputBindings {
    struct Key {
        std::int32_t keyCode;
        std::int32_t message;
        std::uint32_t flags;
        std::int32_t releaseMessage = -1; // the same one
    };
    struct Action { // whatever its keys are
        std::int32_t action;
        std::int32_t message;
        std::uint32_t flags;
    };

    DefaultKeyBinding::View view = DefaultKeyBinding::kNoView; // whose actions are bound too
    bool hasPointer = false;                                   // the pointer, two buttons and the screenshot
    std::span<const Key> keys = {};
    std::span<const Action> actions = {};
    bool capturesKeys = false;                // every key that has a name answers with itself
    std::optional<bool> isCursorCentred = {}; // nothing: as before
    bool stopsPlayers = false;                // no release of a key will reach them

    static std::span<const DefaultKeyBinding> GetActions();
    static std::span<const Key> GetPointerKeys();
    static const OzeInputBindings& Get(std::int8_t context);
};
