#pragma once

#include "tools/makedata/Shapes.h"

class BFXMLTag;

// Null, with the reason on the error output, when models.xml has none of that file.
const BFXMLTag* FindModel(const BFXMLTag& models, const BFString& file);
// Models put together from boxes, cylinders and the like, as models.xml and level.xml describe them. What is
// "like" another one of models.xml begins with all that this has.
ModelSource ReadModel(const BFXMLTag& tag, const BFString& name, const BFXMLTag* models = nullptr);
