// stream.h: the field stream. Everything that the engine keeps in files or in memory goes through it, field by field.
#pragma once

#include "platform/system/files.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

/// The same calls write a compact binary form, or a text form with each field on a line of its own behind a comment
/// that names it. The first failure sticks: nothing is written after it and every read answers 0, so that it is enough
/// to ask `HasError` once, after `Close`.
class CKwStream {
public:
    static constexpr size_t MaxText = 65535, MaxData = 255'999'999;

    // Set these before opening.
    bool text_mode = false;
    /// In text mode, names each field.
    bool comments = true;
    /// A written file is there even if the power fails right after `Close`.
    bool lasting = false;
    /// Ids are read as a drawing file of `file_version` keeps them. In copies in memory they always take 8 bytes.
    bool versioned = false;
    /// Of the drawing that is read, from a file or from memory. What has no version is as new as we are.
    int32_t file_version = INT32_MAX;

    /// What is wrong with the signature of a drawing file; 0 when nothing is.
    enum SignatureError : int32_t { FileTooOld = 101, NotADrawing = 102 };
    int32_t signature_error = 0;

    bool Open(std::u16string_view file, bool writing);
    /// Always binary. Without a block, what is written is only counted. A block of n bytes takes n - 1.
    bool OpenMemory(void* block, size_t size);
    /// A written file takes the place of the old one now, unless there was an error. Answers `GetBytesMoved`.
    uint64_t Close();

    const std::u16string& GetName() const { return name; }
    bool IsMemory() const { return in_memory; }
    bool HasError() const { return error; }
    /// Whether the error is that the block in memory is too small.
    bool IsFull() const { return in_memory && total > 0 && GetPosition() >= total; }
    /// Whether a real that was to be written was not finite.
    bool HasMended() const { return mended; }
    /// For readers that find a value which can't be right.
    void SetError() {
        error = true;
        end = next;
    }
    /// Bytes written or read since opening; 0 in text mode.
    uint64_t GetBytesMoved() const { return text_mode ? 0 : GetPosition(); }
    /// What is still to be read of the file or block.
    uint64_t GetBytesLeft() const { return total > GetPosition() ? total - GetPosition() : 0; }

    // A label may be null. A real that is not finite, or too large for 4 bytes, becomes the nearest that can be written.
    void WriteInt1(const char* label, uint8_t value) { Write("// Int 1", label, value); }
    void WriteInt2(const char* label, int16_t value) { Write("// Int 2", label, value); }
    void WriteInt4(const char* label, int32_t value) { Write("// Int 4", label, value); }
    void WriteInt8(const char* label, int64_t value) { Write("// Int 8", label, value); }
    void WriteFloat4(const char* label, double value) {
        constexpr double most = std::numeric_limits<float>::max();
        Write("// Float 4", label, static_cast<float>(std::clamp(Mend(value), -most, most)));
    }
    void WriteFloat8(const char* label, double value) { Write("// Float 8", label, Mend(value)); }
    /// Keeps the first 65535 units.
    void WriteText(const char* label, std::u16string_view text);
    void WriteData(const char* label, const void* bytes, size_t count);

    uint8_t ReadInt1() { return Read<uint8_t>(); }
    int16_t ReadInt2() { return Read<int16_t>(); }
    int32_t ReadInt4() { return Read<int32_t>(); }
    int64_t ReadInt8() { return Read<int64_t>(); }
    float ReadFloat4() { return Read<float>(); }
    double ReadFloat8() { return Read<double>(); }
    /// For entities, which should not cost the whole drawing: what is no finite number leaves the value as it is.
    void ReadFloat8(double& value) {
        double read = 0;
        if (text_mode)
            read = ReadReal();
        else
            ReadRaw(&read, sizeof read);
        if (!error && std::isfinite(read)) value = read;
    }
    template <std::same_as<double>... T>
    void ReadFloats8(T&... values) {
        if (text_mode || sizeof...(T) * sizeof(double) > GetWindow()) return (ReadFloat8(values), ...);
        const auto take = [&](double& value) {
            double read;
            std::memcpy(&read, std::exchange(next, next + sizeof read), sizeof read);
            if (std::isfinite(read)) value = read;
        };
        (take(values), ...);
    }
    /// Numbers that follow one another, with one look at what is left of the file.
    template <class... T>
    void ReadNumbers(T&... values) {
        if (text_mode || (sizeof(T) + ...) > GetWindow()) {
            ((values = Read<T>()), ...);
            return;
        }
        (std::memcpy(&values, std::exchange(next, next + sizeof(T)), sizeof(T)), ...);
        (Check(values), ...);
    }
    /// The id of a record or entity.
    uint64_t ReadId() { return !versioned || file_version > 48 ? static_cast<uint64_t>(ReadInt8()) : ReadOldId(); }
    /// A text of any length, cut to what its owner keeps.
    std::u16string ReadText(size_t most = MaxText);
    /// A text that does not fit in front of the final 0 is an error.
    bool ReadText(size_t capacity, char16_t* buffer);
    bool ReadData(void* buffer, size_t count);
    bool SkipData(size_t count);
    /// Reads over 8-byte reals that nobody uses any more. They may hold anything.
    void SkipReals(int count) {
        while (count-- > 0) ReadInt8();
    }
    /// An Int4 that says how many bytes of data follow. More than there can be is an error, and 0.
    uint32_t ReadSize();
    /// An Int4 that says how many items follow, each of which takes at least so many bytes in binary form.
    uint32_t ReadCount(size_t item_size);

