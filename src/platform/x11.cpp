// x11.cpp: shows windows on an X11 display. Not built yet: every program runs without a screen.
#include "platform/presenter.h"

std::unique_ptr<Presenter> MakeX11Presenter() {
    return nullptr;
}
