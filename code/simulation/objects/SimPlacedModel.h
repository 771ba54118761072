#pragma once

#include "code/simulation/objects/SimDynamic.h"

// A thing with a model that the mission names, wherever the mission puts it. Others stand in the map.
class SimPlacedModel : public SimDynamic {
protected:
    // `caller` is told when there is no room below it.
    void Build(const BFVector3& position, const BFQuaternion& orientation, const char* caller);
    void ReadPlace(std::istream& in); // builds what only the saved game has
    void WritePlace(std::ostream& out) const;
    void Place(const BFVector3& position, const BFQuaternion& orientation);
    virtual void AttachParts() {} // what its own model lacks; saved games know them by their order

    BFString mModelName;

private:
    void Build(BFSimRoom* room, const BFVector3& position, const BFQuaternion& orientation);
};
