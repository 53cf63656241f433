// The library itself, opened at run time as some hosts do; all other tests have the engine linked in.
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

#include <filesystem>

namespace fs = std::filesystem;

TEST(Library, KeepsItsSettingsBesideItselfAndForgetsAllWhenUnloaded) {
    std::string name = (fs::temp_directory_path() / "morvelant.XXXXXX").string();
    const fs::path folder = mkdtemp(name.data());
    fs::create_directory(folder / "Config");
    fs::copy_file(LIBRARY_FILE, folder / "libmorvelant.so");

#ifdef __SANITIZE_ADDRESS__
    // What the windowing layer keeps to the very end is not freed when the library goes before the process.
    const __lsan::ScopedDisabler ignore;
#endif
    for (int i = 0; i < 2; ++i) {
        void* library = dlopen((folder / "libmorvelant.so").c_str(), RTLD_NOW | RTLD_LOCAL);
        ASSERT_TRUE(library) << dlerror();
        const auto start = reinterpret_cast<int32_t (*)()>(dlsym(library, "qmInitialize"));
        const auto stop = reinterpret_cast<int32_t (*)(int32_t)>(dlsym(library, "qmUninitialize"));
        EXPECT_EQ(start(), 1) << "a count was left from the first time";
        EXPECT_EQ(stop(1), 1);
        EXPECT_TRUE(fs::remove(folder / "Config/Morvelant.fmp"));
        EXPECT_EQ(start(), 1);
        dlclose(library);
    }
    fs::remove_all(folder);
}
