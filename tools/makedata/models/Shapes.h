#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"

#include <functional>
#include <vector>

// Triangles that share a texture. Their front is where their corners go round counter-clockwise.
struct Mesh {
    struct Vertex {
        BFVector3 position, normal;
        BFVector2 texture;
        BFColor colour;    // of light; 1 shows the texture as it is
        BFVector2 light{}; // its place in the light map
    };
    using Face = std::array<std::uint16_t, 3>;

    std::uint16_t Add(const Vertex& vertex);
    // Four corners, clockwise as seen from the front.
    void AddQuad(const std::array<std::uint16_t, 4>& corners);
    void AddFaces(const Mesh& part); // whose vertices are the last ones here

    BFString texture;
    BFString lightMap;         // in place of the colours, or none
    BFString otherLightMap;    // in the other state of light of its room, or none
    bool glows = false;        // in the dark too
    std::uint8_t reflects = 0; // percent; then it has to be flat
    std::vector<Vertex> vertices;
    std::vector<Face> faces;
};

struct NamedPoint {
    BFString name;
    BFVector3 position;
};

struct ModelSource {
    BFString name;
    std::vector<Mesh> meshes;
    std::vector<NamedPoint> points;
    std::vector<BFBox> solids = {}; // about as large as what it is made of
};

// A rectangle that may be cut into pieces. Across and up are its whole sides; seen from the front, across
// goes right.
struct Panel {
    BFVector3 corner, across, up;
    BFVector2 textureStart{}, textureSize = {1, 1};
    BFVector2 lightStart{}, lightSize{};

    BFVector3 GetNormal() const { return across.Cross(up).GetNormalized(); }
};

void AddPanel(Mesh& mesh, const Panel& panel, const BFColor& colour);
// Cut at these parts of its sides, from 0 to 1. What is a hole stays out: it is asked for the middle of each
// piece.
void AddPanel(Mesh& mesh, const Panel& panel, const std::vector<float>& cutsAcross,
              const std::vector<float>& cutsUp, const std::function<bool(const BFVector3& middle)>& isHole,
              const BFColor& colour);

void TidyCuts(std::vector<float>& cuts); // in order; of those in nearly the same place one remains

BFBox GetBounds(const std::vector<BFBox>& boxes); // of one at least
BFBox Widen(const BFBox& box, float by);          // on all sides
std::array<Panel, 6> GetSides(const BFBox& box);  // as seen from outside; the top last
void AddBox(Mesh& mesh, const BFBox& box, const BFColor& colour);
// Upright along x, with this outline of x and z, every corner of which can be seen from the first one. Its
// edges are cut off by so much; there its colour is worn.
void AddPlate(Mesh& mesh, std::vector<BFVector2> outline, float fromY, float toY, float bevel,
              const BFColor& colour);
void AddCylinder(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float endRadius,
                 int sides, const BFColor& colour);
// Hollow and open at both ends.
void AddTube(Mesh& mesh, const BFVector3& from, const BFVector3& to, float radius, float bore, int sides,
             const BFColor& colour);
void AddSphere(Mesh& mesh, const BFVector3& centre, float radius, int sides, const BFColor& colour);
// Of the sky: from above down to a little below the horizon, as seen from its middle.
void AddDome(Mesh& mesh, float radius, int sides, const BFColor& colour);
