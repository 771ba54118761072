#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"

#include <memory>

class BFSkinnedModel;
struct Skeleton;
class SkeletonInstance;

// Registry of all skeletons, which are kept as long as the program runs, and of the character models that the
// current mission has loaded.
class BFCharacterDataMgr {
public:
    // Loads each file only once. The scale is the size of people in the world relative to the file.
    static bool RegisterSkeletonFile(const BFString& path, float bindScale);
    // Both return null if no skeleton has this root bone.
    static std::shared_ptr<const Skeleton> FindSkeletonByRootBone(const BFString& name);
    static std::shared_ptr<SkeletonInstance> CreateSkeletonInstance(const BFString& rootBone);
    static void ClearSkeletons(); // skeletons in use stay alive

    // Keeps a copy as the template for CloneCharacter, unless the name is already registered.
    static void RegisterCharacter(const BFString& name, BFSkinnedModel& model, const BFString& rootBone);
    static BFRef<BFSkinnedModel> CloneCharacter(const BFString& name, BFString& rootBone); // null if unknown
    static void ClearCharacters();                                                         // after a mission
};
