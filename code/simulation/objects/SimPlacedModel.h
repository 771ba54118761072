#pragma once

#include "code/simulation/objects/SimDynamic.h"

// An object whose model and position come from the mission. Other objects are part of the map.
class SimPlacedModel : public SimDynamic {
protected:
    // `caller` is named in the error message if there is no room below the position.
    void Build(const BFVector3& position, const BFQuaternion& orientation, const char* caller);
    void ReadPlace(std::istream& in); // builds the model if only the saved game has the object
    void WritePlace(std::ostream& out) const;
    void Place(const BFVector3& position, const BFQuaternion& orientation);
    virtual void AttachParts() {} // adds missing parts; saved games depend on their order

    BFString mModelName;

private:
    void Build(BFSimRoom* room, const BFVector3& position, const BFQuaternion& orientation);
};
