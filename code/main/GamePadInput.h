#pragma once

#include "common/code/framework/BFInputEvent.h"
#include "common/code/framework/OzeInputContext.h"
#include "platform/input/GamePad.h"

#include <span>
#include <utility>
#include <vector>

// On a split screen, the first player has keyboard and mouse, and the second one a game pad. The pad has its
// own input context: the second player can keep walking while the first one looks through a scope.
class GamePadInput {
public:
    void SetContext(std::int8_t context);                            // an OzeInputContext
    void SetOrderPrompt(bool isShown) { mHasOrderPrompt = isShown; } // the action button then opens orders
    std::span<const BFInputEvent> Update();                          // input events since the last frame
    void LeanAgain(); // resumes a lean that a pause, a menu or a loading screen has ended
    // In an order menu: 1 moves down, -1 moves up, and 0 takes the current choice.
    std::vector<int> TakeMenuSteps() { return std::exchange(mMenuSteps, {}); }

private:
    struct Action {
        std::uint16_t message;
        std::uint32_t flags;
    };
    struct Row {
        GamePad::Button button;
        Action action;
        bool isForSquad = false; // has no effect in matches
    };
    static std::span<const Row> GetRows(std::int8_t context);
    void Press(const Action& action, GamePad::Button button);
    void Steer(const GamePad::State& old);
    void ReportSticks(const GamePad::State& old);
    void Report(const Action& action, std::int32_t value);

    std::unique_ptr<GamePad> mPad; // opened by the first Update
    std::int8_t mContext = kInputOnFoot;
    bool mHasOrderPrompt = false;
    bool mRuns = false;
    GamePad::State mState;
    std::array<Action, GamePad::kButtonCount> mHeld = {}; // actions to end on release; message 0: none
    std::vector<BFInputEvent> mEvents;
    std::vector<int> mMenuSteps;
};
