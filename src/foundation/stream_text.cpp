// stream_text.cpp: the text form of the field stream. Lines end with CR LF, and are read with LF alone, too.
#include "foundation/stream.h"

#include "foundation/text.h"

#include <charconv>
#include <system_error>

/// Makes room in the buffer, which is larger than any line that is written at once.
char* CKwStream::Reserve(size_t count) {
    if (count > GetWindow()) Flush();
    return next;
}

static char* Append(char* to, std::string_view text) { return std::copy(text.begin(), text.end(), to); }

void CKwStream::WriteComment(const char* comment, const char* label) {
    if (!comments) return;
    const std::string_view kind = comment, name = label ? label : "";
    char* to = Append(Reserve(kind.size() + name.size() + 3), kind);
    if (!name.empty()) to = Append(Append(to, " "), name);
    Keep(Append(to, "\r\n"));
}

// Enough for the largest double with its decimals.
static constexpr size_t MaxNumber = 330;

void CKwStream::WriteWhole(const char* comment, const char* label, int64_t value, size_t size) {
    if (error) return;
    text_total += size;
    WriteComment(comment, label);
    char* const to = Reserve(MaxNumber);
    Keep(Append(std::to_chars(to, to + MaxNumber, value).ptr, "\r\n"));
}

void CKwStream::WriteReal(const char* comment, const char* label, double value, size_t size) {
    if (error) return;
    text_total += size;
    WriteComment(comment, label);
    char* const to = Reserve(MaxNumber);
    const int decimals = size == sizeof(float) ? 6 : 8;
    Keep(Append(std::to_chars(to, to + MaxNumber, value, std::chars_format::fixed, decimals).ptr, "\r\n"));
}

void CKwStream::WriteTextLines(const char* label, std::u16string_view text) {
    if (error) return;
    text_total += 2 + 2 * text.size();
    WriteComment(("// Text " + std::to_string(2 * text.size() + 2)).c_str(), label);
    const std::string count = std::to_string(text.size()) + "\r\n";
    WriteRaw(count.data(), count.size());
    if (text.empty()) return;
    // A line break is kept as the end of a line; only the count tells that the text goes on.
    for (size_t from = 0; from <= text.size();) {
        const std::u16string_view line = text.substr(from, text.find(u'\n', from) - from);
        char* const to = Reserve(3 * line.size() + 3);
        Keep(Append(to + KwWideToUtf8(line, 3 * line.size() + 1, to), "\r\n"));
        from += line.size() + 1;
    }
}

void CKwStream::WriteDataLine(const char* label, const uint8_t* bytes, size_t count) {
    if (error) return;
    text_total += count;
    WriteComment(("// Data " + std::to_string(count)).c_str(), label);
    for (size_t i = 0; i < count && !error; ++i) {
        char* to = Reserve(4);
        if (i > 0) *to++ = ',';
        Keep(std::to_chars(to, to + 3, bytes[i]).ptr);
    }
    Keep(Append(Reserve(2), "\r\n"));
}

/// Where the count alone would end in front of a comment or the last LF, readers could not tell that CRs were added, older
/// ones of ours among them. Such bytes stay as they are.
void CKwStream::WriteRawInText(const void* bytes, size_t count) {
    std::string_view raw(static_cast<const char*>(bytes), count);
    std::string lines;
    if (text_mode && raw.find('\n') != raw.npos) {
        for (const char byte : raw) byte == '\n' ? lines += "\r\n" : lines += byte;
        const std::string_view rest = std::string_view(lines).substr(count);
        if (rest != "\n" && !rest.starts_with("// ")) raw = lines;
    }
    WriteRaw(raw.data(), raw.size());
}

/// `end` when the line goes on behind it.
static char* FindLineEnd(char* from, char* end) {
    void* const found = from < end ? std::memchr(from, '\n', end - from) : nullptr;
    return found ? static_cast<char*>(found) : end;
}

/// The next line without its end. What is longer than the buffer comes in parts, but only texts and data are.
std::string_view CKwStream::TakeLine() {
    char* line_end = FindLineEnd(next, end);
    if (line_end == end) {
        // This moves the line even when nothing more comes.
        Fill();
        line_end = FindLineEnd(next, end);
    }
    if (next == end) {
        SetError();
        return {};
    }
    const char* const line = next;
    next = line_end == end ? end : line_end + 1;
    if (line_end > line && line_end[-1] == '\r') --line_end;
    return {line, static_cast<size_t>(line_end - line)};
}

bool CKwStream::IsAtComment() {
    constexpr std::string_view mark = "// ";
    if (GetWindow() < mark.size()) Fill();
    return std::string_view(next, GetWindow()).starts_with(mark);
}

/// Few texts hold a line like it.
static bool IsFieldComment(std::string_view line) {
    return line.starts_with("// Int ") || line.starts_with("// Float ") || line.starts_with("// Text ") ||
           line.starts_with("// Data ") || line.starts_with("// Total bytes ");
}

bool CKwStream::IsAtField() {
    constexpr size_t longest = 15;
    if (GetWindow() < longest) Fill();
    return IsFieldComment({next, end});
}

/// There is at most one in front of a value.
void CKwStream::SkipComment() {
    has_comment = IsAtComment();
    if (has_comment) TakeLine();
}

/// In front of the first so many line breaks that have none.
template <class Text>
static Text PutBackReturns(const Text& text, size_t count) {
    Text whole;
    for (const auto unit : text) {
        if (count && unit == '\n' && !(whole.size() && whole.back() == '\r')) {
            whole.push_back('\r');
            --count;
        }
        whole.push_back(unit);
    }
    return whole;
}

