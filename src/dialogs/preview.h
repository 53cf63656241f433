// preview.h: small pictures of drawings in dialogs, which cost the user's drawing nothing.
//
//     struct Style {
//         DgPreview preview;
//         double size;
//
//         void Paint(const DRAWITEMSTRUCT& item) const {
//             preview.ShowSample(size, [&](QmDrawing&, QmDbBlock& space) { space.AddCircle({}, false, size); });
//             preview.Paint(item);
//         }
//     };
//
//     {Picture, 113, SIZE{150, 150}, &S::Paint},
#pragma once

#include "database/drawing.h"
#include "database/view.h"
#include "display/dib.h"
#include "foundation/events.h"
#include "platform/controls/control_messages.h"

#include <any>
#include <memory>
#include <tuple>

class DgPreview {
public:
    /// In the colours and units of the drawing that is edited.
    explicit DgPreview(const QmDrawing& edited) : shown(std::make_shared<Shown>(edited)) {}

    /* What is drawn follows from the key. It is drawn anew when that is another one than the last time, and only then. A
     * key is anything that can be copied and compared, as a std::tuple. */

    /// Lets `draw(sample, space)` fill the space of a drawing of which the host hears nothing. Its tables begin as those
    /// of a new one, and stay as they are left.
    template <class Key, class Draw>
    void ShowSample(const Key& key, Draw draw) const {
        Show(key, [&](CDorvaView& view) {
            draw(shown->sample, ClearSample());
            AddBlock(view, *shown->sample.GetModelSpace());
        });
    }
    /// A block of the edited drawing; null: nothing.
    void ShowBlock(QmDbBlock* block) const;
    /// Lets `draw(view)` fill the display list of an empty view.
    template <class Key, class Draw>
    void Show(const Key& key, Draw draw) const {
        const Key* const last = std::any_cast<Key>(&shown->key);
        if (last && *last == key) return;
        const KwQuiet quiet;
        shown->key = key;
        shown->view.ClearDisplay();
        draw(shown->view);
    }

    /// All of it, at `factor` times the size that fills the control.
    void Paint(const DRAWITEMSTRUCT& item, double factor = 0.95, bool with_base_point = false) const;
    void PaintBox(const DRAWITEMSTRUCT& item, const CGeRect& box) const;

private:
    struct Shown {
        QmDrawing sample;
        CDorvaView view{&sample.header};
        std::any key;

        explicit Shown(const QmDrawing& edited);
    };

    QmDbBlock& ClearSample() const;
    static void AddBlock(CDorvaView& view, QmDbBlock& block);
    void PaintView(const DRAWITEMSTRUCT& item) const;

    /// Copies of a dialog's values show the same.
    std::shared_ptr<Shown> shown;
};

/// A picture in the middle, as large as there is room.
void DgPaintPicture(HDC dc, const RECT& place, const CKwDib& picture);
