/*
 * Keeps a window on a layout: a frame on the paper, and the centre, scale and angle of the model
 * seen in it. Edits of the frame or the view end in `Tell`, which first brings the handles in the
 * model up to date and then reports the property. Moving, scaling and rotating act on the frame
 * alone, so the view keeps its centre and scale. Frozen layers are kept as ids and looked up in
 * the drawing when somebody asks, which lets the list outlive a deleted layer.
 */
#include "entities/viewport.h"

#include "database/drawing.h"
#include "database/layer.h"
#include "database/property.h"
#include "database/view.h"
#include "foundation/stream.h"

#include <algorithm>

/* Edits. */

void QmDbViewport::MoveHandles() {
    // Only the viewport being edited in place has handles in the model space that must follow it.
    if (active) block->drawing->GetModelSpace()->UpdateActVport(*this);
}

void QmDbViewport::Tell(int32_t property) {
    MoveHandles();
    Reshaped(property);
}

// A value put back from outside bypasses the setters, so the handles are moved here, after the
// base class has stored it.
void QmDbViewport::PutValue(const QmEntValue& kept) {
    QmDbValued::PutValue(kept);
    MoveHandles();
}

void QmDbViewport::SwapValue(QmEntValue& kept) {
    QmDbValued::SwapValue(kept);
    MoveHandles();
}

// Takes the box as it is, with no test of its size; the property says which side or size the host
// hears of.
void QmDbViewport::PutFrame(const CGeRect& box, int32_t property) {
    frame = box;
    Tell(property);
}

void QmDbViewport::SetFrame(const CGeRect& box) { PutFrame({box.GetLowerLeft(), box.GetUpperRight()}, 3715); }

// Shifts the whole frame. One from 2 to 12 given a left of 5 moves by 3 and runs from 5 to 15.
void QmDbViewport::SetLeft(double x) {
    frame.Offset(x - frame.xmin, 0);
    Tell(3703);
}

void QmDbViewport::SetBottom(double y) {
    frame.Offset(0, y - frame.ymin);
    Tell(3704);
}

// The report goes out even when the frame has ignored the size.
void QmDbViewport::SetWidth(double value) {
    frame.SetWidth(value);
    Tell(3707);
}

void QmDbViewport::SetHeight(double value) {
    frame.SetHeight(value);
    Tell(3708);
}

// Centre, scale and angle change together under one report, and the setters for single view values
// come through here too. A scale that is no size leaves the old one, but centre and angle are
// still taken. The flag for a fixed scale is not looked at; it locks the property row instead.
void QmDbViewport::SetView(const CGePoint& at, double units, double twist) {
    center = at;
    if (GeIsSize(units)) scale = units;
    angle = GeNormalizeAngle(twist);
    Tell(3716);
}

void QmDbViewport::SetFixedScale(bool on) {
    SetFlag(EntFixedScale, on);
    // Neither frame nor view has moved, so the handles can stay and a plain change is enough.
    Changed(3713);
}

CGeRect QmDbViewport::GetModelBox() const {
    CGeRect box;
    // The scale is model units to one of paper, so a frame 10 wide at scale 50 sees 500 units.
    box.SetCenterSize(center, frame.GetWidth() * scale, frame.GetHeight() * scale);
    if (angle == 0) return box;
    CGePoint corners[4];
    box.GetCorners(corners);
    for (CGePoint& corner : corners) corner.Rotate(center, angle);
    // Once turned, any corner can be the outermost, so the boxes over both diagonals are joined. A
    // view of 4 by 2 turned by a quarter gives a box of 2 by 4.
    box = CGeRect(corners[0], corners[2]);
    box.AddRect(CGeRect(corners[1], corners[3]));
    return box;
}

/* Layers. */

std::vector<QmDbLayer*> QmDbViewport::GetFrozenLayers() const {
    // An id whose layer is no longer found is left out of the answer but stays in the list.
    std::vector<QmDbLayer*> layers;
    for (const uint64_t layer_id : frozen_layers)
        if (QmDbLayer* layer = block->drawing->layers->FindRecord(layer_id)) layers.push_back(layer);
    return layers;
}

