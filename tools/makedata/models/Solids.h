#pragma once

#include "tools/makedata/models/Shapes.h"

class BFXMLTag;

// Returns null and prints the reason if models.xml has no model for that file.
const BFXMLTag* FindModel(const BFXMLTag& models, const BFString& file);
// Builds a model from boxes, cylinders and the like, as models.xml and level.xml describe it. A model that is
// "like" others of models.xml starts with all their parts. isNear adds details for close views.
ModelSource ReadModel(const BFXMLTag& tag, const BFString& name, const BFXMLTag* models = nullptr,
                      bool isNear = false);
// Adds a little light from above one shoulder, so that shapes are visible in any surroundings.
void Shade(ModelSource& model);
