// Vertices with their own colours and up to three sets of texture coordinates. On surfaces with a light map,
// set 0 belongs to the light map and set 1 to the primary texture.

#include "Common.hlsl"

Seen vsDiffuse(Corner corner) { return Show(corner); }

Seen vsDiffuseUV1(Corner corner) // primary texture only
{
    Seen seen = Show(corner);
    seen.t0 = seen.t1;
    return seen;
}

Seen vsScreenPassThrough(Corner corner)
{
    Seen seen = Show(corner);
    seen.place = corner.place;
    return seen;
}
