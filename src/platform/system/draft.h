// draft.h: a file that is being written. Until it is complete nobody sees it, and the old one stays as it is.
#pragma once

#include <string>

class FileDraft {
public:
    /// Answers a descriptor to write to, which stays the caller's; -1 when the file can't be written.
    int Open(const std::string& path);
    /// Puts what was written in the place of the old file. What is `lasting` is there even if the power fails now.
    bool Finish(int handle, bool lasting);
    /// To be called in any case, when the descriptor is closed.
    void Discard();

private:
    enum { Device, Beside, Elsewhere } place = Device;
    bool replaces = false;
    /// Where it shall be, and the name that it has until then; empty where files can do without one.
    std::string target, name;
};
