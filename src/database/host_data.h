// host_data.h: bytes that a host keeps with an entity, a record or a drawing.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum QmXDataKind : uint8_t { XDataRaw = 0, XDataText = 1, XDataGuid = 2 };

/// No larger than a pointer, since most objects have none.
class QmHostData {
public:
    static constexpr int32_t MaxSize = 255999999;

    QmHostData() = default;
    QmHostData(const QmHostData& other) { *this = other; }
    QmHostData& operator=(const QmHostData& other) {
        all = other.all ? std::make_unique<std::vector<uint8_t>>(*other.all) : nullptr;
        return *this;
    }

    QmXDataKind GetKind() const { return all ? static_cast<QmXDataKind>(all->front()) : XDataRaw; }
    int32_t GetSize() const { return all ? static_cast<int32_t>(all->size()) - HeadSize : 0; }
    /// Null when there are none.
    void* GetBytes() const { return all ? all->data() + HeadSize : nullptr; }

    /// Makes room for that many bytes, all 0. Any size that is not allowed leaves none.
    bool SetSize(int64_t size, QmXDataKind kind = XDataRaw);
    /// Copies as many bytes as there is room for.
    bool SetBytes(const void* bytes);
    void SetText(std::u16string_view text);
    /// Empty when they are something else.
    std::u16string GetText() const;
    /// "<create>" makes a new one; an empty or wrong text leaves no data.
    bool SetGuidFromText(std::u16string_view text);
    std::u16string GetGuidText() const;

    /// Entities save them behind two bytes, of which the first is the kind. Null when there are none.
    std::vector<uint8_t>* GetWithHead() const { return all.get(); }

private:
    static constexpr int32_t HeadSize = 2;

    std::unique_ptr<std::vector<uint8_t>> all;
};
