#pragma once

#include "common/code/framework/BFInputEvent.h"
#include "common/code/framework/OzeInputContext.h"
#include "platform/input/GamePad.h"

#include <span>
#include <utility>
#include <vector>

// On a split screen keyboard and mouse belong to the first player, and a game pad to the second one. What its
// buttons do depends on an input context of his own: he walks on while the first one looks through a scope.
class GamePadInput {
public:
    void SetContext(std::int8_t context);                            // an OzeInputContext
    void SetOrderPrompt(bool isShown) { mHasOrderPrompt = isShown; } // a button opens the order menu then
    std::span<const BFInputEvent> Update();                          // what has happened since the last frame
    // In an order menu: down or up by one choice, or 0 to take it.
    std::vector<int> TakeMenuSteps() { return std::exchange(mMenuSteps, {}); }

private:
    struct Action {
        std::uint16_t message;
        std::uint32_t flags;
    };
    struct Row {
        GamePad::Button button;
        Action action;
    };
    static std::span<const Row> GetRows(std::int8_t context);
    void Press(const Action& action, GamePad::Button button);
    void Steer(const GamePad::State& old);
    void ReportSticks(const GamePad::State& old);
    void Report(const Action& action, std::int32_t value);

    std::unique_ptr<GamePad> mPad; // since it is needed
    std::int8_t mContext = kInputOnFoot;
    bool mHasOrderPrompt = false;
    bool mRuns = false;
    GamePad::State mState;
    std::array<Action, GamePad::kButtonCount> mHeld = {}; // which a release ends; message 0: none
    std::vector<BFInputEvent> mEvents;
    std::vector<int> mMenuSteps;
};
