#pragma once

#include "common/code/scene/loaders/MAPLoader.h"

#include <sstream>

// Loads a map for both sides: MAPLoader what is drawn, then the rest of the file, which only the simulation
// needs.
class BFSimMAPLoader {
public:
    BFSimMAPLoader();

    // After a failure the scene waits for its end: things of the map may already stand in its rooms.
    bool LoadMap(const BFString& path);
    bool Load(bool hasNavFile, const BFString& navPath);

    MAPLoader mLoader; // its callbacks make our rooms and openings

private:
    bool FindChunk(std::uint32_t type);
    bool GetRoomHeader(BFString& name, std::uint32_t& version);
    bool LoadSimRooms(std::istream* navigation);
    static bool ReadNvm(std::istream& in);

    std::istringstream mStream; // of the map, behind what is drawn
};
