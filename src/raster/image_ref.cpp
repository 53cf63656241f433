/*
 * Puts the picture of an image record into a block as a rectangle with a corner, two sizes and an
 * angle. The geometry works on the place alone; the entity adds the link to the record, the
 * border, the file format, the properties and the display. Dragging a grip changes a copy of the
 * place, which is checked before it is taken over. The record is shared and not owned, so copies
 * within a drawing point to the same one, while a copy into another drawing needs a record there.
 */
#include "raster/image_ref.h"

#include "database/property.h"
#include "database/view.h"
#include "display/shape.h"
#include "foundation/command_ids.h"
#include "foundation/stream.h"

/* The place. */

CGePoint QmImagePlace::GetPoint(int index) const {
    // Fractions of width and height before turning. With the corner at (10, 20), 4 wide, 2 high
    // and angle 0, point 3 is (12, 22) and point 4 is (14, 22).
    constexpr struct {
        double x, y;
    } parts[Points] = {{0, 0}, {0, 0.5}, {0, 1}, {0.5, 1}, {1, 1}, {1, 0.5}, {1, 0}, {0.5, 0}, {0.5, 0.5}};
    return GeRotatedPoint(at, at + CGePoint(parts[index].x * width, parts[index].y * height), angle);
}

void QmImagePlace::Rotate(const CGePoint& about, double by) {
    at.Rotate(about, by);
    angle = GeNormalizeAngle(angle + by);
}

// One negative factor mirrors, two make a half turn, for which the corner stays the beginning.
void QmImagePlace::Scale(const CGePoint& base, double sx, double sy) {
    // What was on top is below in a mirrored place, so the picture begins there.
    if ((sx < 0) != (sy < 0)) at = GetPoint(TopLeft);
    // The new beginning had to be found before this, as GetPoint needs the old sizes and angle. A
    // place at the origin, 4 wide and 2 high, scaled by -1 in x begins at (0, 2) with angle Pi and
    // so covers x from -4 to 0 and y from 0 to 2.
    at.Scale(base, sx, sy);
    width *= std::fabs(sx);
    height *= std::fabs(sy);
    // With both factors negative the two steps add up: angle becomes Pi - angle, then angle - Pi,
    // which is the half turn.
    if (sx < 0) angle = GeWrapAngle(Pi - angle);
    if (sy < 0) angle = GeWrapAngle(-angle);
}

void QmImagePlace::Mirror(const CGePoint& a, const CGePoint& b) {
    // As in Scale, the picture begins at its old top left corner, read before anything is
    // mirrored, so that its sizes can stay positive.
    at = GetPoint(TopLeft);
    at.Mirror(a, b);
    angle = GeMirrorAngle(a, b, angle);
}

void QmImagePlace::Drag(int index, const CGePoint& to) {
    if (index == 0 || index == Center) {
        // The beginning and the middle move the whole place; sizes and angle stay.
        at = at + to - GetPoint(index);
        return;
    }
    // What lies opposite stays.
    const int opposite = (index + 4) % 8;
    // The way from the fixed point is turned back by the angle, so that its x runs along the width
    // and its y along the height. Only its lengths are used below, so dragging past the fixed
    // point does not turn the picture over.
    const CGePoint fixed = GetPoint(opposite), way = GeRotatedPoint({}, to - fixed, -angle);
    const double across = std::fabs(way.x), along = std::fabs(way.y), aspect = height / width;
    if (index % 2 == 0) {
        // Far enough for the point in both directions.
        width = std::max(across, along / aspect);
        height = width * aspect;
    } else if (index == 1 || index == 5) {
        // Points 1 and 5 are the middles of the left and right sides; 3 and 7, below, those of top
        // and bottom.
        width = across;
    } else {
        height = along;
    }
    // The new sizes have shifted the opposite point, so the beginning moves by the difference and
    // brings it back.
    at = at + fixed - GetPoint(opposite);
}

/* Files. */

bool QmDbImageRef::SaveData(CKwStream& stream) const {
    stream.WriteInt8("Image ID", image ? static_cast<int64_t>(image->id) : 0);
    stream.WriteFloat8("Position X", at.x);
    stream.WriteFloat8("Position Y", at.y);
    stream.WriteFloat8("Width", width);
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Rotation angle", angle);
    stream.WriteInt1("Border line", border);
    stream.WriteInt1("Shadow", shadow);
    return !stream.HasError();
}