bool QmDbViewport::IsLayerFrozen(const QmDbLayer& layer) const {
    return std::find(frozen_layers.begin(), frozen_layers.end(), layer.id) != frozen_layers.end();
}

void QmDbViewport::FreezeLayer(const QmDbLayer& layer) {
    // Keeps each id in the list once, and avoids reporting a change that is none.
    if (IsLayerFrozen(layer)) return;
    frozen_layers.push_back(layer.id);
    Changed();
}

void QmDbViewport::ThawLayers() {
    frozen_layers.clear();
    Changed();
}

/* In files. */

bool QmDbViewport::SaveData(CKwStream& stream) const {
    stream.WriteFloat8("Left", frame.xmin);
    stream.WriteFloat8("Bottom", frame.ymin);
    stream.WriteFloat8("Right", frame.xmax);
    stream.WriteFloat8("Top", frame.ymax);
    stream.WriteFloat8("View center X", center.x);
    stream.WriteFloat8("View center Y", center.y);
    stream.WriteFloat8("View scale", scale);
    stream.WriteFloat8("View rotation angle", angle);
    // Count and ids come from the same filtered list, so they agree, and ids of deleted layers are
    // not written.
    const std::vector<QmDbLayer*> layers = GetFrozenLayers();
    stream.WriteInt4("Number of frozen layers", static_cast<int32_t>(layers.size()));
    for (const QmDbLayer* layer : layers) stream.WriteInt8("ID of Frozen layer", static_cast<int64_t>(layer->id));
    return !stream.HasError();
}

// Reads in the order of `SaveData`. Files before version 54 hold no scale, so it is derived from
// the height of the view.
bool QmDbViewport::LoadData(CKwStream& stream) {
    const int32_t version = stream.file_version;
    CGePoint low = frame.GetLowerLeft(), high = frame.GetUpperRight();
    for (double* value : {&low.x, &low.y, &high.x, &high.y}) stream.ReadFloat8(*value);
    frame = CGeRect(low, high);
    double units = scale;
    if (version < 54) {
        // The id is not used, but it has to be read to reach the values behind it.
        stream.ReadId();
        double height = 0;
        if (version == 31) {
            stream.ReadFloat8(center.x);
            stream.ReadFloat8(center.y);
            stream.ReadFloat8(height);
        } else {
            // The two corners are reused for the window in the model; the frame has already been
            // taken from them.
            for (double* value : {&low.x, &low.y, &high.x, &high.y}) stream.ReadFloat8(*value);
            center = GeMidPoint(low, high);
            height = std::fabs(high.y - low.y);
        }
        // A view 500 high in a frame 10 high gives a scale of 50. The result is tested below
        // before it replaces the old scale.
        units = height / frame.GetHeight();
    } else {
        stream.ReadFloat8(center.x);
        stream.ReadFloat8(center.y);
        stream.ReadFloat8(units);
    }
    if (GeIsSize(units)) scale = units;
    stream.ReadFloat8(angle);
    const uint32_t count = stream.ReadCount(4);
    frozen_layers.clear();
    // The error test ends the loop early when the file is shorter than its count claims.
    for (uint32_t i = 0; i < count && !stream.HasError(); ++i) frozen_layers.push_back(stream.ReadId());
    return !stream.HasError();
}

/* Properties. */

