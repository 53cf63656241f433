// events.cpp: the host sets its callbacks and answers events.
#include "foundation/events.h"

// A host connects itself to the library here: it hands in one callback per event, and the address
// is stored in the matching slot of the shared HostEvents. The setters differ only in the slot
// they name and go through one template, which takes the callback's type from the slot. A slot
// holds a single callback, so a later setting replaces the earlier one. Two more functions write
// to HostEvents directly, one to switch events on or off and one to leave an answer.
template <class Callback, Fired when>
static void* Set(HostEvent<Callback, when>& event, void* callback) {
    // The host's function must have the parameters and calling convention of this slot, since the
    // cast takes the pointer as it comes. A null pointer is stored as null and so removes the
    // former callback.
    event.callback = reinterpret_cast<Callback>(callback);
    // This is the new callback and not the one it replaced; a host that wants the former back must
    // remember it.
    return callback;
}

void* qmOnEventMouseMove(void* callback) { return Set(HostEvents.MouseMove, callback); }
void* qmOnEventMouseDown(void* callback) { return Set(HostEvents.MouseDown, callback); }
void* qmOnEventMouseUp(void* callback) { return Set(HostEvents.MouseUp, callback); }
void* qmOnEventMouseDblClk(void* callback) { return Set(HostEvents.MouseDblClk, callback); }
void* qmOnEventMouseSnap(void* callback) { return Set(HostEvents.MouseSnap, callback); }
void* qmOnEventMouseLeave(void* callback) { return Set(HostEvents.MouseLeave, callback); }
void* qmOnEventMouseWheel(void* callback) { return Set(HostEvents.MouseWheel, callback); }
void* qmOnEventKeyDown(void* callback) { return Set(HostEvents.KeyDown, callback); }
void* qmOnEventPaint(void* callback) { return Set(HostEvents.Paint, callback); }
void* qmOnEventZoom(void* callback) { return Set(HostEvents.Zoom, callback); }
void* qmOnEventSelectView(void* callback) { return Set(HostEvents.SelectView, callback); }
void* qmOnEventGetPoint(void* callback) { return Set(HostEvents.GetPoint, callback); }
void* qmOnEventAddCommand(void* callback) { return Set(HostEvents.AddCommand, callback); }
void* qmOnEventCmdStart(void* callback) { return Set(HostEvents.CmdStart, callback); }
void* qmOnEventCmdFinish(void* callback) { return Set(HostEvents.CmdFinish, callback); }
void* qmOnEventCmdString(void* callback) { return Set(HostEvents.CmdString, callback); }
void* qmOnEventCmdMouseDown(void* callback) { return Set(HostEvents.CmdMouseDown, callback); }
void* qmOnEventCmdMouseUp(void* callback) { return Set(HostEvents.CmdMouseUp, callback); }
void* qmOnEventCmdMouseMove(void* callback) { return Set(HostEvents.CmdMouseMove, callback); }
void* qmOnEventAddEntity(void* callback) { return Set(HostEvents.AddEntity, callback); }
void* qmOnEventRegen(void* callback) { return Set(HostEvents.Regen, callback); }
void* qmOnEventFioProgress(void* callback) { return Set(HostEvents.FioProgress, callback); }
void* qmOnEventSelection(void* callback) { return Set(HostEvents.Selection, callback); }
void* qmOnEventPropChanged(void* callback) { return Set(HostEvents.PropChanged, callback); }
void* qmOnEventGripSelect(void* callback) { return Set(HostEvents.GripSelect, callback); }
void* qmOnEventGripMove(void* callback) { return Set(HostEvents.GripMove, callback); }
void* qmOnEventEntErase(void* callback) { return Set(HostEvents.EntErase, callback); }
void* qmOnEventEntMove(void* callback) { return Set(HostEvents.EntMove, callback); }
void* qmOnEventEntRotate(void* callback) { return Set(HostEvents.EntRotate, callback); }
void* qmOnEventEntScale(void* callback) { return Set(HostEvents.EntScale, callback); }
void* qmOnEventEntMirror(void* callback) { return Set(HostEvents.EntMirror, callback); }
void* qmOnEventEntProp(void* callback) { return Set(HostEvents.EntProp, callback); }
void* qmOnEventHelp(void* callback) { return Set(HostEvents.Help, callback); }
void* qmOnEventAddStr(void* callback) { return Set(HostEvents.AddStr, callback); }
void* qmOnEventFontReplace(void* callback) { return Set(HostEvents.FontReplace, callback); }

// Callbacks stay in their slots while events are off, so they need not be set again. The answer is
// the new state: 5 gives 1.
int32_t qmEventsEnable(int32_t on) { return HostEvents.enabled = on != 0; }

// One code is kept for all events, and the next call overwrites it.
int32_t qmEventReturnCode(int32_t code) { return HostEvents.return_code = code; }
