#pragma once

#include "code/shell/ShellPage.h"

class BFDropDown;
struct UIMissionData;

// The filter of the server list.
class ServerFilterPanel final : public ShellPage {
public:
    void Read(std::istream& in) override;
    void Enter() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void ApplyFilters();

private:
    BFDropDown& GetChoice(std::uint32_t child);
    void SetGameType(std::int32_t type);
    void FillMaps();
    void FillPlayers();

    std::int32_t mGameType = 0;                  // -1: any
    std::vector<const UIMissionData*> mMissions; // missions of this type; the map list's first row is "any"
};
