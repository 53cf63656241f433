// file.cpp: reading a file, and writing one without harm to the old one.
#include "platform/system/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

static constexpr size_t BufferSize = 1 << 16;

bool File::Open(std::u16string_view path, Mode mode) {
    Discard();
    failed = false;
    writing = mode == Write || mode == WriteText;
    text = mode == ReadText || mode == WriteText;
    if (writing) {
        handle = path.empty() ? -1 : draft.Open(NativeNewPath(path));
        if (handle < 0) return Fail();
    } else {
        handle = open(NativePath(path).c_str(), O_RDONLY | O_CLOEXEC);
        struct stat opened;
        if (handle < 0 || fstat(handle, &opened) != 0 || S_ISDIR(opened.st_mode)) {
            Discard();
            return Fail();
        }
    }
    if (!buffer) buffer = std::make_unique<char[]>(BufferSize);
    next = buffer.get();
    if (writing && !text) room = BufferSize;
    return true;
}

bool File::Fail() {
    failed = true;
    left = room = 0;
    return false;
}

void File::Discard() {
    if (handle >= 0) close(handle);
    draft.Discard();
    handle = -1;
    left = room = 0;
    read_to = 0;
    held_return = false;
}

bool File::Close(bool lasting) {
    if (handle < 0) return false;
    if (writing && !failed && !(Flush() && draft.Finish(handle, lasting))) Fail();
    Discard();
    return !failed;
}

static bool WriteAll(int handle, const char* bytes, size_t count) {
    while (count > 0) {
        const ssize_t written = write(handle, bytes, count);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes += written;
        count -= written;
    }
    return true;
}

bool File::Flush() {
    const size_t count = next - buffer.get();
    next = buffer.get();
    return WriteAll(handle, buffer.get(), count);
}

void File::Store(const char* bytes, size_t count) {
    if (failed) return;
    if (count > BufferSize - (next - buffer.get()) && !Flush()) {
        Fail();
        return;
    }
    if (count >= BufferSize) {
        if (!WriteAll(handle, bytes, count)) Fail();
        return;
    }
    next = std::copy(bytes, bytes + count, next);
}

bool File::PutSlowly(const char* bytes, size_t count) {
    if (failed || !writing || handle < 0) return Fail();
    if (!text) {
        Store(bytes, count);
        room = failed ? 0 : BufferSize - (next - buffer.get());
        return !failed;
    }
    for (const char* const end = bytes + count; bytes < end;) {
        const char* const line_end = std::find(bytes, end, '\n');
        Store(bytes, line_end - bytes);
        if (line_end == end) break;
        Store("\r\n", 2);
        bytes = line_end + 1;
    }
    return !failed;
}

/// False when nothing more comes.
bool File::ReadInto(char* bytes, size_t most, size_t& count) {
    ssize_t got;
    do got = read(handle, bytes, most);
    while (got < 0 && errno == EINTR);
    if (got < 0) Fail();
    count = std::max<ssize_t>(got, 0);
    read_to += count;
    return got > 0;
}

/// Gets the next bytes of the file into the empty buffer. False when there are none.
bool File::Fill() {
    char* const begin = next = buffer.get();
    if (!text) return ReadInto(begin, BufferSize, left);
    while (left == 0) {
        const size_t held = held_return;
        if (held_return) *begin = '\r';
        held_return = false;
        size_t count;
        const bool more = ReadInto(begin + held, BufferSize - held, count);
        char* const end = begin + held + count;
        char* kept = begin;
        for (char* from = begin; from < end;) {
            char* const found = std::find(from, end, '\r');
            kept = std::copy(from, found, kept);
            if (found == end) break;
            from = found + 1;
            if (from == end && more)
                held_return = true;
            else if (from == end || *from != '\n')
                *kept++ = '\r';
        }
        left = kept - begin;
        if (!more) break;
    }
    return left > 0;
}

size_t File::GetSome(void* bytes, size_t most) {
    if (handle < 0 || writing || failed) return 0;
    char* out = static_cast<char*>(bytes);
    char* const end = out + most;
    while (out < end) {
        const size_t wanted = end - out;
        if (left == 0 && !text && wanted >= BufferSize) {
            next = buffer.get();
            size_t count;
            if (!ReadInto(out, wanted, count)) break;
            out += count;
            continue;
        }
        if (left == 0 && !Fill()) break;
        const size_t count = std::min(left, wanted);
        out = std::copy(next, next + count, out);
        next += count;
        left -= count;
    }
    return out - static_cast<char*>(bytes);
}

bool File::GetLine(std::string& line) {
    line.clear();
    if (handle < 0 || writing || failed) return false;
    while (left > 0 || Fill()) {
        char* const end = next + left;
        char* const found = std::find(next, end, '\n');
        char* const last = found == end ? end : found + 1;
        line.append(next, last);
        left = end - last;
        next = last;
        if (found != end) return true;
    }
    return !line.empty();
}

std::string File::GetRest() {
    std::string rest;
    while (left > 0 || (handle >= 0 && !writing && !failed && Fill())) {
        rest.append(next, left);
        left = 0;
    }
    return rest;
}

bool File::Seek(uint64_t position) {
    if (handle < 0 || writing || text || failed) return Fail();
    // The buffer still holds what was read before `next`.
    const uint64_t first = read_to - (next + left - buffer.get());
    if (position >= first && position <= read_to) {
        next = buffer.get() + (position - first);
        left = read_to - position;
        return true;
    }
    next = buffer.get();
    left = 0;
    read_to = position;
    return lseek(handle, static_cast<off_t>(position), SEEK_SET) >= 0 || Fail();
}

uint64_t File::GetSize() const {
    struct stat file;
    return handle >= 0 && fstat(handle, &file) == 0 ? file.st_size : 0;
}

bool CopyFile(std::u16string_view from, std::u16string_view to) {
    File source(from, File::Read);
    struct stat original, existing;
    if (!source.IsOpen() || fstat(source.handle, &original) != 0) return false;
    const bool same = stat(NativeNewPath(to).c_str(), &existing) == 0 && existing.st_dev == original.st_dev &&
                      existing.st_ino == original.st_ino;
    if (same) return false;
    File copy(to, File::Write);
    if (copy.failed) return false;
    struct stat made;
    if (fstat(copy.handle, &made) == 0 && S_ISREG(made.st_mode)) fchmod(copy.handle, original.st_mode & 0777);
    char bytes[BufferSize];
    while (const size_t count = source.GetSome(bytes, sizeof bytes)) copy.Put(bytes, count);
    return !source.Failed() && copy.Close(true);
}
