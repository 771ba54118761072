#pragma once

#include "common/code/scene/loaders/MAPLoader.h"

#include <sstream>

// Loads a whole map: MAPLoader reads the drawn part of the file, this class the rest, which only the
// simulation needs.
class BFSimMAPLoader {
public:
    BFSimMAPLoader();

    // After a failure the scene is kept until it is destroyed, as its rooms may already hold objects.
    bool LoadMap(const BFString& path);
    bool Load(bool hasNavFile, const BFString& navPath);

    MAPLoader mLoader; // its callbacks create our rooms and portals

private:
    bool FindChunk(std::uint32_t type);
    bool GetRoomHeader(BFString& name, std::uint32_t& version);
    bool LoadSimRooms(std::istream* navigation);
    static bool ReadNvm(std::istream& in);

    std::istringstream mStream; // the map file, positioned after the drawn part
};
