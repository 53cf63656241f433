// layer_filter.h: which layers the dialogs show: all, the used ones, or groups that the user makes.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CKwStream;
class QmDbLayer;

enum QmLayFilterType : int32_t { FilterAll = 0, FilterUsed = 1, FilterProperties = 2, FilterGroup = 3 };

/// A new one is the root of a tree: it passes all layers and has one child, which passes the used ones.
class QmLayFilter {
public:
    static constexpr size_t MaxName = 63, MaxLayers = 1000;

    std::u16string name;
    int32_t type = FilterAll;
    /// Set on one filter of the tree.
    bool current = false;
    /// By which a dialog names the current one.
    int32_t number = 0;
    std::vector<std::unique_ptr<QmLayFilter>> children;
    /// Of a group, in the order in which they were added.
    std::vector<uint64_t> layers;

    QmLayFilter();
    QmLayFilter(int32_t type, std::u16string_view name);

    QmLayFilter* AddChild(int32_t type, std::u16string_view name);
    bool DeleteChild(const QmLayFilter* child);
    /// The base text and the first number that make a name no filter of the tree has.
    bool MakeUniqueName(std::u16string_view base, std::u16string& name) const;

    bool AddLayerId(uint64_t id);
    bool RemoveLayerId(uint64_t id);
    /// For the used ones the use counts have to be fresh.
    bool Passes(const QmDbLayer& layer) const;

    void SetCurrent(const QmLayFilter* filter);
    void SetCurrentByNumber(int32_t number);
    QmLayFilter* FindCurrent();
    QmLayFilter* FindByName(std::u16string_view name);
    int32_t CountDescendants() const;

    bool Save(CKwStream& stream) const;
    bool Load(CKwStream& stream);
};