bool QmDbImageRef::LoadData(CKwStream& stream) {
    constexpr int32_t version_with_angle = 44;
    // Zero stands for no image. Any other number has to be found among the images of the drawing,
    // so they must be loaded before the entities; if it is not, the stream is marked as failed.
    const uint64_t image_id = stream.ReadId();
    image = image_id && block ? block->drawing->images->FindRecord(image_id) : nullptr;
    if (image_id && !image) stream.SetError();
    stream.ReadFloat8(at.x);
    stream.ReadFloat8(at.y);
    stream.ReadFloat8(width);
    stream.ReadFloat8(height);
    // Older files have no angle, and the place keeps the one it has.
    if (stream.file_version >= version_with_angle) stream.ReadFloat8(angle);
    border = stream.ReadInt1();
    shadow = stream.ReadInt1();
    return !stream.HasError();
}

void QmDbImageRef::CopyValue(const QmDbEntity& source) {
    QmDbFigure::CopyValue(source);
    const auto& other = static_cast<const QmDbImageRef&>(source);
    // Only the pointer is copied, which is right within one drawing. For another one CopyRefs
    // finds or makes the record there.
    image = other.image;
    border = other.border;
    shadow = other.shadow;
}

void QmDbImageRef::CopyRefs(const QmDbEntity& source, QmDrawing& target) {
    const QmDbImage* original = static_cast<const QmDbImageRef&>(source).image;
    image = original ? target.images->FindOrCopy(*original) : nullptr;
}

// The visitor is called with null too when there is no image.
void QmDbImageRef::ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const { visit(image); }

/* Properties. */

static std::u16string DescribeSize(const QmDbImageRef& ref) {
    // Needs an image; its row in the table is empty without a picture. A result looks like "800 x
    // 600 x 24".
    const BITMAPINFOHEADER& picture = ref.GetImage()->bitmap.header;
    return FormatText(u"%d x %d x %d", picture.biWidth, picture.biHeight, picture.biBitCount);
}

/// What only the images dialog changes.
static const QmPropFormat AsImageText = {
    .kind = PropEdit, .print = PrintLike<AsPlainText>, .parse = nullptr, .command = IdImages};

const QmPropTable<QmDbEntity>& QmDbImageRef::GetProps() const {
    using R = QmDbImageRef;
    // An image can be there without its pixels. Name and path need only the image, size and scales
    // the pixels.
    const auto has_no_picture = [](auto& ref) { return !ref.HasPicture(); };
    const auto has_no_image = [](auto& ref) { return !ref.GetImage(); };
    // Built at the first call and shared by all references, so nothing in it may depend on one of
    // them.
    static const QmProps<R> props(
        u"PROP_IMAGE",
        {
            {3551, "image", &R::GetImage, &R::SetImage},
            {3551, AsImageText, u"PROP_IMAGE_NAME", [](auto& ref) { return ref.GetImage()->GetName(); }, nullptr,
             PropRowOnly, EmptyIf(has_no_image)},
            {3566, AsImageText, u"PROP_IMAGE_PATH", [](auto& ref) { return ref.GetImage()->GetFileName(); }, nullptr,
             PropRowOnly, EmptyIf(has_no_image)},
            {1, AsPlainText, u"PROP_IMAGE_SIZE", DescribeSize, nullptr, PropRowOnly, EmptyIf(has_no_picture)},
            {3552, AsLength, u"PROP_IMAGE_X", [](auto& ref) { return ref.at.x; }, &R::SetX},
            {3553, AsLength, u"PROP_IMAGE_Y", [](auto& ref) { return ref.at.y; }, &R::SetY},
            {3554, AsLength, u"PROP_IMAGE_XC", [](auto& ref) { return ref.GetCenter().x; }, &R::SetCenterX},
            {3555, AsLength, u"PROP_IMAGE_YC", [](auto& ref) { return ref.GetCenter().y; }, &R::SetCenterY},
            {3556, AsLength, u"PROP_IMAGE_W", &R::width, &R::SetWidth},
            {3557, AsLength, u"PROP_IMAGE_H", &R::height, &R::SetHeight},
            {3558, "drawing units to a pixel, of both sides", &R::GetScaleX, &R::SetScale},
            {3559, AsReal, u"PROP_IMAGE_SCX", &R::GetScaleX, &R::SetScaleX, EmptyIf(has_no_picture)},
            {3560, AsReal, u"PROP_IMAGE_SCY", &R::GetScaleY, &R::SetScaleY, EmptyIf(has_no_picture)},
            {3561, AsTurn, u"PROP_IMAGE_ANG", &R::angle, &R::SetAngle},
            {3562, "both sides have one scale", &R::IsUniform},
            {3563, AsYesNo, u"PROP_IMAGE_BORDER", &R::border, &R::SetBorder},
        });
    return props;
}

