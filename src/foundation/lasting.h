// lasting.h: engine-wide objects that are there for as long as the library is.
#pragma once

/// A plain static object dies when the process begins to exit, and a host may still call us from a later exit handler.
/// This one is made at its first use and lives until the library is unloaded:
///
///     constinit KwLasting<CKwList> Fonts;
///     Fonts->Append(font);
class KwLastingBase {
public:
    /// Deletes all of them, the last made first. Only for the moment when the library goes.
    static void DeleteAll();

protected:
    void* object = nullptr;

    constexpr KwLastingBase() = default;
    void Keep(void* made, void (*destroy)(void*));

private:
    void (*destroy)(void*) = nullptr;
    KwLastingBase* made_before = nullptr;
};

template <class T>
class KwLasting : KwLastingBase {
public:
    constexpr KwLasting() = default;

    T& operator*() {
        if (!object) Keep(new T, [](void* made) { delete static_cast<T*>(made); });
        return *static_cast<T*>(object);
    }
    T* operator->() { return &**this; }
};
