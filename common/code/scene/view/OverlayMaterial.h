#pragma once

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/view/BFCamera.h"

class BFModelNode;
class BFString;

// Materials for images drawn over the scene. Null if nothing can be drawn.

// The texture's file determines the blending. On a surface, textures without alpha are added like light.
// Overlays that aren't on a surface ignore depth.
BFRef<BFPCPrimitive> CreateOverlayMaterial(const BFString& texture, bool isOnSurface);
// Makes a whole model neither test nor write depth.
void IgnoreDepth(BFModelNode& model);
