// Textured objects with masked reflections, lit dynamically.

#include "reflections.hlsl"

Seen main(Corner corner)
{
    Seen seen = Show(corner);
    seen.t1 = seen.t0;
    seen.t2 = Reflect(corner);
    return seen;
}
