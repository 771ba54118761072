// Textured objects with reflections, lit dynamically.

#include "reflections.hlsl"

Seen main(Corner corner)
{
    Seen seen = Show(corner);
    seen.t1 = Reflect(corner);
    return seen;
}
