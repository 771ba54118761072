#pragma once

#include "common/code/render/material/BFBatchKey.h"
#include "common/code/scene/view/BFDrawInstance.h"

// Groups the geometry of a camera's nodes by material, to reduce the renderer's state changes.
class BFDrawBatchList {
public:
    void AddInstance(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node, bool second,
                     int category);
    void FlushBatches(BFCamera& camera); // draws the first list, then the second

    // Glowing geometry: a row for each kind of glow, with a bucket for each colour. It stays until Reset, for
    // the effects to draw. A fading card has a second piece of geometry.
    struct Overlay {
        BFDrawInstance instance;
        BFSceneNode* card;
    };
    struct Bucket {
        std::uint32_t colour;
        std::vector<Overlay> overlays;
    };
    struct Row {
        BFBatchKey key;
        std::vector<Bucket> buckets;
    };
    void AddOverlay(BFSceneNode& geometry, BFSceneNode* card, BFXformObject& node, const BFBatchKey& key,
                    int category);
    const std::vector<Row>& GetRows() const { return mRows; }
    static void DrawRow(BFCamera& camera, const Row& row); // only overlays with a card
    static void DrawRowBucket(BFCamera& camera, const Bucket& bucket);
    void Reset() { mRows.clear(); }

private:
    struct BFDrawBatch {
        BFPCPrimitive* material = nullptr;
        std::vector<BFPassEntry> lights;
        std::vector<BFDrawInstance> instances;
    };
    struct List { // keeps its batches between frames to avoid allocations
        std::vector<BFDrawBatch> batches;
        std::size_t used = 0;
    };
    static void Draw(BFCamera& camera, BFDrawBatch& batch);

    std::array<List, 2> mLists;
    std::vector<Row> mRows;
};
