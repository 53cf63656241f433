/*
 * Answers other programs' requests for the clipboard from a thread that has its own connection to
 * the display. Make, called from outside, stores the new forms under the mutex and then claims the
 * clipboard. Run waits for events on the thread: Answer has Deliver write the data into a property
 * of the asking window and then sends the notice. Data above PieceSize is only announced there and
 * noted in deliveries, and GoOn sends a piece whenever the other side deletes the last one. Only
 * the thread touches deliveries, so they need no lock.
 */
#include "platform/screen/x11_offer.h"

#include <sys/socket.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <new>

/// Every display takes requests of this size.
constexpr size_t PieceSize = 200'000;

X11Offer::X11Offer(const X11Display& x11)
    : clipboard(x11.GetAtom("CLIPBOARD")),
      targets(x11.GetAtom("TARGETS")),
      pieces(x11.GetAtom("INCR")),
      connection(xcb_connect(DisplayString(x11.display), nullptr)),
      window(xcb_generate_id(connection)) {
    xcb_create_window(connection, 0, window, x11.root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      0, nullptr);
    // Signals are for the host's threads.
    sigset_t all, before;
    // A new thread inherits the mask of its creator. Blocking everything before pthread_create and
    // restoring it afterwards leaves no moment in which the thread could take a signal.
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    const auto run = [](void* offer) -> void* { return static_cast<X11Offer*>(offer)->Run(), nullptr; };
    runs = pthread_create(&thread, nullptr, run, this) == 0;
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

X11Offer::~X11Offer() {
    // Which the thread takes for the end of the display.
    shutdown(xcb_get_file_descriptor(connection), SHUT_RDWR);
    // The shutdown makes xcb_wait_for_event return null, which ends Run. The thread has to be gone
    // before the connection it uses is freed.
    if (runs) pthread_join(thread, nullptr);
    xcb_disconnect(connection);
}

void X11Offer::Make(Forms made) {
    if (!runs) return;
    {
        const std::lock_guard lock(mutex);
        // The old forms leave in the parameter and are released after the lock. A delivery under
        // way keeps its data through its own shared_ptr.
        forms.swap(made);
    }
    // The forms are in place before the claim, so the first request finds them. The round trip
    // that follows matters to X11Clipboard::IsOwned, which asks over another connection and could
    // otherwise still see the previous owner.
    xcb_set_selection_owner(connection, window, clipboard, XCB_CURRENT_TIME);
    // Done when there is an answer to what follows.
    std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
}

void X11Offer::Run() {
    while (
        const std::unique_ptr<xcb_generic_event_t, void (*)(void*)> event{xcb_wait_for_event(connection), std::free}) {
        try {
            // The top bit only marks events that a program has sent.
            const int kind = event->response_type & 0x7F;
            if (kind == XCB_SELECTION_REQUEST) Answer(reinterpret_cast<xcb_selection_request_event_t&>(*event));
            if (kind == XCB_PROPERTY_NOTIFY) GoOn(reinterpret_cast<xcb_property_notify_event_t&>(*event));
            if (kind == XCB_DESTROY_NOTIFY) {
                const xcb_window_t gone = reinterpret_cast<xcb_destroy_notify_event_t&>(*event).window;
                std::erase_if(deliveries, [=](const Delivery& known) { return known.to == gone; });
            }
        } catch (const std::bad_alloc&) {
            // Who has asked gets nothing.
        }
        // Requests collect in a buffer, and waiting for the next event does not send them.
        xcb_flush(connection);
    }
}

void X11Offer::Answer(const xcb_selection_request_event_t& request) {
    // Old programs name no property.
    const xcb_atom_t property = request.property ? request.property : request.target;
    // xcb_send_event reads 32 bytes, but the notice has only 24. The union supplies the rest as
    // zeros.
    union {
        char bytes[32];  // of any event
        xcb_selection_notify_event_t answer;
    } sent{};
    xcb_selection_notify_event_t& answer = sent.answer;
    answer.response_type = XCB_SELECTION_NOTIFY;
    answer.time = request.time;
    answer.requestor = request.requestor;
    answer.selection = request.selection;
    answer.target = request.target;
    // The data is written before the notice goes out, so it is there when the other side looks. No
    // property in the notice means refusal.
    answer.property = Deliver(request.requestor, property, request.target) ? property : xcb_atom_t{XCB_ATOM_NONE};
    xcb_send_event(connection, false, request.requestor, 0, sent.bytes);
}

bool X11Offer::Deliver(xcb_window_t to, xcb_atom_t property, xcb_atom_t target) {
    // Who asks again has given up what was on its way.
    std::erase_if(deliveries, [=](const Delivery& known) { return known.to == to && known.property == property; });
    const std::lock_guard lock(mutex);
    if (target == targets) {
        std::vector<xcb_atom_t> names = {target};
        for (const auto& [name, data] : forms) names.push_back(name);
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, to, property, XCB_ATOM_ATOM, 32,
                            static_cast<uint32_t>(names.size()), names.data());
        return true;
    }
    const auto form = forms.find(target);
    if (form == forms.end()) return false;
    Delivery delivery{to, property, target, form->second, 0};
    if (delivery.data->size() <= PieceSize) return SendPiece(delivery), true;
    // The other side deletes each piece when it has it, and then gets the next. An empty one is the end.
    const uint32_t watched = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    const uint32_t size = static_cast<uint32_t>(delivery.data->size());
    // Events are asked for before the announcement, or its deletion could go unnoticed and no
    // piece would follow.
    xcb_change_window_attributes(connection, to, XCB_CW_EVENT_MASK, &watched);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, to, property, pieces, 32, 1, &size);
    deliveries.push_back(std::move(delivery));
    return true;
}

void X11Offer::SendPiece(Delivery& delivery) {
    const size_t size = std::min(delivery.data->size() - delivery.sent, PieceSize);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, delivery.to, delivery.property, delivery.type, 8,
                        static_cast<uint32_t>(size), delivery.data->data() + delivery.sent);
    delivery.sent += size;
}

void X11Offer::GoOn(const xcb_property_notify_event_t& change) {
    const auto delivery = std::find_if(deliveries.begin(), deliveries.end(), [&](const Delivery& known) {
        return known.to == change.window && known.property == change.atom;
    });
    if (delivery == deliveries.end() || change.state != XCB_PROPERTY_DELETE) return;
    // Checked before sending, so that the empty piece still goes out. 450,000 bytes leave as
    // 200,000, 200,000, 50,000 and 0, and the entry is erased with the last.
    const bool done = delivery->sent == delivery->data->size();
    SendPiece(*delivery);
    if (done) deliveries.erase(delivery);
}
