#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
class Loadout;
class LoadoutMenu;
class LoadoutView;
struct LoadoutProfile;

// Lists the load-outs that the player has saved, to load one or to save another.
class LoadOutListPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SetSaves(bool on) { mSaves = on; } // call before opening

private:
    static bool GetLoadout(const BFString& name, LoadoutProfile& profile);
    static bool IsListed(const LoadoutProfile& profile);
    void FillList();
    void ShowPreview(const Loadout* loadout); // null: nothing is selected
    void ShowSelected();
    BFString GetSelectedName() const; // empty if none is selected
    void Save();
    void DoSaveProfile(const BFString& name);
    bool ApplySelected();
    void DeleteProfile();
    void TellFailure(std::uint32_t what, const BFString& name) const;
    void CloseList() const;
    LoadoutMenu* GetMenu() const;
    LoadoutView* FindView() const; // null without one

    BFTable* mList = nullptr; // a child
    bool mSaves = false;
};
