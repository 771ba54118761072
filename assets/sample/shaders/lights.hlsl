// What all objects share that the lights of the scene shine on.

float4x4 g_mWVP : register(c4);
float4 g_CamPos : register(c8);
float4 g_FogParams : register(c9); // x start, y end
float4 g_Lights[12] : register(c11);

// NUM_DIR_LIGHTS, NUM_POINT_LIGHTS and NUM_SPOT_LIGHTS say how many lights follow the ambient one. Half
// brightness is full light, so that a surface can be brighter than its texture.
float3 Light(float3 place, float3 normal)
{
    float3 light = g_Lights[0].rgb;
    int at = 1;
    for (int d = 0; d < NUM_DIR_LIGHTS; ++d) { // direction, colour
        light += max(dot(normal, -g_Lights[at].xyz), 0) * g_Lights[at + 1].rgb;
        at += 2;
    }
    for (int p = 0; p < NUM_POINT_LIGHTS; ++p) { // position, colour
        const float3 way = g_Lights[at].xyz - place;
        const float distance = length(way);
        light += max(dot(normal, way), 0) / (distance * distance * distance) * g_Lights[at + 1].rgb;
        at += 2;
    }
    for (int s = 0; s < NUM_SPOT_LIGHTS; ++s) { // position, direction, colour and cosine of half the cone
        const float3 way = g_Lights[at].xyz - place;
        const float distance = length(way);
        const float border = g_Lights[at + 2].w;
        const float inCone = max(dot(-g_Lights[at + 1].xyz, way) / distance - border, 0) / (1 - border);
        light += inCone * max(dot(normal, way), 0) / (distance * distance * distance) * g_Lights[at + 2].rgb;
        at += 3;
    }
    return light * 0.5;
}

float Fog(float3 place) // 1: clear
{
#if FOG_ON
    const float distance = length(g_CamPos.xyz - place);
    return saturate((g_FogParams.y - distance) / (g_FogParams.y - g_FogParams.x));
#else
    return 1;
#endif
}
