// x11_offer.h: hands what was copied to other programs.
#pragma once

#include "platform/screen/x11_display.h"

#include <pthread.h>
#include <xcb/xcb.h>

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

/// Has a thread and a connection of its own: the toolkit around us may ask for what we have copied, and wait for it without
/// letting us run.
class X11Offer {
public:
    /// By the atoms of their names.
    using Forms = std::map<xcb_atom_t, std::shared_ptr<const std::string>>;

    explicit X11Offer(const X11Display& x11);
    ~X11Offer();
    X11Offer(const X11Offer&) = delete;

    /// Others get this from now on, until somebody else copies.
    void Make(Forms made);
    /// It owns the clipboard for as long.
    xcb_window_t GetWindow() const { return window; }

private:
    /// Data on its way to a window that takes it piece by piece.
    struct Delivery {
        xcb_window_t to;
        xcb_atom_t property, type;
        std::shared_ptr<const std::string> data;
        size_t sent;
    };

    const xcb_atom_t clipboard, targets, pieces;
    xcb_connection_t* const connection;
    const xcb_window_t window;
    pthread_t thread{};
    bool runs = false;

    std::mutex mutex;  ///< of the forms
    Forms forms;
    std::vector<Delivery> deliveries;  ///< the thread's own

    void Run();
    void Answer(const xcb_selection_request_event_t& request);
    bool Deliver(xcb_window_t to, xcb_atom_t property, xcb_atom_t target);
    void SendPiece(Delivery& delivery);
    void GoOn(const xcb_property_notify_event_t& change);
};
