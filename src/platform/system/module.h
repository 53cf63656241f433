// module.h: shared objects that are loaded while the engine runs, and where the engine itself lies.
#pragma once

#include <string>
#include <string_view>
#include <utility>

/// One load of a shared object; it goes when the last one does.
class Module {
public:
    Module() = default;
    /// A file. "NAME.dll" in whatever folder stands for the shared object libNAME.so, which is looked for beside our
    /// own library and then in the system.
    explicit Module(std::u16string_view path);
    Module(Module&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Module& operator=(Module&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Module();

    explicit operator bool() const { return handle != nullptr; }

    /// The function of this name as the type asked for; null when there is none.
    template <class Function>
    Function Find(const char* name) const {
        return reinterpret_cast<Function>(FindSymbol(name));
    }

private:
    void* handle = nullptr;

    void* FindSymbol(const char* name) const;
};

/// The file that holds the engine: our library, or a program that the engine is linked into.
std::u16string GetLibraryPath();
/// The program that uses the engine.
std::u16string GetProgramPath();
