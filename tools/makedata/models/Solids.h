#pragma once

#include "tools/makedata/models/Shapes.h"

class BFXMLTag;

// Null, with the reason on the error output, when models.xml has none of that file.
const BFXMLTag* FindModel(const BFXMLTag& models, const BFString& file);
// Models put together from boxes, cylinders and the like, as models.xml and level.xml describe them. What is
// "like" others of models.xml begins with all that these have. What is near the eye has more to it.
ModelSource ReadModel(const BFXMLTag& tag, const BFString& name, const BFXMLTag* models = nullptr,
                      bool isNear = false);
// A little light from above one shoulder, so that their forms show wherever they are.
void Shade(ModelSource& model);
