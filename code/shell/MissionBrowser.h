#pragma once

#include "common/code/ui/BFContainer.h"

#include <map>

class BFPagedList;

// Every mission that one can play alone, also those of mods, to be started at once. Those of the game's own
// maps are grouped by the first part of their names.
class MissionBrowser final : public BFContainer {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    BFPagedList& GetList(std::uint32_t list) const;
    void Fill();
    void FillVariants();
    void Add(std::uint32_t list, const BFString& title, std::uint32_t mission);
    void Choose(std::uint32_t list); // what is selected there
    void Launch();

    std::map<BFString, std::uint32_t> mNames; // without extension; the place among the known missions
    std::uint32_t mChosen = 0;
    int mMap = -1; // whose missions are listed
};
