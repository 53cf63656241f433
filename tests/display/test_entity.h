// test_entity.h: entities that are nothing but what display code asks of them.
#pragma once

#include "display/canvas.h"
#include "display/list.h"
#include "geometry/line.h"

// Supplies layers and entities whose answers are plain public fields, so that a test can change
// what the display code sees by an assignment. The overrides read these fields at the time of the
// call and keep no copies; an entity refers to its layer and linetype by bare pointers, which must
// outlive their use.
struct TestLayer : CDispLayer {
    bool on = true, printable = true, current = true, unlocked = true;

    bool IsOn() const override { return on; }
    bool IsPrintable() const override { return printable; }
    bool IsCurrent() const override { return current; }
    bool IsUnlocked() const override { return unlocked; }
};

struct TestEntity : CDispDbEnt {
    TestLayer* layer = nullptr;
    CDispLinetype* linetype = nullptr;
    double linetype_scale = 1;
    uint32_t color = 0xFFFFFF, border = 0x0000FF;
    int32_t lineweight = 1, raw_lineweight = 25;
    uint16_t type = 101;
    bool erased = false, hidden = false, selected = false, active = false;

    bool IsErased() const override { return erased; }
    // An entity without a layer counts as being on a visible one.
    bool IsShown() const override { return !hidden && (!layer || layer->on); }
    bool IsHidden(const CDispDbEnt&) const override { return !IsShown(); }
    bool IsNotPrinted(const CDispDbEnt&) const override { return layer && !layer->printable; }
    bool IsSelected() const override { return selected; }
    uint16_t GetTypeCode() const override { return type; }
    // The same for all entities, so tests tell them apart by address.
    uint64_t GetId() const override { return 1; }
    CDispLinetype* GetLinetype(double& scale, const CDispDbEnt&) const override {
        scale = linetype_scale;
        return linetype;
    }
    uint32_t GetColor(uint32_t* other, int32_t, const CDispDbEnt&) const override {
        if (other) *other = border;
        return color;
    }
    int32_t GetLineweight(int32_t, bool raw, const CDispDbEnt&) const override {
        // The raw and the resolved weight differ, so a mix-up of the two would be noticed.
        return raw ? raw_lineweight : lineweight;
    }
    CDispLayer* GetLayer() const override { return layer; }
    bool IntersectSegment(const CGeLine&, const CGeRect&, CGePoint&) override { return false; }
    bool QueryState(int32_t, int32_t& answer) const override {
        // Whatever state is asked for, the answer is active.
        answer = active;
        return active;
    }
};
