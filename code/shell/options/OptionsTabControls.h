#pragma once

#include "code/data/KeyMapping.h"
#include "code/shell/BFKeyCapturePanel.h"
#include "code/shell/options/OptionsTab.h"

class BFTable;

// Mouse options and key bindings. Bindings are edited in a copy until they are applied.
class OptionsTabControls final : public OptionsTab, public BFKeyBindings {
public:
    void ResetImageSize() override;
    void Setup() override;
    void Apply() override;

    bool IsKeyFree(std::int32_t action, std::int32_t key) const override;
    std::vector<std::int32_t> FindOtherActions(std::int32_t action, std::int32_t key) const override;
    void AssignKey(std::int32_t action, std::int32_t key) override;

private:
    std::vector<Link> GetLinks(BFBaseOptions& options) const override;
    void OnButton(const BFComponent& clicked) override;

    KeyBinding* FindBinding(std::int32_t action);
    void RebuildBindingList();
    void ShowActionDescription();
    void AskForKey();
    void RestoreDefaults();
    void StoreBindings() const;

    BFTable *mGroups = nullptr, *mActions = nullptr; // child components
    BFArray<KeyBinding> mBindings{1};
    std::uint32_t mGroup = 0; // selected group of actions
};