const QmPropTable<QmDbEntity>& QmDbViewport::GetProps() const {
    using V = QmDbViewport;
    // The number of frozen layers has no setter and counts only layers that still exist.
    static const QmProps<V> props(
        u"PROP_VPORT",
        {
            {3703, AsReal, u"PROP_VPORT_LEFT", [](auto& vport) { return vport.frame.xmin; }, &V::SetLeft},
            {3704, AsReal, u"PROP_VPORT_BOTTOM", [](auto& vport) { return vport.frame.ymin; }, &V::SetBottom},
            {3705, AsReal, u"PROP_VPORT_RIGHT", [](auto& vport) { return vport.frame.xmax; }, &V::SetRight,
             PropRowOnly},
            {3706, AsReal, u"PROP_VPORT_TOP", [](auto& vport) { return vport.frame.ymax; }, &V::SetTop, PropRowOnly},
            {3707, AsReal, u"PROP_VPORT_WIDTH", [](auto& vport) { return vport.frame.GetWidth(); }, &V::SetWidth},
            {3708, AsReal, u"PROP_VPORT_HEIGHT", [](auto& vport) { return vport.frame.GetHeight(); }, &V::SetHeight},
            {3709, AsReal, u"PROP_VPORT_VX", [](auto& vport) { return vport.center.x; }, &V::SetViewCenterX,
             PropHostReads},
            {3710, AsReal, u"PROP_VPORT_VY", [](auto& vport) { return vport.center.y; }, &V::SetViewCenterY,
             PropHostReads},
            {3711, AsReal, u"PROP_VPORT_VSCALE", &V::scale, &V::SetViewScale, PropHostReads,
             LockedIf([](auto& vport) { return vport.Has(EntFixedScale); })},
            {3712, AsTurn, u"PROP_VPORT_VANGLE", &V::angle, &V::SetViewAngle, PropHostReads},
            {3713, AsYesNo, u"PROP_VPORT_FIXSCALE", [](auto& vport) { return vport.Has(EntFixedScale); },
             &V::SetFixedScale, PropRowOnly},
            {3714, "number of frozen layers", [](auto& vport) { return vport.GetFrozenLayers().size(); }},
        });
    return props;
}

bool QmDbViewport::QueryState(int32_t question, int32_t& answer) const {
    // Question 1 asks whether the viewport is being edited in place. Any other gets 0 and false.
    answer = question == 1 && active;
    return question == 1;
}

/* In views. */

void QmDbViewport::Regen(CDorvaView& view, const CGeInsertLink* chain, bool) {
    // In a block that shows a layout only the frame is left: the model would stand elsewhere, or in itself.
    QmDbView* const model = chain ? nullptr : block->drawing->views->GetFirst();
    // The viewport is given the model view's own list, not a copy of its entities made here.
    if (model) view.list.AddViewport(this, frame, center, &model->list, scale, angle);
    CGePoint corners[4];
    frame.GetCorners(corners);
    for (int i = 0; i < 4; ++i)
        view.list.AddLine(this, GeTransformedPoint(chain, corners[i]), GeTransformedPoint(chain, corners[(i + 1) % 4]),
                          true);
}

bool QmDbViewport::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index > 4) return false;
    CGePoint corners[4];
    frame.GetCorners(corners);
    // Grip 0 is the middle, and grips 1 to 4 are corners 0 to 3.
    grip.Set(index == 0 ? frame.GetCenter() : corners[index - 1], 0);
    grip.angle = 0;
    return true;
}

bool QmDbViewport::PutGrip(int index, const CGePoint& to, double, bool) {
    if (index < 0 || index > 4) return false;
    CGePoint corners[4];
    frame.GetCorners(corners);
    if (index == 0) {
        const CGePoint by = to - frame.GetCenter();
        SetFrame({frame.GetLowerLeft() + by, frame.GetUpperRight() + by});
    } else {
        // The opposite corner stays put. Grip 1 is corner 0 and keeps corner 2; grip 4 is corner 3
        // and keeps corner (4 + 1) % 4 = 1.
        SetFrame({to, corners[(index + 1) % 4]});
    }
    return true;
}

// The centre of the view is left alone, so the same part of the model shows at the new place.
void QmDbViewport::Move(const CGePoint& by) {
    frame.Offset(by.x, by.y);
    Tell(0);
}

void QmDbViewport::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    CGePoint middle = frame.GetCenter();
    middle.Scale(base, sx, sy);
    CGeRect box;
    // The view scale stays as it was, so a frame twice as wide sees twice as much of the model.
    box.SetCenterSize(middle, frame.GetWidth() * sx, frame.GetHeight() * sy);
    SetFrame(box);
}

// Only the middle travels round the point. The frame is then shifted by the same way, with its
// size and upright sides kept.
void QmDbViewport::Rotate(const CGePoint& about, double turn) {
    const CGePoint middle = GeRotatedPoint(about, frame.GetCenter(), turn);
    const CGePoint by = middle - frame.GetCenter();
    SetFrame({frame.GetLowerLeft() + by, frame.GetUpperRight() + by});
}
