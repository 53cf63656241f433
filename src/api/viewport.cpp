// viewport.cpp: what hosts do to the viewports of layouts.
#include "entities/viewport.h"

#include "api/arguments.h"
#include "database/layer.h"

#include "morvelant.h"

template <class... Reals>
static QmDbViewport* AsViewport(void* handle, Reals... reals) {
    return AsKind<QmDbViewport>(AsEntity(handle, reals...), EntViewport);
}

int32_t qmVportSetView(void* handle, double x, double y, double scale, double twist) {
    QmDbViewport* viewport = AsViewport(handle, x, y, scale, twist);
    if (viewport) viewport->SetView({x, y}, scale, twist);
    return viewport != nullptr;
}

int32_t qmVportFrolClear(void* handle) {
    QmDbViewport* viewport = AsViewport(handle);
    if (viewport) viewport->ThawLayers();
    return viewport != nullptr;
}

int32_t qmVportFrolAdd(void* handle, void* layer_handle) {
    QmDbViewport* viewport = AsViewport(handle);
    const auto* layer = viewport ? AsRecord<QmDbLayer>(layer_handle, TableLayer, viewport->GetDrawing()) : nullptr;
    if (layer) viewport->FreezeLayer(*layer);
    return layer != nullptr;
}

void* qmVportFrolGet(void* handle, int32_t index) {
    const QmDbViewport* viewport = AsViewport(handle);
    if (!viewport || index < 0) return nullptr;
    const std::vector<QmDbLayer*> layers = viewport->GetFrozenLayers();
    const auto place = static_cast<size_t>(index);
    return place < layers.size() ? KwToHandle(layers[place]) : nullptr;
}

int32_t qmVportIsFrol(void* handle, void* layer_handle) {
    const QmDbViewport* viewport = AsViewport(handle);
    const auto* layer = viewport ? AsRecord<QmDbLayer>(layer_handle, TableLayer, viewport->GetDrawing()) : nullptr;
    return layer && viewport->IsLayerFrozen(*layer);
}
