#pragma once

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/view/BFCamera.h"

class BFModelNode;
class BFString;

// Materials for pictures that lie over what is drawn already. Null where nothing is drawn.

// Blended as the file of the texture says. Those on a surface are light that falls there, unless the texture
// has alpha; the others do not care for what stands before them.
BFRef<BFPCPrimitive> CreateOverlayMaterial(const BFString& texture, bool isOnSurface);
// Of a whole model: nothing that was drawn before hides it, and it hides nothing that comes later.
void IgnoreDepth(BFModelNode& model);
