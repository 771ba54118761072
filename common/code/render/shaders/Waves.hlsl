// Two sine waves that displace a water surface.

#include "Common.hlsl"

float4 g_WaveParams[2] : register(WAVES_REGISTER);   // frequency, height, speed
float4 g_WaveDir[2] : register(DIRECTIONS_REGISTER);

// Displaces the vertex vertically and returns the slope of the water along x and y.
float2 Wave(inout Corner corner, float time)
{
    float2 slope = 0;
    const float2 place = corner.place.xy;
    for (int i = 0; i < 2; ++i) {
        const float4 wave = g_WaveParams[i];
        const float phase = dot(g_WaveDir[i].xy, place) * wave.x + time * wave.z;
        corner.place.z += wave.y * sin(phase);
        slope += wave.x * wave.y * cos(phase) * g_WaveDir[i].xy;
    }
    return slope;
}
