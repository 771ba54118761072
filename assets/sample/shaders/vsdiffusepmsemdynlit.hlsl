// Textured objects that mirror their surroundings, lit by the lights of the scene.

#include "reflections.hlsl"

Seen main(Corner corner)
{
    Seen seen = Show(corner);
    seen.t1 = Reflect(corner);
    return seen;
}
