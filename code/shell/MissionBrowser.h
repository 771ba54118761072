#pragma once

#include "common/code/ui/BFContainer.h"

#include <map>

class BFPagedList;

// Lists all single-player missions, including those of mods, and starts the chosen one. Missions on the
// game's own maps are grouped by map, which is the first part of their file names.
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
    void Choose(std::uint32_t list); // applies that list's selection
    void Launch();

    std::map<BFString, std::uint32_t> mNames; // file name without extension -> mission index
    std::uint32_t mChosen = 0;
    int mMap = -1; // row of the map whose missions are listed
};
