#pragma once

#include "tools/makedata/people/Tubes.h"

// Writes skinned models, of people or other things, in the format that the engine loads.

struct CharacterPoint { // where something can be attached
    BFString name;
    BFVector3 offset; // in the rest pose
    BFQuaternion rotation;
    std::uint8_t bone;
};

struct CharacterMorph { // a morph target
    BFString name;
    std::vector<BFVector3> ways; // by corner index; corners beyond the end don't move
};

struct CharacterSource {
    struct Vertex {
        std::uint16_t corner;
        BFVector3 normal;
        BFVector2 picture;
        std::uint32_t colour = ~0u; // darkens the texture
    };

    void AddTubes(const SkinMesh& mesh);

    BFString name, texture, rootBone;
    std::vector<SkinCorner> corners;
    std::vector<Vertex> vertices;
    std::vector<std::array<std::uint16_t, 3>> faces; // counter-clockwise from outside
    std::vector<CharacterPoint> points;
    std::vector<CharacterMorph> morphs;
    float scale = 1;
};
std::string MakeCharacter(const CharacterSource& source);

struct SkeletonBone {
    std::string name;
    int parent;      // index of an earlier bone; -1: none
    BonePlace place; // relative to the parent, at rest
};
std::string MakeSkeleton(const std::vector<SkeletonBone>& bones);
