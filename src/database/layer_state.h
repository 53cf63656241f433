// layer_state.h: named snapshots of what the layers of a drawing look like.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class CKwStream;
class QmDbLayer;

class QmLayState {
public:
    static constexpr size_t MaxName = 255;

    struct Snapshot {
        uint64_t layer = 0;
        /// Those of `QmLayerFlag`.
        uint32_t flags = 0;
        uint32_t color = 0, border_color = 0;
        /// By id, since linetypes come and go; 0 for none. Not saved.
        uint64_t linetype = 0;
        int32_t lineweight = 0;
    };

    uint64_t id = 0;
    std::u16string name;
    std::vector<Snapshot> layers;

    static Snapshot CopyLayer(const QmDbLayer& layer);
    /// False when the state does not know the layer.
    bool RestoreLayer(QmDbLayer& layer) const;

    bool Save(CKwStream& stream) const;
    bool Load(CKwStream& stream);
};