    // Bytes without a label.
    void WriteRaw(const void* bytes, size_t count) {
        if (count > GetWindow()) return WriteSlowly(bytes, count);
        std::copy_n(static_cast<const char*>(bytes), count, next);
        next += count;
    }
    bool ReadRaw(void* buffer, size_t count) {
        if (count > GetWindow()) return ReadSlowly(buffer, count);
        std::copy_n(next, count, static_cast<char*>(buffer));
        next += count;
        return !error;
    }

    /// The same, where text mode is possible: there they stand between two fields, mostly with each LF as CR LF.
    void WriteRawInText(const void* bytes, size_t count);
    bool ReadRawInText(void* buffer, size_t count);

private:
    static_assert(std::endian::native == std::endian::little, "fields are copied as they stand in memory");

    static constexpr size_t FileBuffer = 1 << 18, CountBuffer = 1 << 12;

    std::u16string name;
    File file;
    std::unique_ptr<char[]> buffer;

    // What can be written or read at once: part of the buffer, or of the caller's block.
    char *begin = nullptr, *next = nullptr, *end = nullptr;
    uint64_t before = 0;  // bytes of the stream in front of `begin`
    uint64_t total = 0;   // bytes of the file or block that is read
    uint64_t text_total = 0;
    uint64_t read_in_vain = 0;  // behind edited texts
    bool error = false, in_memory = false, is_writing = false, mended = false;
    bool has_comment = false;    // the last value that was read in text mode
    bool lacks_returns = false;  // some text did

    size_t GetWindow() const { return end - next; }
    uint64_t GetPosition() const { return before + (next - begin); }

    /// A lost number is better than a lost drawing.
    double Mend(double value) {
        if (std::isfinite(value)) return value;
        mended = true;
        constexpr double most = std::numeric_limits<double>::max();
        return std::isnan(value) ? 0 : std::clamp(value, -most, most);
    }
    /// No real is read that is not finite.
    template <class T>
    void Check(T& value) {
        if constexpr (std::is_floating_point_v<T>) {
            if (std::isfinite(value)) return;
            SetError();
            value = 0;
        }
    }
    template <class T>
    void Write(const char* comment, const char* label, T value) {
        if (!text_mode) return WriteRaw(&value, sizeof value);
        if constexpr (std::is_floating_point_v<T>)
            WriteReal(comment, label, value, sizeof value);
        else
            WriteWhole(comment, label, value, sizeof value);
    }
    template <class T>
    T Read() {
        T value = 0;
        if (!text_mode)
            ReadRaw(&value, sizeof value);
        else if constexpr (std::is_floating_point_v<T>)
            value = static_cast<T>(ReadReal());
        else
            value = static_cast<T>(ReadWhole(sizeof value));
        Check(value);
        return value;
    }

    void Reset();
    void UseBuffer(size_t size);
    void Flush();
    bool Fill();
    void WriteSlowly(const void* bytes, size_t count);
    bool ReadSlowly(void* bytes, size_t count);
    /// Only while a file is read.
    void GoTo(uint64_t position);
    uint64_t ReadOldId();
    std::u16string TakeText(size_t capacity);

    // The text form.
    char* Reserve(size_t count);
    /// What was written at `next`, up to here. After an error nothing is kept.
    void Keep(char* up_to) {
        if (!error) next = up_to;
    }
    void WriteComment(const char* comment, const char* label);
    void WriteWhole(const char* comment, const char* label, int64_t value, size_t size);
    void WriteReal(const char* comment, const char* label, double value, size_t size);
    void WriteTextLines(const char* label, std::u16string_view text);
    void WriteDataLine(const char* label, const uint8_t* bytes, size_t count);
    std::string_view TakeLine();
    bool IsAtComment();
    bool IsAtField();
    bool ReadLines(std::string& bytes, size_t count, bool lacks_returns);
    void SkipComment();
    std::string_view TakeValue();
    int64_t ReadWhole(size_t size);
    double ReadReal();
    std::u16string ReadTextLines(size_t count);
    bool ReadDataLine(uint8_t* bytes, size_t count);
};
