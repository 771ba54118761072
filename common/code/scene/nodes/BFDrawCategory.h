#pragma once

// What BFSceneNode::Draw draws: the memory of each category is counted.
enum BFDrawCategory { kLevelCategory, kCharacterCategory, kEffectCategory, kInterfaceCategory };
