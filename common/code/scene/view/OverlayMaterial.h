#pragma once

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/view/BFCamera.h"

class BFModelNode;
class BFString;

// Materials for images drawn over the scene. Null if nothing can be drawn.

// Blended according to the texture's file. On a surface, textures without alpha are added like light. Other
// overlays ignore depth.
BFRef<BFPCPrimitive> CreateOverlayMaterial(const BFString& texture, bool isOnSurface);
// Makes a whole model neither test nor write depth.
void IgnoreDepth(BFModelNode& model);
