#pragma once

// Categories for BFSceneNode::Draw, which counts the memory of each.
enum BFDrawCategory { kLevelCategory, kCharacterCategory, kEffectCategory, kInterfaceCategory };
