#include "platform/system/draft.h"

#include "platform/system/files.h"
#include "platform/system/utf.h"
#include "platform/system/uuid.h"

#include <fcntl.h>
#include <limits.h>
#include <sys/file.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <string_view>

static std::string GetFolderOf(const std::string& path) {
    const size_t name = path.rfind('/') + 1;
    return name ? path.substr(0, name) : "./";
}

/// All files that are being written begin like this.
static constexpr std::string_view Prefix = ".morvelant-";

static std::string MakeName() { return std::string(Prefix) + ToUtf8(UuidToText(CreateUuid().value_or(Uuid()))); }

/// Where a link leads, also when nothing is there yet.
static std::string FollowLinks(std::string path) {
    constexpr int most = 40;
    for (int i = 0; i < most; ++i) {
        char bytes[PATH_MAX];
        const ssize_t length = readlink(path.c_str(), bytes, sizeof bytes);
        if (length <= 0) break;
        const std::string next(bytes, length);
        path = next.starts_with('/') ? next : path.substr(0, path.rfind('/') + 1) + next;
    }
    return path;
}

/// Files for the time being that outlive a restart.
static std::string GetTemporaryFolder() {
    const char* const chosen = std::getenv("TMPDIR");
    return chosen && *chosen ? std::string(chosen) + '/' : "/var/tmp/";
}

/* A file without a name is gone as soon as nobody has it open. Where there are none, the file is locked while it is
 * written, so that others can tell it from what a killed program has left. */

static std::string GetOpenFile(int handle) { return "/proc/self/fd/" + std::to_string(handle); }

static bool Lock(int handle) { return flock(handle, LOCK_EX | LOCK_NB) == 0; }

static int OpenNameless(const std::string& folder, mode_t mode) {
    const int handle = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, mode);
    // It gets its name through there.
    if (handle < 0 || access(GetOpenFile(handle).c_str(), F_OK) == 0) return handle;
    close(handle);
    return -1;
}

static int OpenNamed(const std::string& folder, std::string& name, mode_t mode) {
    for (;;) {
        name = folder + MakeName();
        const int handle = open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
        if (handle < 0) {
            name.clear();
            return -1;
        }
        // Somebody who clears up can have been faster.
        struct stat made;
        const bool taken = !Lock(handle) && errno == EWOULDBLOCK;
        if (!taken && fstat(handle, &made) == 0 && made.st_nlink > 0) return handle;
        close(handle);
    }
}

static void RemoveLeftovers(const std::string& folder) {
    ForEachName(folder, [&](std::string_view name, bool) {
        if (!name.starts_with(Prefix)) return;
        const std::string path = folder + std::string(name);
        const int left = open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        if (left < 0) return;
        if (Lock(left)) unlink(path.c_str());
        close(left);
    });
}

int FileDraft::Open(const std::string& path) {
    target = FollowLinks(path);
    struct stat old;
    replaces = stat(target.c_str(), &old) == 0;
    if (replaces && !S_ISREG(old.st_mode)) {
        place = Device;
        return open(target.c_str(), O_WRONLY | O_CLOEXEC);
    }
    // Replacing it would get around its protection.
    if (replaces && ((old.st_mode & 0222) == 0 || access(target.c_str(), W_OK) != 0)) return -1;

    place = Beside;
    const std::string folder = GetFolderOf(target);
    RemoveLeftovers(folder);
    int handle = OpenNameless(folder, 0666);
    if (handle >= 0)
        Lock(handle);
    else
        handle = OpenNamed(folder, name, 0666);
    if (handle >= 0 && replaces) {
        // Only the administrator can give files away; for others the mode is what counts.
        [[maybe_unused]] const int ignored = fchown(handle, old.st_uid, old.st_gid);
        fchmod(handle, old.st_mode & 07777);
    }
    // Whatever else is wrong, as a full disk, is no reason to touch the old file.
    const bool is_closed = errno == EACCES || errno == EPERM || errno == EROFS;
    if (handle >= 0 || !replaces || !is_closed) return handle;

    place = Elsewhere;
    handle = OpenNameless(GetTemporaryFolder(), 0600);
    return handle >= 0 ? handle : OpenNamed(GetTemporaryFolder(), name, 0600);
}

/// The whole content, from one file to the other.
static bool Copy(int from, int to) {
    constexpr size_t most = 1 << 30;
    off_t at = lseek(to, 0, SEEK_SET);
    ssize_t count = 0;
    while (at >= 0 && (count = sendfile(to, from, &at, most)) > 0) continue;
    return at >= 0 && count == 0 && ftruncate(to, at) == 0;
}

/// For a file that can't be replaced. Until the new content is there, the old one lies among the temporary files, under
/// a name that tells whose it is.
static bool WriteOver(const std::string& target, int complete) {
    const std::string safe_name = GetTemporaryFolder() + target.substr(target.rfind('/') + 1) + MakeName();
    const int old = open(target.c_str(), O_RDWR | O_CLOEXEC);
    const int safe = open(safe_name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    bool written = false, harmed = false;
    if (old >= 0 && safe >= 0 && Copy(old, safe) && fsync(safe) == 0) {
        // The disk can be too full for the new content, but the old one has its place.
        const off_t size = lseek(complete, 0, SEEK_END);
        written = (size == 0 || posix_fallocate(old, 0, size) == 0) && Copy(complete, old) && fsync(old) == 0;
        harmed = !written && !(Copy(safe, old) && fsync(old) == 0);
    }
    if (safe >= 0 && !harmed) unlink(safe_name.c_str());
    for (const int handle : {old, safe})
        if (handle >= 0) close(handle);
    return written;
}

static bool SyncFolder(const std::string& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // Some folders can't be read, or not be flushed.
    if (handle < 0) return true;
    const bool flushed = fsync(handle) == 0 || errno != EIO;
    close(handle);
    return flushed;
}

bool FileDraft::Finish(int handle, bool lasting) {
    if (place == Device) return true;
    if (place == Elsewhere) return WriteOver(target, handle);
    // Where all files have names, only this may tell that the disk is full.
    if ((lasting || !name.empty()) && fsync(handle) != 0) return false;
    if (name.empty()) {
        name = GetFolderOf(target) + MakeName();
        if (linkat(AT_FDCWD, GetOpenFile(handle).c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) != 0) {
            name.clear();
            return false;
        }
        // Some file systems keep nothing of a file without a name.
        if (lasting && fsync(handle) != 0) return false;
    }
    // Of some folders, files of others can be written but not replaced.
    if (rename(name.c_str(), target.c_str()) != 0) return replaces && WriteOver(target, handle);
    name.clear();
    return !lasting || SyncFolder(GetFolderOf(target));
}

void FileDraft::Discard() {
    if (!name.empty()) unlink(name.c_str());
    name.clear();
}
