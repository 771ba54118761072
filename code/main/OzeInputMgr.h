#pragma once

#include "code/data/KeyMapping.h"
#include "code/main/GamePadInput.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFInputEvent.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/framework/OzeInputContext.h"

#include <array>
#include <vector>

class BFGameMessage;
struct SDL_Window;

// Binding flags, in addition to those of the input devices. How the value is used:
inline constexpr std::uint32_t kBindAdd = 0x1;          // moves the cursor instead of setting its position
inline constexpr std::uint32_t kBindScale = 0x2;        // scales to the display's height
inline constexpr std::uint32_t kBindScaleToWidth = 0x4; // with kBindScale: scales to the width instead
inline constexpr std::uint32_t kBindSlowly = 0x20;      // slowed down, and independent of the frame rate
inline constexpr std::uint32_t kBindStick = 0x80;       // has a dead zone
// What the message carries, in this order:
inline constexpr std::uint32_t kBindSendKey = 0x8000;
inline constexpr std::uint32_t kBindForObject = 0x100000; // the player's object; without one, nothing is sent
inline constexpr std::uint32_t kBindSendValue = 0x2000;
inline constexpr std::uint32_t kBindSendPressed = 0x1000;
inline constexpr std::uint32_t kBindSendCursor = 0x4000;
inline constexpr std::uint32_t kBindSendPlayer = 0x10000;
// When the message is sent:
inline constexpr std::uint32_t kBindWhilePaused = 0x200000; // also while paused; only kBindForObject needs it
inline constexpr std::uint32_t kBindDeferred = 0x4000000;   // with the next update

// Turns keyboard and mouse input into game messages. The bindings depend on the input context and on the
// player's choices, which are saved in "keys.xml". The second player of a split screen has a game pad.
class OzeInputMgr : public BFRunnable, public BFSingleton<OzeInputMgr> {
public:
    ~OzeInputMgr() override;

    using BFRunnable::Initialize;
    int Initialize(SDL_Window* window);

    KeyMapping& GetCurrentMapping() { return mKeyMapping; }
    void LoadCurrentMapping(const BFString& fileName);
    void SaveCurrentMapping(const BFString& fileName);
    static const DefaultKeyBinding* GetBindableRow(std::size_t row); // null after the last one
    static void GetBindableActions(BFArray<KeyBinding>& actions);    // lists them with their default keys

    void ApplyDefaultBindings(DefaultKeyBinding::View view) const;
    // Makes the keys of an action send another message.
    void RebindAction(std::int32_t action, std::int32_t message, std::uint32_t flags) const;
    void ResetInput();
    void SetCursor(std::size_t player, int x, int y); // in display pixels

    GamePadInput& GetPad() { return mPad; }

    void SelectControlledObjects(std::int32_t objectID); // stops the object's input; -1: all players here

    void Update() override;
    const char* GetName() const override { return "Input"; }
    std::uint16_t GetClassID() const override { return 35; }

protected:
    int InitHandlers() override;

private:
    struct Cursor {
        int x = 0, y = 0;
        bool operator==(const Cursor&) const = default;
    };

    friend class BFSingleton<OzeInputMgr>;
    OzeInputMgr() = default;
    void InstallContext(std::int8_t context);
    std::vector<int> GetReleaseKeys(std::int8_t context) const;
    void UpdatePad();
    void HandleEvent(BFInputEvent event);
    void PostActionMessage(const BFInputEvent& event);
    void NoteHeldKey(const BFInputEvent& event);
    void ReleaseKeys(); // ends actions whose key release was missed
    void WalkOn();
    void PressAgain(std::int32_t action);
    static std::uint16_t GetGoCodeAction(); // message of the go-code key; 0: none
    Cursor FindPointer() const;             // the system pointer, in display pixels
    void PlaceCursors();

    void HandleContext(const BFGameMessage& message);
    void HandleFocus(const BFGameMessage& message);
    void HandleActivation(const BFGameMessage& message);
    void HandleBlock(const BFGameMessage& message);
    void HandleStateBroadcast(const BFGameMessage& message);
    void HandleLookInput(const BFGameMessage& message);
    void HandleStopObject(const BFGameMessage& message);
    void HandleMenuKey(const BFGameMessage& message);
    void HandleOrderPrompt(const BFGameMessage& message);
    void HandleOrderPromptGone(const BFGameMessage& message);

    KeyMapping mKeyMapping;
    SharedFile<KeyMapping> mKeyFile;
    std::int8_t mContext = kInputOnFoot;
    bool mHasFocus = true;
    bool mIsActive = true;
    bool mIsBlocked = false;
    bool mIsCursorCentred = true;           // while playing
    bool mIsPerformActionSuspended = false; // its keys open the order menu instead
    bool mMayWalkOn = false;                // the player has just regained control
    std::vector<BFInputEvent> mHeld;        // actions that last until their key is released
    GamePadInput mPad;
    std::array<float, 2> mStickRests{}; // fractions of a look step carried over to the next frame; x, y
    std::array<Cursor, 2> mCursors;     // [1] is for the second player of a split screen
};
