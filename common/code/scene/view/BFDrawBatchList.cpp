/*
 * Collects geometry during a camera's pass and draws it later, grouped to save state changes.
 * Ordinary instances go into one of two lists of batches, which FlushBatches draws and empties.
 * Overlays go into rows and buckets that drawing leaves intact, so they can be drawn repeatedly
 * until Reset.
 */
#include "common/code/scene/view/BFDrawBatchList.h"

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/view/BFCamera.h"

#include <span>

void BFDrawBatchList::AddInstance(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node,
                                  bool second, int category)
{
    List& list = mLists[second];
    BFPCPrimitive* material = geometry.GetMaterial();
    const std::span used(list.batches.data(), list.used);
    // The lights are compared in order, so the same lights pushed in a different order make a
    // separate batch.
    auto batch = std::ranges::find_if(
        used, [&](const BFDrawBatch& b) { return b.material == material && b.lights == camera.GetLights(); });
    if (batch == used.end()) {
        // Batches past `used` are left over from earlier flushes; reusing one keeps the capacity
        // of its vectors.
        if (list.used == list.batches.size()) {
            list.batches.emplace_back();
        }
        BFDrawBatch& fresh = list.batches[list.used++];
        fresh.material = material;
        fresh.lights = camera.GetLights();
        fresh.instances.clear();
        fresh.instances.emplace_back(geometry, node, category);
        return;
    }
    batch->instances.emplace_back(geometry, node, category);
}

void BFDrawBatchList::FlushBatches(BFCamera& camera)
{
    for (List& list : mLists) {
        // Batches of the same material are drawn consecutively, in the order in which materials were added.
        for (std::size_t i = 0; i < list.used; ++i) {
            // With materials A, B, A, the first round draws batches 0 and 2 and the second draws
            // 1; the third finds batch 2 empty and skips it.
            for (std::size_t j = i; j < list.used; ++j) {
                if (list.batches[j].material == list.batches[i].material) {
                    Draw(camera, list.batches[j]);
                }
            }
        }
        list.used = 0;
    }
}

void BFDrawBatchList::Draw(BFCamera& camera, BFDrawBatch& batch)
{
    if (batch.instances.empty()) {
        return; // drawn already
    }
    // The lights from the time of adding have since been popped from the camera, so they are
    // pushed again and exactly as many are popped.
    for (const BFPassEntry& entry : batch.lights) {
        camera.PushLight(entry);
    }
    for (const BFDrawInstance& instance : batch.instances) {
        instance.Draw(camera);
    }
    for (std::size_t i = 0; i < batch.lights.size(); ++i) {
        camera.PopLight();
    }
    batch.instances.clear();
}

void BFDrawBatchList::AddOverlay(BFSceneNode& geometry, BFSceneNode* card, BFXformObject& node,
                                 const BFBatchKey& key, int category)
{
    // The colour is left out of the comparison because it selects the bucket. The strength is a
    // float and only has to match approximately.
    auto row = std::ranges::find_if(mRows, [&](const Row& r) {
        return r.key.bytes == key.bytes && IsNearlyZero(r.key.strength - key.strength);
    });
    if (row == mRows.end()) {
        row = mRows.insert(row, {key, {}});
    }
    auto bucket = std::ranges::find(row->buckets, key.colour, &Bucket::colour);
    if (bucket == row->buckets.end()) {
        bucket = row->buckets.insert(bucket, {key.colour, {}});
    }
    bucket->overlays.push_back({BFDrawInstance(geometry, node, category), card});
}

void BFDrawBatchList::DrawRow(BFCamera& camera, const Row& row)
{
    // The card only serves as a filter here; what is drawn is the overlay's own instance.
    for (const Bucket& bucket : row.buckets) {
        for (const Overlay& overlay : bucket.overlays) {
            if (overlay.card) {
                overlay.instance.Draw(camera);
            }
        }
    }
}

void BFDrawBatchList::DrawRowBucket(BFCamera& camera, const Bucket& bucket)
{
    for (const Overlay& overlay : bucket.overlays) {
        overlay.instance.Draw(camera);
    }
}
