// control_frame.h: how long a control that is gone can still be read.
#pragma once

class Control;

/// What a control tells may end it, or others that somebody still works with; and dialogs keep pointers to their
/// controls. So there is a frame around each call of a control and around each dialog, and what has gone meanwhile is
/// deleted when the outermost one is over.
class ControlFrame {
public:
    ControlFrame() { ++depth; }
    ~ControlFrame();
    ControlFrame(const ControlFrame&) = delete;

    static void Delete(Control* control);

private:
    static inline int depth = 0;
};
