/*
 * Decides which layers are shown, by a tree of filters in which each node owns its children.
 * Searches run depth first and include the node they start from, so they must start at the root to
 * cover the whole tree. The setters for the current mark visit every node below them, clearing it
 * where it does not match. Save and Load handle a single node without its children, so the caller
 * has to carry the shape of the tree.
 */
#include "database/layer_filter.h"

#include "database/layer.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "foundation/text.h"

#include <algorithm>

QmLayFilter::QmLayFilter() : QmLayFilter(FilterAll, KwTranslate(u"DG_LAY_F_ALL")) {
    current = true;
    // The child is built by the constructor with two arguments, so it gets no child of its own and
    // the construction ends here.
    AddChild(FilterUsed, KwTranslate(u"DG_LAY_F_ALLUSED"));
}

QmLayFilter::QmLayFilter(int32_t type, std::u16string_view text) : name(CutText(text, MaxName)), type(type) {}

QmLayFilter* QmLayFilter::AddChild(int32_t child_type, std::u16string_view text) {
    return children.emplace_back(std::make_unique<QmLayFilter>(child_type, text)).get();
}

bool QmLayFilter::DeleteChild(const QmLayFilter* child) {
    // The two built-in filters cannot be deleted.
    if (child->type == FilterAll || child->type == FilterUsed) return false;
    const auto found =
        std::find_if(children.begin(), children.end(), [=](const auto& one) { return one.get() == child; });
    if (found == children.end())
        return std::any_of(children.begin(), children.end(), [=](const auto& one) { return one->DeleteChild(child); });
    // Read before the erase, which destroys the child. The mark then moves to the first remaining
    // sibling, or to this node if there is none, so that FindCurrent still finds one.
    const bool was_current = child->current;
    children.erase(found);
    if (was_current) (children.empty() ? *this : *children.front()).current = true;
    return true;
}

bool QmLayFilter::MakeUniqueName(std::u16string_view base, std::u16string& text) const {
    for (int n = 1; n < INT32_MAX; ++n) {
        // The 10 characters held back are room for the number, which has at most 10 digits: 53
        // from the base and 10 digits make 63, which is MaxName.
        text = FormatText(u"%s%d", CutText(base, MaxName - 10), n);
        if (!const_cast<QmLayFilter*>(this)->FindByName(text)) return true;
    }
    return false;
}

bool QmLayFilter::AddLayerId(uint64_t id) {
    // A full group and an id that is already in it both give false and change nothing.
    if (layers.size() == MaxLayers || std::find(layers.begin(), layers.end(), id) != layers.end()) return false;
    layers.push_back(id);
    return true;
}

bool QmLayFilter::RemoveLayerId(uint64_t id) { return std::erase(layers, id) > 0; }

bool QmLayFilter::Passes(const QmDbLayer& layer) const {
    switch (type) {
        case FilterAll:
            return true;
        case FilterUsed:
            return layer.use_count != 0;
        case FilterGroup:
            return std::find(layers.begin(), layers.end(), layer.id) != layers.end();
        default:
            // FilterProperties and unknown types from a file end in the default and pass no layer,
            // so an inverted one shows them all.
            return false;
    }
}

void QmLayFilter::SetCurrent(const QmLayFilter* filter) {
    current = this == filter;
    for (const auto& child : children) child->SetCurrent(filter);
}

void QmLayFilter::SetCurrentByNumber(int32_t value) {
    // Load resets numbers to 0, so they have to be handed out before this can tell filters apart.
    current = number == value;
    for (const auto& child : children) child->SetCurrentByNumber(value);
}

QmLayFilter* QmLayFilter::FindCurrent() {
    if (current) return this;
    for (const auto& child : children)
        if (QmLayFilter* found = child->FindCurrent()) return found;
    return nullptr;
}

QmLayFilter* QmLayFilter::FindByName(std::u16string_view text) {
    if (EqualNoCase(name, text)) return this;
    for (const auto& child : children)
        if (QmLayFilter* found = child->FindByName(text)) return found;
    return nullptr;
}

int32_t QmLayFilter::CountDescendants() const {
    int32_t count = 0;
    for (const auto& child : children) count += 1 + child->CountDescendants();
    return count;
}

bool QmLayFilter::Save(CKwStream& stream) const {
    stream.WriteText("LAYER FILTER Name", name);
    stream.WriteInt4("Type", type);
    // Only a group writes a list, and Load reads one under the same condition. Both have to change
    // together.
    if (type == FilterGroup) {
        stream.WriteInt4("Number of layers", static_cast<int32_t>(layers.size()));
        for (const uint64_t id : layers) stream.WriteInt8("Layer ID", static_cast<int64_t>(id));
    }
    return !stream.HasError();
}

bool QmLayFilter::Load(CKwStream& stream) {
    current = false;
    number = 0;
    layers.clear();
    // An empty text keeps the name that the filter had.
    if (const std::u16string text = stream.ReadText(MaxName); !text.empty()) name = text;
    type = stream.ReadInt4();
    // These speak the language of the day, not that of the file.
    if (type == FilterAll) name = CutText(KwTranslate(u"DG_LAY_F_ALL"), MaxName);
    if (type == FilterUsed) name = CutText(KwTranslate(u"DG_LAY_F_ALLUSED"), MaxName);
    if (type == FilterGroup) {
        const int32_t count = stream.ReadInt4();
        // The error is set before the loop, which then does not run: 1000 ids are accepted, 1001
        // are not.
        if (count < 0 || count > static_cast<int32_t>(MaxLayers)) stream.SetError();
        for (int32_t i = 0; i < count && !stream.HasError(); ++i) layers.push_back(stream.ReadId());
    }
    return !stream.HasError();
}
