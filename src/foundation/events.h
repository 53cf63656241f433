// events.h: the callbacks through which the host watches the engine and vetoes some of what it does.
#pragma once

#include "morvelant_events.h"

#include <utility>

struct HostEventTable;
extern HostEventTable HostEvents;

/// Some events are fired even while events are disabled.
enum class Fired { WhileEnabled, Always };

template <class Callback, Fired when = Fired::WhileEnabled>
class HostEvent;

template <class... Args, Fired when>
class HostEvent<void (*)(Args...), when> {
public:
    void (*callback)(Args...) = nullptr;

    /// Answers whether the callback set a return code. For an event that can veto this means what the event says, for
    /// the others nothing.
    bool Fire(Args... args) const;
    /// The same, whether or not events are enabled.
    bool FireAnyway(Args... args) const;
};

struct HostEventTable {
    HostEvent<QmOnMouseMove> MouseMove;
    HostEvent<QmOnMouseDown> MouseDown;
    HostEvent<QmOnMouseUp> MouseUp;
    HostEvent<QmOnMouseDblClk> MouseDblClk;
    HostEvent<QmOnMouseSnap> MouseSnap;
    HostEvent<QmOnMouseLeave> MouseLeave;
    HostEvent<QmOnMouseWheel> MouseWheel;
    HostEvent<QmOnKeyDown> KeyDown;
    HostEvent<QmOnPaint> Paint;
    HostEvent<QmOnZoom> Zoom;
    HostEvent<QmOnSelectView> SelectView;
    HostEvent<QmOnGetPoint, Fired::Always> GetPoint;
    HostEvent<QmOnAddCommand, Fired::Always> AddCommand;
    HostEvent<QmOnCmdStart, Fired::Always> CmdStart;
    HostEvent<QmOnCmdFinish, Fired::Always> CmdFinish;
    HostEvent<QmOnCmdString, Fired::Always> CmdString;
    /// A built-in command fires this one only while events are enabled.
    HostEvent<QmOnCmdMouseDown, Fired::Always> CmdMouseDown;
    HostEvent<QmOnCmdMouseUp, Fired::Always> CmdMouseUp;
    HostEvent<QmOnCmdMouseMove, Fired::Always> CmdMouseMove;
    HostEvent<QmOnAddEntity> AddEntity;
    HostEvent<QmOnRegen, Fired::Always> Regen;
    HostEvent<QmOnFioProgress, Fired::Always> FioProgress;
    HostEvent<QmOnSelection> Selection;
    HostEvent<QmOnPropChanged> PropChanged;
    HostEvent<QmOnGripSelect> GripSelect;
    HostEvent<QmOnGripMove> GripMove;
    HostEvent<QmOnEntErase> EntErase;
    HostEvent<QmOnEntMove> EntMove;
    HostEvent<QmOnEntRotate> EntRotate;
    HostEvent<QmOnEntScale> EntScale;
    HostEvent<QmOnEntMirror> EntMirror;
    HostEvent<QmOnEntProp> EntProp;
    HostEvent<QmOnHelp> Help;
    HostEvent<QmOnAddStr> AddStr;
    HostEvent<QmOnFontReplace> FontReplace;

    bool enabled = true;
    int32_t return_code = 0;
};

template <class... Args, Fired when>
bool HostEvent<void (*)(Args...), when>::Fire(Args... args) const {
    return (when == Fired::Always || HostEvents.enabled) && FireAnyway(args...);
}

template <class... Args, Fired when>
bool HostEvent<void (*)(Args...), when>::FireAnyway(Args... args) const {
    if (!callback) return false;
    // A callback may call back into the engine, which fires further events: each has a return code of its own.
    const int32_t outer = HostEvents.return_code;
    HostEvents.return_code = 0;
    callback(args...);
    const bool answered = HostEvents.return_code != 0;
    HostEvents.return_code = outer;
    return answered;
}

/// While one lives, the host hears only of what it always does.
class KwQuiet {
public:
    KwQuiet() : enabled(HostEvents.enabled) { HostEvents.enabled = false; }
    ~KwQuiet() { End(); }
    KwQuiet(const KwQuiet&) = delete;

    /// For what the host is to hear of before the end of the block.
    void End() {
        if (!std::exchange(ended, true)) HostEvents.enabled = enabled;
    }

private:
    const bool enabled;
    bool ended = false;
};

/// The engine's common way to report a changed property.
inline void KwFirePropChanged(void* drawing, int32_t property, void* object) {
    HostEvents.PropChanged.Fire(drawing, property, object);
}
