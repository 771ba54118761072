#pragma once

#include "common/code/ui/BFContainer.h"

template <class T> struct BFHandlerRow;

// What BFKeyCapturePanel needs from the screen with the key bindings.
class BFKeyBindings {
public:
    virtual bool IsKeyFree(std::int32_t action, std::int32_t key) const = 0; // no other action uses it
    virtual std::vector<std::int32_t> FindOtherActions(std::int32_t action,
                                                       std::int32_t key) const = 0; // bound to this key
    virtual void AssignKey(std::int32_t action, std::int32_t key) = 0;

protected:
    ~BFKeyBindings() = default;
};

// Names for display.
BFString GetNameOfAction(std::int32_t action, const char* suffix = ""); // "_desc": its description
BFString GetNameOfKey(std::int32_t key);                                // empty if there is no such key

// Asks the player to press a key for an action, and to confirm the choice if another action uses that key.
class BFKeyCapturePanel : public BFContainer {
public:
    void Ask(BFKeyBindings& bindings, std::int32_t action); // call before opening the panel
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;
    void Unsubscribe() override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void HandleKey(const BFGameMessage& message);
    void ShowAnswers(bool on);
    void ShowText(std::uint32_t child, const BFString& text);
    void CloseAndAssign();

    static const BFHandlerRow<BFKeyCapturePanel> kRows[1];

    BFKeyBindings* mBindings = nullptr;
    std::int32_t mKey = -1;
    float mOpeningTime = 0; // system time
};
