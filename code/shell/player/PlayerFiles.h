#pragma once

#include "common/code/core/BFString.h"

#include <vector>

// The files of one kind that a player has made, in a folder of their own. They are identified by name,
// without folder and extension.
class PlayerFiles {
public:
    static PlayerFiles Loadouts();
    static PlayerFiles Characters();

    std::vector<BFString> GetNames() const; // sorted
    bool Exists(const BFString& name) const;
    BFString GetPath(const BFString& name) const; // ignores folders in the name; empty without a name
    std::string Load(const BFString& name) const; // empty when there is none
    bool Save(const BFString& name, std::string_view bytes) const;
    bool Delete(const BFString& name) const;

private:
    PlayerFiles(const BFString& folder, const char* ending);

    BFString mFolder, mEnding;
};