void QmDbImageRef::SetImage(QmDbImage* value) {
    image = value;
    Changed(3551);
}

void QmDbImageRef::SetBorder(bool on) {
    border = on;
    // The kept shadow mark is dropped once the border is set here, and is saved as off.
    shadow = false;
    Changed(3563);
}

bool QmDbImageRef::SetSize(double& size, double value, int32_t property) {
    // Written this way round, the test refuses NaN as well as negative sizes. Zero is allowed.
    if (!(value >= 0)) return false;
    Put(size, value, property);
    return true;
}

static double Divide(double size, int32_t pixels) { return pixels ? size / pixels : 0; }
double QmDbImageRef::GetScaleX() const { return image ? Divide(width, image->GetColumns()) : 0; }
double QmDbImageRef::GetScaleY() const { return image ? Divide(height, image->GetRows()) : 0; }
// The tolerance is absolute: 0.5 and 0.50005 count as one scale. Without an image both are 0 and
// so equal.
bool QmDbImageRef::IsUniform() const { return std::fabs(GetScaleX() - GetScaleY()) < 0.0001; }

bool QmDbImageRef::SetScale(double value) {
    // Tested before the width changes, so a refused value leaves both sizes alone. At a scale of
    // 0.5, 800 columns and 600 rows become 400 by 300.
    if (!HasPicture() || !(value >= 0)) return false;
    width = image->GetColumns() * value;
    return SetSize(height, image->GetRows() * value, 3558);
}
bool QmDbImageRef::SetScaleX(double value) { return HasPicture() && SetSize(width, image->GetColumns() * value, 3559); }
bool QmDbImageRef::SetScaleY(double value) { return HasPicture() && SetSize(height, image->GetRows() * value, 3560); }

/* In views. */

void QmDbImageRef::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    const CGePoint corner = GeTransformedPoint(chain, at), right = GeTransformedPoint(chain, GetPoint(BottomRight)),
                   top = GeTransformedPoint(chain, GetPoint(TopLeft));
    DispPlace shown = *this;
    if (chain) {
        // In a mirrored insert the old top left corner becomes the beginning, for the same reason
        // as in Scale. Sizes and angle are measured between the transformed corners, so they hold
        // the scale and turn of the whole chain.
        shown.at = GeIsMirrored(chain) ? top : corner;
        shown.width = GeDistance(corner, right);
        shown.height = GeDistance(corner, top);
        shown.angle = GeAngleOfLine(corner, right);
    }
    if (HasPicture()) {
        // While it is dragged or its block is edited, the list gets the place without the pixels.
        const bool is_dragged = preview || (block && block->editing);
        view.list.AddImage(this, is_dragged ? nullptr : &image->bitmap, shown.at, shown.width, shown.height,
                           shown.angle);
        if (!border) return;
    } else if (!(shown.width > 0 && shown.height > 0)) {
        // With neither a picture nor an area there would be nothing to see or pick, so a point
        // stands in. A place with an area but no picture gets its frame below, even when the
        // border is off.
        view.list.AddPoint(this, shown.at, -1, 0);
        return;
    }
    CGePoint corners[4];
    shown.GetCorners(corners);
    CDispShape* const outline = view.list.AddShape(this, 5, 1, false, false);
    // Five points close the frame: the last, 4 % 4 = 0, is the first corner again. Nothing is
    // drawn when no shape was given.
    for (uint32_t i = 0; outline && i < 5; ++i) outline->SetPoint(i, corners[i % 4]);
}

bool QmDbImageRef::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    choice.Add(SnapInsert, at);
    return choice.Answer();
}

bool QmDbImageRef::GetGrip(int index, QmGrip& grip) const {
    if (index < 0 || index >= Points) return false;
    grip.Set(GetPoint(index), 0);
    return true;
}

bool QmDbImageRef::PutGrip(int index, const CGePoint& point, double, bool final) {
    if (index < 0 || index >= Points) return false;
    // Dragging works on a copy, so a refused result leaves the entity as it was. The sum of x and
    // y is finite only if both are.
    QmImagePlace place = GetValue();
    place.Drag(index, point);
    if (!GeIsSize(place.width) || !GeIsSize(place.height) || !std::isfinite(place.at.x + place.at.y)) return false;
    if (!final) {
        SetValue(place);
        return true;
    }
    // The final step goes through the setters, each with its own property number, where the steps
    // before it replace the place as a whole. The two points that only move the picture leave the
    // sizes out.
    if (index != 0 && index != Center) {
        SetWidth(place.width);
        SetHeight(place.height);
    }
    SetPosition(place.at);
    return true;
}