/// The bytes up to the next field, with each CR LF as LF. False when they are not as many as wanted; when some lack their
/// CRs, they may be so many fewer.
bool CKwStream::ReadLines(std::string& bytes, size_t count, bool lacks_returns) {
    bytes.clear();
    for (size_t breaks = 0; bytes.size() + (lacks_returns ? breaks : 0) < count || !IsAtField();) {
        if (bytes.size() > count || (next == end && !Fill())) return false;
        if (*next == '\n') {
            if (bytes.ends_with('\r'))
                bytes.pop_back();
            else if (!lacks_returns)
                return false;
            breaks += !bytes.ends_with('\r');
        }
        bytes += *next++;
    }
    return bytes.size() <= count;
}

/// Each LF among the bytes may be CR LF, for us or because somebody has changed the line ends. Where the next field begins
/// tells which it is.
bool CKwStream::ReadRawInText(void* buffer, size_t count) {
    if (!text_mode) return ReadRaw(buffer, count);
    // Going back is cheap within the buffer.
    if (GetWindow() < 2 * count + 16) Fill();
    const uint64_t start = GetPosition();
    if (count <= GetBytesLeft() && (!ReadRaw(buffer, count) || IsAtField())) return !error;
    std::string bytes;
    for (const bool lacks_returns : {false, true}) {
        GoTo(start);
        if (!ReadLines(bytes, count, lacks_returns)) continue;
        PutBackReturns(bytes, count - bytes.size()).copy(static_cast<char*>(buffer), count);
        return true;
    }
    GoTo(start);
    return ReadRaw(buffer, count);
}

/// The line of a number, from its first digit or sign on.
std::string_view CKwStream::TakeValue() {
    if (error) return {};
    SkipComment();
    std::string_view line = TakeLine();
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    if (line.starts_with('+')) line.remove_prefix(1);
    return line;
}

/// What is no number is 0, and one that is too large becomes the largest. Fewer bytes than an Int4 are cut off it.
int64_t CKwStream::ReadWhole(size_t size) {
    const std::string_view line = TakeValue();
    int64_t value = 0;
    const bool fits =
        std::from_chars(line.data(), line.data() + line.size(), value).ec != std::errc::result_out_of_range;
    if (!fits) value = line[0] == '-' ? INT64_MIN : INT64_MAX;
    return size == sizeof value ? value : std::clamp<int64_t>(value, INT32_MIN, INT32_MAX);
}

double CKwStream::ReadReal() {
    const std::string_view line = TakeValue();
    double value = 0;
    const char* const line_end = line.data() + line.size();
    if (std::from_chars(line.data(), line_end, value).ec == std::errc::result_out_of_range) SetError();
    return value;
}

static void AppendUtf8(std::u16string& text, std::string_view bytes) {
    const size_t size = text.size();
    text.resize(size + bytes.size() + 1);
    text.resize(size + KwUtf8ToWide(bytes, text.data() + size, bytes.size() + 1));
}

/// The count tells where a text with line breaks ends. When no field follows there, its CR LF may have become LF, or
/// somebody has edited the text by hand: then it goes on up to the next field. Where fields have no comments it is the
/// first line, whatever its length.
std::u16string CKwStream::ReadTextLines(size_t count) {
    // So much may have been added.
    constexpr size_t more = 1000;
    if (GetWindow() < 3 * (count + more) || FindLineEnd(next, end) == end) Fill();
    std::u16string text, other;
    char* from = next;
    // Somebody may have deleted the text with its line.
    bool is_settled = has_comment && IsFieldComment({from, end}), is_restored = false;
    char* behind_other = is_settled ? from : nullptr;
    while (from < end && text.size() <= count + (is_settled || !has_comment ? 0 : more)) {
        char* const line_end = FindLineEnd(from, end);
        const bool has_return = line_end > from && line_end[-1] == '\r';
        AppendUtf8(text, {from, static_cast<size_t>(line_end - from - has_return)});
        from = std::min(line_end + 1, end);
        const std::string_view rest(from, end);
        const bool is_at_field = rest.empty() || IsFieldComment(rest);
        if (text.size() == count && (is_at_field || !has_comment || (!is_settled && rest.starts_with("// ")))) {
            next = from;
            return text;
        }
        if (!behind_other || (is_at_field && !is_settled)) {
            other = PutBackReturns(text, count - std::min(count, text.size()));
            behind_other = from;
            is_settled = is_at_field;
            is_restored = is_at_field && other.size() == count;
            // As long as nothing else tells that CRs are missing, the text may also hold a line that looks like a field.
            if (is_restored && (lacks_returns || !has_return)) break;
            if (!is_restored) other = text;
        }
        text += u'\n';
    }
    lacks_returns |= is_restored;
    if (behind_other) {
        next = behind_other;
        read_in_vain += from - behind_other;
        // A damaged file must not make us look through it again and again.
        if (read_in_vain <= total) return other;
    }
    SetError();
    return {};
}

/// The numbers of the next line. False when there are fewer than wanted, and no error: the next field is in its place.
bool CKwStream::ReadDataLine(uint8_t* bytes, size_t count) {
    if (error) return false;
    SkipComment();
    if (next == end && !Fill()) SetError();
    size_t stored = 0;
    unsigned number = 0;
    bool has_digits = false;
    while (next < end || Fill()) {
        const char unit = *next++;
        if (unit >= '0' && unit <= '9') {
            number = number * 10 + (unit - '0');
            has_digits = true;
        } else if (unit == ',' || unit == '\n') {
            if (has_digits && stored < count) bytes[stored++] = static_cast<uint8_t>(number);
            number = 0;
            has_digits = false;
            if (unit == '\n') break;
        }
    }
    if (has_digits && stored < count) bytes[stored++] = static_cast<uint8_t>(number);
    return !error && stored == count;
}
