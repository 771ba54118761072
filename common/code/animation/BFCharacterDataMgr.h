#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"

#include <memory>

class BFSkinnedModel;
struct Skeleton;
class SkeletonInstance;

// The skeletons of all people, for as long as the program runs, and the models that a mission has read of
// them.
class BFCharacterDataMgr {
public:
    // Each file once. The scale is that of the people of the world against those of the file.
    static bool RegisterSkeletonFile(const BFString& path, float bindScale);
    // Null when there is none.
    static std::shared_ptr<const Skeleton> FindSkeletonByRootBone(const BFString& name);
    static std::shared_ptr<SkeletonInstance> CreateSkeletonInstance(const BFString& rootBone);
    static void ClearSkeletons(); // who uses one keeps it

    // Keeps a copy from which others are made, unless there is one of that name.
    static void RegisterCharacter(const BFString& name, BFSkinnedModel& model, const BFString& rootBone);
    static BFRef<BFSkinnedModel> CloneCharacter(const BFString& name, BFString& rootBone); // null: unknown
    static void ClearCharacters();                                                         // after a mission
};
