#pragma once

#include "tools/makedata/Shapes.h"

class BFXMLTag;

// Models put together from boxes, cylinders and the like, as models.xml and level.xml describe them.
ModelSource ReadModel(const BFXMLTag& tag, const BFString& name);
