// Textured objects that mirror their surroundings where a mask lets them, lit by the lights of the scene.

#include "reflections.hlsl"

Seen main(Corner corner)
{
    Seen seen = Show(corner);
    seen.t1 = seen.t0;
    seen.t2 = Reflect(corner);
    return seen;
}
