// Corners with their own colours and up to three sets of coordinates. On surfaces with a light map the first
// set is that of the light map, the second that of the primary texture.

#include "Common.hlsl"

Seen vsDiffuse(Corner corner) { return Show(corner); }

Seen vsDiffuseUV1(Corner corner) // for the primary texture alone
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
