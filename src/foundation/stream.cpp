// stream.cpp: the field stream over a file or a block of memory, and its binary form.
#include "foundation/stream.h"

#include "foundation/text.h"

void CKwStream::Reset() {
    file.Discard();
    name.clear();
    begin = next = end = nullptr;
    before = total = text_total = read_in_vain = 0;
    error = in_memory = is_writing = mended = lacks_returns = false;
    signature_error = 0;
}

void CKwStream::UseBuffer(size_t size) {
    buffer = std::make_unique_for_overwrite<char[]>(size);
    begin = next = end = buffer.get();
}

bool CKwStream::Open(std::u16string_view path, bool writing) {
    Reset();
    is_writing = writing;
    if (!file.Open(path, writing ? File::Write : File::Read)) {
        SetError();
        return false;
    }
    name = path;
    UseBuffer(FileBuffer);
    if (writing)
        end = begin + FileBuffer;
    else
        total = file.GetSize();
    // Editors put it in front of a text.
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    if (text_mode && !writing && Fill() && std::string_view(next, GetWindow()).starts_with(mark)) next += mark.size();
    return true;
}

bool CKwStream::OpenMemory(void* block, size_t size) {
    Reset();
    text_mode = false;
    in_memory = true;
    if (size == 0) {
        SetError();
        return false;
    }
    name = u"Memory";
    if (!block) return true;
    begin = next = static_cast<char*>(block);
    end = begin + size - 1;
    total = size;
    return true;
}

uint64_t CKwStream::Close() {
    if (file.IsOpen()) {
        if (is_writing && !error) {
            if (text_mode) {
                const std::string line = "// Total bytes " + std::to_string(text_total) + "\r\n";
                WriteRaw(line.data(), line.size());
            }
            Flush();
        }
        if (error)
            file.Discard();
        else if (!file.Close(lasting))
            SetError();
    }
    return GetBytesMoved();
}

/// Empties the buffer.
void CKwStream::Flush() {
    const size_t count = next - begin;
    next = begin;
    before += count;
    if (!in_memory && !file.Put(begin, count)) SetError();
}

void CKwStream::WriteSlowly(const void* bytes, size_t count) {
    if (error) return;
    if (total > 0) {
        // The block is full. The count tells how far it would have gone.
        before += count;
        return SetError();
    }
    if (!begin) {
        UseBuffer(CountBuffer);
        end = begin + CountBuffer;
    }
    Flush();
    if (count <= GetWindow()) return WriteRaw(bytes, count);
    before += count;
    if (!in_memory && !file.Put(bytes, count)) SetError();
}

/// Gets more of the file into the buffer, behind what is left there. False when nothing comes.
bool CKwStream::Fill() {
    if (in_memory || error || !begin) return false;
    const size_t left = GetWindow();
    before += next - begin;
    std::copy(next, end, begin);
    next = begin;
    const size_t count = file.GetSome(begin + left, FileBuffer - left);
    end = begin + left + count;
    return count > 0;
}

bool CKwStream::ReadSlowly(void* bytes, size_t count) {
    if (error) return false;
    if (in_memory && count <= GetBytesLeft()) {
        // The last byte of a block is for reading only.
        end = next + count;
    } else if (!in_memory && count > FileBuffer) {
        const size_t left = GetWindow();
        char* const rest = std::copy(next, end, static_cast<char*>(bytes));
        before = GetPosition() + count;
        next = end = begin;
        if (!file.Get(rest, count - left)) SetError();
        return !error;
    } else if (!Fill() || count > GetWindow()) {
        SetError();
        return false;
    }
    return ReadRaw(bytes, count);
}

void CKwStream::WriteText(const char* label, std::u16string_view text) {
    text = CutText(text, MaxText);
    if (text_mode) return WriteTextLines(label, text);
    Write<uint16_t>(nullptr, nullptr, text.size());
    WriteRaw(text.data(), text.size() * sizeof text[0]);
}

void CKwStream::WriteData(const char* label, const void* bytes, size_t count) {
    if (text_mode) return WriteDataLine(label, static_cast<const uint8_t*>(bytes), count);
    if (count > 0) WriteRaw(bytes, count);
}

uint64_t CKwStream::ReadOldId() {
    const int64_t id = ReadInt4();
    if (file_version >= 40) ReadInt4();
    return id;
}

/// Empty after an error.
std::u16string CKwStream::TakeText(size_t capacity) {
    // A negative count from a text file is too large, too.
    const size_t count = text_mode ? ReadWhole(sizeof(int32_t)) : Read<uint16_t>();
    if (count >= capacity) SetError();
    if (error || count == 0) return {};
    if (text_mode) return ReadTextLines(count);
    std::u16string text(count, u'\0');
    if (!ReadRaw(text.data(), count * sizeof text[0])) return {};
    text.resize(std::min(text.find(u'\0'), count));
    return text;
}

std::u16string CKwStream::ReadText(size_t most) {
    std::u16string text = TakeText(MaxText + 1);
    text.resize(CutText(text, most).size());
    return text;
}

bool CKwStream::ReadText(size_t capacity, char16_t* buffer) {
    std::fill_n(buffer, capacity, u'\0');
    CopyText(buffer, capacity, TakeText(capacity));
    return !error;
}

bool CKwStream::ReadData(void* buffer, size_t count) {
    if (text_mode) return ReadDataLine(static_cast<uint8_t*>(buffer), count);
    return count == 0 ? !error : ReadRaw(buffer, count);
}

bool CKwStream::SkipData(size_t count) {
    if (text_mode) return ReadDataLine(nullptr, 0);
    if (count > GetBytesLeft()) SetError();
    if (error) return false;
    if (in_memory || count <= GetWindow()) {
        next += count;
        end = std::max(end, next);
        return true;
    }
    GoTo(GetPosition() + count);
    return !error;
}

void CKwStream::GoTo(uint64_t position) {
    if (position >= before && position - before <= static_cast<uint64_t>(end - begin)) {
        next = begin + (position - before);
        return;
    }
    before = position;
    next = end = begin;
    if (!file.Seek(position)) SetError();
}

uint32_t CKwStream::ReadSize() {
    const uint32_t size = ReadCount(1);
    if (size <= MaxData) return size;
    SetError();
    return 0;
}

uint32_t CKwStream::ReadCount(size_t item_size) {
    const int32_t count = ReadInt4();
    // In text form a line may be as short as its end.
    const uint64_t least = text_mode ? 1 : item_size;
    if (count >= 0 && count * least <= GetBytesLeft()) return count;
    SetError();
    return 0;
}
