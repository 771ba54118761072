#pragma once

#include "common/code/ui/BFContainer.h"

template <class T> struct BFHandlerRow;

// The screen with the key bindings, as the panel needs it.
class BFKeyBindings {
public:
    virtual bool IsKeyFree(std::int32_t action, std::int32_t key) const = 0; // of other actions
    virtual std::vector<std::int32_t> FindOtherActions(std::int32_t action,
                                                       std::int32_t key) const = 0; // that have it
    virtual void AssignKey(std::int32_t action, std::int32_t key) = 0;

protected:
    ~BFKeyBindings() = default;
};

// As the player reads them.
BFString GetNameOfAction(std::int32_t action, const char* suffix = ""); // "_desc" for what it does
BFString GetNameOfKey(std::int32_t key);                                // empty for none

// Asks for a key for an action, and asks again when another action has it.
class BFKeyCapturePanel : public BFContainer {
public:
    void Ask(BFKeyBindings& bindings, std::int32_t action); // before it is opened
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
};
