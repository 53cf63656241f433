// uuid.h: identifiers that no two drawings share.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// The bytes as they are stored: the first three groups of the text form have their lowest byte first.
struct Uuid {
    std::array<uint8_t, 16> bytes{};

    bool operator==(const Uuid&) const = default;
};

/// A new one, unless the system has no random numbers to give.
std::optional<Uuid> CreateUuid();
/// Groups of 8, 4, 4, 4 and 12 lower-case digits: "01234567-89ab-cdef-0123-456789abcdef".
std::u16string UuidToText(const Uuid& uuid);
/// The same form, in either case and with nothing around it.
std::optional<Uuid> UuidFromText(std::u16string_view text);
