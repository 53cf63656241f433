// property.h: every value of every object by its number, typed for hosts and as rows of text for the property window.
//
// A kind of object has one table; a line of it tells all about one property:
//
//     static const QmProps<QmDbCircle> props(u"PROP_CIRCLE", {
//         {3204, AsLength, u"PROP_CIRCLE_RAD", &QmDbCircle::GetRadius, &QmDbCircle::SetRadius},
//         {3206, AsLength, u"PROP_CIRCLE_CFER", [](auto& circle) { return TwoPi * circle.radius; }},
//         {3207, AsYesNo, u"PROP_CIRCLE_FILLED", &QmDbCircle::filled, &QmDbCircle::SetFilled, HiddenIf(is_tiny)},
//         {3210, "colour of the tag", &QmDbCircle::tag, Stored},
//     });
//
// Here the second property cannot be changed, and the last has no row; its plain name is for docs/properties.md, which
// is made of these tables. The order of the lines is that of the rows. What reads and writes can be member functions,
// members or lambdas that take the object; a pair of values fills two cells. A setter may answer false to refuse a
// value. A property that hosts and the window see differently has two lines, one of them `PropRowOnly`.
#pragma once

#include "database/drawing.h"
#include "database/entity.h"
#include "database/record.h"
#include "foundation/color.h"
#include "foundation/handle.h"
#include "foundation/language.h"
#include "foundation/lasting.h"

#include "morvelant_windows.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

/* ---- Typed values ---- */

/// A value on its way from or to a host. Reading may fill several cells, as a layer does its handle and name.
struct QmPropExchange {
    enum Cell : uint8_t { Bool = 1, Int = 2, Handle = 4, Real = 5, Text = 6 };
    static constexpr size_t MaxText = 4095;

    /// The one that a write has filled.
    Cell cell = Int;
    bool flag = false;
    int32_t number = 0;
    void* handle = nullptr;
    double real = 0;
    std::u16string text;

    bool operator==(const QmPropExchange&) const = default;
    void Clear() {
        flag = false;
        number = 0;
        handle = nullptr;
        real = 0;
        text.clear();
    }

    template <class T>
    void Set(const T& value);
    template <class A, class B>
    void Set(const std::pair<A, B>& both) {
        Set(both.first);
        Set(both.second);
    }
    void SetRecord(const QmDbTableRecord* record);

    /// False when another cell is filled, or the value cannot be stored. Records have to be of the drawing.
    template <class T>
    bool Take(T& value, const QmDrawing* drawing) const;
    QmDbTableRecord* FindRecord(const QmDrawing* drawing, QmTableKind table) const;
};

/// A number of 64 bits: for hosts its lower half, or all of it as hexadecimal text.
struct QmPropId {
    uint64_t value = 0;

    bool operator==(const QmPropId&) const = default;
};
template <>
void QmPropExchange::Set(const QmPropId& id);
template <>
bool QmPropExchange::Take(QmPropId& id, const QmDrawing*) const;

template <class T>
constexpr bool IsRecord = std::is_pointer_v<T>&& std::is_base_of_v<QmDbTableRecord, std::remove_pointer_t<T>>;

/// The cells that a value fills, one bit each.
template <class T>
struct QmPropCells {
    using E = QmPropExchange;
    static constexpr uint8_t bits = std::is_same_v<T, bool>                      ? 1 << E::Bool
                                    : std::is_integral_v<T> || std::is_enum_v<T> ? 1 << E::Int
                                    : std::is_floating_point_v<T>                ? 1 << E::Real
                                    : IsRecord<T>                                ? 1 << E::Handle | 1 << E::Text
                                    : std::is_pointer_v<T> && !std::is_same_v<T, const char16_t*> ? 1 << E::Handle
                                    : std::is_same_v<T, QmPropId> ? 1 << E::Int | 1 << E::Text
                                                                  : 1 << E::Text;
};
template <class A, class B>
struct QmPropCells<std::pair<A, B>> {
    static constexpr uint8_t bits = QmPropCells<A>::bits | QmPropCells<B>::bits;
};

template <class Record>
constexpr QmTableKind TableOf() {
    if constexpr (std::is_same_v<Record, QmDbLayer>) return TableLayer;
    if constexpr (std::is_same_v<Record, QmDbLinetype>) return TableLinetype;
    if constexpr (std::is_same_v<Record, QmDbTextStyle>) return TableTextStyle;
    if constexpr (std::is_same_v<Record, QmDbDimStyle>) return TableDimStyle;
    if constexpr (std::is_same_v<Record, QmDbBlock>) return TableBlock;
    if constexpr (std::is_same_v<Record, QmDbImage>) return TableImage;
    if constexpr (std::is_same_v<Record, QmDbView>) return TableView;
    if constexpr (std::is_same_v<Record, QmDbMlineStyle>) return TableMlineStyle;
}

template <class T>
void QmPropExchange::Set(const T& value) {
    if constexpr (std::is_same_v<T, bool>)
        flag = value;
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
        number = static_cast<int32_t>(value);
    else if constexpr (std::is_floating_point_v<T>)
        real = value;
    else if constexpr (IsRecord<T>)
        SetRecord(value);
    else if constexpr (std::is_pointer_v<T> && std::is_base_of_v<CKwHandled, std::remove_pointer_t<T>>)
        handle = KwToHandle(value);
    else if constexpr (std::is_same_v<T, void*>)
        handle = value;
    else
        text = value;
}

template <class T>
bool QmPropExchange::Take(T& value, const QmDrawing* drawing) const {
    if constexpr (std::is_same_v<T, bool>) {
        value = flag;
        return cell == Bool;
    } else if constexpr (std::is_integral_v<T>) {
        value = static_cast<T>(number);
        // A colour fills all 32 bits.
        return cell == Int && (sizeof value == sizeof number || static_cast<int32_t>(value) == number);
    } else if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(real);
        return cell == Real && std::isfinite(real);
    } else if constexpr (std::is_same_v<T, void*>) {
        value = handle;
        return cell == Handle;
    } else if constexpr (std::is_pointer_v<T>) {
        value = static_cast<T>(FindRecord(drawing, TableOf<std::remove_pointer_t<T>>()));
        return value;
    } else {
        value = text;
        return cell == Text;
    }
}

/* ---- Rows ---- */

/// How a row is edited.
enum QmPropKind : int32_t {
    PropCategory = 0,
    PropEdit = 1,
    PropList = 2,
    PropLongText = 5,
    PropHatchPattern = 6,
    PropAssociativity = 7,
    PropState = 8,
    PropRgb = 9,
};

/// "Select Color..." in the lists of colours of the drawing and of entities.
constexpr int32_t PropSelectDrawingColor = -100761, PropSelectColor = -100762;
constexpr bool PropAsksColor(int32_t choice) { return choice == PropSelectDrawingColor || choice == PropSelectColor; }

struct QmPropFormat;
struct QmPropInfo;
struct QmPropOwner;
enum QmPropState : uint8_t;

/// All that the property window has to know of a row but its value.
class QmPropDesc {
public:
    static constexpr size_t MaxName = 31, MaxDescription = 255, MaxLabel = 15;

    int32_t id = 0;
    std::u16string name, description;
    QmPropKind kind = PropEdit;
    bool read_only = false;
    /// Shown grey; then it is read-only as well.
    bool disabled = false;
    /// A change can make other rows come and go.
    bool rebuild_rows = false;
    /// Null for a plain text.
    const QmPropFormat* format = nullptr;
    /// Empty until the list opens: there can be thousands.
    std::vector<int32_t> choices;
    /// What the values 0, 1 and 2 of a state are called.
    std::u16string value_labels[3];

    enum Flag { ReadOnly = 1, RebuildRows = 2, Disabled = 4 };

    void SetCategory(std::u16string_view caption);
    /// The label is the name, and behind "//" the description.
    void Set(int32_t id, QmPropKind kind, std::u16string_view label, int flags);
    /// As its table has it.
    void Set(const QmPropInfo& line, bool can_edit, QmPropState state, const QmPropOwner& owner);
    void Disable() { disabled = read_only = true; }
    void SetValueLabels(std::u16string_view label0, std::u16string_view label1, std::u16string_view label2);
    void ListChoices(const QmPropOwner& owner);
    void AddChoice(int32_t value) { choices.push_back(value); }
    /// Puts serial numbers of a table's records into the order of the records' names.
    void SortChoices(const QmDbSymbolTable& table);
};

/// Whose row it is. The drawing is null for an entity without a block, the entity for a row of the drawing. A view has
/// colours of its own for what contrasts with its background.
struct QmPropOwner {
    const QmDrawing* drawing;
    const QmDbEntity* entity;
    const QmDbView* view = nullptr;
};

/// How a row shows its value and reads what the user types. Kinds may have formats of their own.
struct QmPropFormat {
    QmPropKind kind;
    std::u16string (*print)(const QmPropExchange& value, const QmPropOwner& owner);
    /// False leaves the property as it is.
    bool (*parse)(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value);
    /// Adds labels to the row, or disables it.
    void (*describe)(QmPropDesc& row, const QmPropOwner& owner) = nullptr;

    /* Of a list. */

    void (*list)(QmPropDesc& row, const QmPropOwner& owner) = nullptr;
    /// What a choice is called.
    std::u16string (*name)(int32_t choice, const QmPropOwner& owner) = nullptr;
    /// Where more is to be seen than its name. The text has the colour of the device context.
    void (*draw)(HDC dc, const RECT& place, int32_t choice, const QmPropOwner& owner) = nullptr;

    /// The command that edits what can be chosen from; 0: none. Before it runs, the choice becomes the current one.
    int32_t command = 0;
    void (*make_current)(QmDrawing& drawing, int32_t choice) = nullptr;
    /// A long text may have several lines.
    bool has_lines = false;
};

/* Defined in dialogs/items.cpp: a square in the colour, a line as wide as the lineweight. */
void DgDrawColorChoice(HDC dc, const RECT& place, int32_t choice, const QmPropOwner& owner);
void DgDrawLweightChoice(HDC dc, const RECT& place, int32_t choice, const QmPropOwner& owner);
std::u16string DgNameLweight(int32_t choice, const QmPropOwner& owner);

/// In the drawing's units. A turn is a direction, which the drawing counts from its own zero. The other two tell how far
/// something turns: a sweep has a sign, which follows the drawing's direction of angles; an opening has none.
extern const QmPropFormat AsLength, AsTurn, AsSweep, AsOpening;
/// A real with up to 5 decimals, a whole number, a text.
extern const QmPropFormat AsReal, AsWhole, AsPlainText;
extern const QmPropFormat AsYesNo;
/// A text that is edited in a window of its own: one line, or several, which end with "\\P" in the entity.
extern const QmPropFormat AsLongText, AsTextLines;
/// A colour out of those that the drawing uses, or any other. That of the drawing has a command.
extern const QmPropFormat AsUsedColor, AsCurrentColor;
extern const QmPropFormat AsLineweight;
/// Of lengths, by its code.
extern const QmPropFormat AsUnit;
/// One of the drawing's records.
extern const QmPropFormat AsLayer, AsLinetype, AsTextStyle, AsDimStyle, AsMlineStyle, AsBlockName;

/* For formats that show and read a value as another one does. */
template <const QmPropFormat& like>
std::u16string PrintLike(const QmPropExchange& value, const QmPropOwner& owner) {
    return like.print(value, owner);
}
template <const QmPropFormat& like>
bool ParseLike(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    return like.parse(text, owner, value);
}
/// A choice that is called by the key at its place in a list.
template <const auto& keys>
std::u16string NameByKey(int32_t choice, const QmPropOwner&) {
    const auto place = static_cast<size_t>(choice);
    return place < std::size(keys) && keys[place] ? KwTranslate(keys[place]) : u"";
}

/* ---- Tables ---- */

/// In place of a setter: what the getter refers to is simply stored. Numbers out of the range are ignored.
struct QmStored {
    double low, high;
};
constexpr QmStored Stored{-HUGE_VAL, HUGE_VAL};
constexpr QmStored Between(double low, double high) { return {low, high}; }

enum QmPropUse : uint8_t {
    PropRowOnly = 1,
    /// Hosts can only read it; its row can be edited.
    PropHostReads = 2,
    PropRebuildsRows = 4,
    /// The host hears of a change from the setter, or not at all.
    PropSilent = 8,
};

/// What becomes of a row in certain states of its object.
enum QmPropState : uint8_t {
    PropShown,
    /// It can only be read.
    PropLocked,
    /// The same, shown grey; an empty one has no value either.
    PropGrey,
    PropEmpty,
    PropHidden,
};
template <class Test>
struct QmPropWhen {
    QmPropState state;
    Test test;
};
/* The tests take the object, as getters do. */
template <class Test>
QmPropWhen<Test> LockedIf(Test test) {
    return {PropLocked, test};
}
template <class Test>
QmPropWhen<Test> GreyIf(Test test) {
    return {PropGrey, test};
}
template <class Test>
QmPropWhen<Test> EmptyIf(Test test) {
    return {PropEmpty, test};
}
template <class Test>
QmPropWhen<Test> HiddenIf(Test test) {
    return {PropHidden, test};
}

/// Two objects have the same value when this getter, which is faster, answers the same for both.
template <class Get>
struct QmPropMatch {
    Get get;
};
template <class Get>
QmPropMatch<Get> MatchedBy(Get get) {
    return {get};
}

/// What can be told of a property without an object.
struct QmPropInfo {
    int32_t id = 0;
    /// Of the row. What has none has a name in plain English.
    const QmPropFormat* format = nullptr;
    const char16_t* key = nullptr;
    const char* name = nullptr;
    /// See `QmPropCells`.
    uint8_t cells = 0;
    bool has_setter = false;
    /// Bits of `QmPropUse`.
    uint8_t use = 0;
    QmStored range = Stored;
};

/// `Root` is what all tables of a family have in common, as `QmDbEntity`.
template <class Root>
struct QmPropLine : QmPropInfo {
    std::function<void(const Root&, QmPropExchange&)> get;
    std::function<bool(Root&, const QmPropExchange&)> put;
    /// Null for a row that is always shown.
    std::function<QmPropState(const Root&)> state;
    /// Takes the value of an object for a test whether others have the same. Null for a line without a row.
    using Test = std::function<bool(const Root&)>;
    std::function<Test(const Root&)> match;

    QmPropState GetState(const Root& object) const { return state ? state(object) : PropShown; }
    void Describe(const Root& object, const QmPropOwner& owner, QmPropDesc& row) const {
        row.Set(*this, put != nullptr, GetState(object), owner);
    }
    std::u16string Print(const Root& object, const QmPropOwner& owner) const {
        if (GetState(object) == PropEmpty) return {};
        QmPropExchange value;
        get(object, value);
        return format->print(value, owner);
    }
    /// A test whether another object shows the same value. Equal texts can stand for different ones.
    Test Match(const Root& object) const {
        if (!state) return match(object);
        const bool is_empty = state(object) == PropEmpty;
        return [this, is_empty, test = match(object)](const Root& other) {
            return (state(other) == PropEmpty) == is_empty && (is_empty || test(other));
        };
    }
    /// False when the row can't be edited now, or refuses the value.
    bool Put(Root& object, const QmPropExchange& value) const {
        return put && GetState(object) == PropShown && put(object, value);
    }
};

inline const QmDrawing* GetPropDrawing(const QmDbEntity& entity) { return entity.GetDrawing(); }
inline const QmDrawing* GetPropDrawing(const QmDbTableRecord& record) { return record.drawing; }
inline const QmDrawing* GetPropDrawing(const QmDrawing& drawing) { return &drawing; }
template <class T>
const QmDrawing* GetPropDrawing(const T&) {
    return nullptr;
}

template <class T>
using QmPropRoot = std::conditional_t<std::is_base_of_v<QmDbEntity, T>, QmDbEntity,
                                      std::conditional_t<std::is_base_of_v<QmDbTableRecord, T>, QmDbTableRecord, T>>;

/// A line of the table of one class. Setters take the value, or the cells. What follows them, in any order: bits of
/// `QmPropUse`, the range that the setter keeps to, when the row is not as always.
template <class T>
struct QmProp : QmPropLine<QmPropRoot<T>> {
    using Root = QmPropRoot<T>;

    template <class Get, class Put = std::nullptr_t, class... Rules>
    QmProp(int32_t id, const char* name, Get get, Put put = nullptr, Rules... rules) {
        Fill(id, get, put);
        this->name = name;
        (Add(rules), ...);
    }

    template <class Get, class Put = std::nullptr_t, class... Rules>
    QmProp(int32_t id, const QmPropFormat& format, const char16_t* key, Get get, Put put = nullptr, Rules... rules) {
        Fill(id, get, put);
        this->format = &format;
        this->key = key;
        MatchBy(get);
        (Add(rules), ...);
    }

    /// For lines that several tables share.
    template <class... Rules>
    QmProp(const QmPropLine<Root>& line, Rules... rules) : QmPropLine<Root>(line) {
        (Add(rules), ...);
    }

private:
    template <class Get, class Put>
    void Fill(int32_t id, Get get, Put put) {
        this->id = id;
        this->cells = QmPropCells<ValueOf<Get>>::bits;
        this->has_setter = !std::is_same_v<Put, std::nullptr_t>;
        if constexpr (std::is_same_v<Put, QmStored>) this->range = put;
        this->get = [get](const Root& object, QmPropExchange& out) {
            out.Set(Read(get, static_cast<const T&>(object)));
        };
        this->put = Writer(get, put);
    }

    template <class Get>
    void MatchBy(Get get) {
        this->match = [get](const Root& object) -> typename QmPropLine<Root>::Test {
            return [get, value = ValueOf<Get>(Read(get, static_cast<const T&>(object)))](const Root& other) {
                return value == Read(get, static_cast<const T&>(other));
            };
        };
    }

    void Add(int use) { this->use |= static_cast<uint8_t>(use); }
    template <class Get>
    void Add(const QmPropMatch<Get>& by) {
        MatchBy(by.get);
    }
    /// What the setter keeps to.
    void Add(QmStored range) { this->range = range; }
    template <class Test>
    void Add(const QmPropWhen<Test>& when) {
        this->state = [when, others = std::move(this->state)](const Root& object) {
            const QmPropState state = Read(when.test, static_cast<const T&>(object)) ? when.state : PropShown;
            return others ? std::max(state, others(object)) : state;
        };
    }

    /// A getter can also name a member of an entity's value, which the entity protects.
    template <class Get>
    static decltype(auto) Read(const Get& get, const T& self) {
        if constexpr (std::is_invocable_v<const Get&, const T&>)
            return std::invoke(get, self);
        else
            return std::invoke(get, self.GetValue());
    }

    template <class Get>
    using ValueOf = std::remove_cvref_t<decltype(Read(std::declval<const Get&>(), std::declval<const T&>()))>;

    template <class Get, class Put>
    static std::function<bool(Root&, const QmPropExchange&)> Writer(Get, Put put) {
        return [put](Root& object, const QmPropExchange& in) {
            T& self = static_cast<T&>(object);
            if constexpr (std::is_invocable_v<Put, T&, const QmPropExchange&>) {
                return Answer(put, self, in);
            } else {
                ValueOf<Get> value{};
                return in.Take(value, GetPropDrawing(object)) && Answer(put, self, value);
            }
        };
    }

    template <class Get>
    static std::function<bool(Root&, const QmPropExchange&)> Writer(Get, std::nullptr_t) {
        return nullptr;
    }

    template <class Get>
    static std::function<bool(Root&, const QmPropExchange&)> Writer(Get get, QmStored range) {
        return [get, range](Root& object, const QmPropExchange& in) {
            ValueOf<Get> value{};
            if (!in.Take(value, GetPropDrawing(object))) return false;
            if constexpr (std::is_arithmetic_v<ValueOf<Get>>)
                if (!(range.low <= value && value <= range.high)) return true;
            std::invoke(get, static_cast<T&>(object)) = std::move(value);
            return true;
        };
    }

    template <class Put, class Value>
    static bool Answer(const Put& put, T& self, const Value& value) {
        if constexpr (std::is_same_v<std::invoke_result_t<Put, T&, const Value&>, bool>)
            return std::invoke(put, self, value);
        std::invoke(put, self, value);
        return true;
    }
};

/// The lines of a colour, which hosts read and write in several ways. `set` also runs for a number that means no
/// colour, with the old one.
template <class T, auto color, auto set>
struct QmColorProps {
    using Exchange = QmPropExchange;

    static QmProp<T> Text(int32_t id, const char* name) {
        return {id, name, [](auto& object) { return KwFormatColor(std::invoke(color, object)); }, Put<TakeText>};
    }
    /// 0 ByBlock, 1 to 255, 256 ByLayer; as a flag, whether it is one of them.
    static QmProp<T> Index(int32_t id, const char* name) {
        return {id, name,
                [](auto& object) {
                    const uint32_t value = std::invoke(color, object);
                    return std::pair(int32_t{KwColorGetIndex(value)}, !IsRgb(value));
                },
                Put<TakeIndex>};
    }
    /// As a flag, whether it was given in this way.
    static QmProp<T> Rgb(int32_t id, const char* name) {
        return {id, name,
                [](auto& object) {
                    const uint32_t value = std::invoke(color, object);
                    return std::pair(KwColorToRgb(value), IsRgb(value));
                },
                Put<TakeRgb>};
    }
    /// Whatever is written makes the colour ByLayer or ByBlock.
    static QmProp<T> ByLayer(int32_t id, const char* name) { return Fixed<KwColorByLayer>(id, name); }
    static QmProp<T> ByBlock(int32_t id, const char* name) { return Fixed<KwColorByBlock>(id, name); }

private:
    static bool TakeText(const Exchange& in, uint32_t& value) {
        return in.cell == in.Text && KwParseColor(in.text, true, value);
    }
    static bool TakeIndex(const Exchange& in, uint32_t& value) {
        KwColorFromIndex(in.number, value);
        return in.cell == in.Int;
    }
    static bool TakeRgb(const Exchange& in, uint32_t& value) {
        value = in.number & 0xFFFFFF;
        return in.cell == in.Int;
    }
    template <bool (*take)(const Exchange&, uint32_t&)>
    static bool Put(T& object, const Exchange& in) {
        uint32_t value = std::invoke(color, object);
        if (!take(in, value)) return false;
        std::invoke(set, object, value);
        return true;
    }
    template <uint32_t value>
    static QmProp<T> Fixed(int32_t id, const char* name) {
        return {id, name, [](auto& object) { return std::invoke(color, object) == value; },
                [](T& object, const Exchange&) { std::invoke(set, object, value); }};
    }
};

template <class Root>
class QmPropTable {
public:
    using Line = QmPropLine<Root>;

    /// Language key of row 0, the heading.
    const char16_t* const heading;

    const Line* FindTyped(int32_t id) const { return typed.Find(id); }
    const Line* FindRow(int32_t id) const { return by_row_id.Find(id); }
    const std::vector<Line>& GetLines() const { return data->lines; }

    /* Rows are counted without those that are hidden for the object. Row 0 is the heading. */

    int CountRows(const Root& object) const {
        return 1 + static_cast<int>(std::count_if(data->rows.begin(), data->rows.end(), IsSeen(object)));
    }
    /// False when there is no such row.
    bool Describe(const Root& object, int row, const QmPropOwner& owner, QmPropDesc& desc) const {
        if (row == 0 && heading) {
            desc.SetCategory(KwTranslate(heading));
            return true;
        }
        const Line* const line = GetRow(object, row);
        if (line) line->Describe(object, owner, desc);
        return line;
    }
    /// Null when there is no such row.
    const Line* GetRow(const Root& object, int row) const {
        if (row < 1) return nullptr;
        for (const Line* line : data->rows)
            if (IsSeen(object)(line) && --row == 0) return line;
        return nullptr;
    }

protected:
    template <class T>
    QmPropTable(const char16_t* heading, const std::vector<QmProp<T>>& lines) : heading(heading) {
        Data made{{lines.begin(), lines.end()}};
        std::vector<const Line*> for_hosts;
        for (const Line& line : made.lines) {
            if (!(line.use & PropRowOnly)) for_hosts.push_back(&line);
            if (line.format) made.rows.push_back(&line);
        }
        typed = Index(for_hosts, made.typed);
        by_row_id = Index(made.rows, made.by_row_id);
        // Last of all: a table whose making fails is made anew, and what lasts knows it by then.
        *data = std::move(made);
    }
    QmPropTable(const QmPropTable&) = delete;

private:
    static auto IsSeen(const Root& object) {
        return [&object](const Line* line) { return line->GetState(object) != PropHidden; };
    }

    /// Finds a line by reading an array, which begins with the smallest id.
    struct Index {
        int32_t first = 0;
        uint32_t count = 0;
        const Line** lines = nullptr;

        Index() = default;
        Index(const std::vector<const Line*>& all, std::vector<const Line*>& array) {
            if (all.empty()) return;
            const auto [least, most] =
                std::minmax_element(all.begin(), all.end(), [](auto* a, auto* b) { return a->id < b->id; });
            first = (*least)->id;
            count = static_cast<uint32_t>((*most)->id - first + 1);
            array.resize(count);
            lines = array.data();
            for (const Line* line : all) lines[line->id - first] = line;
        }
        const Line* Find(int32_t id) const {
            const uint32_t at = static_cast<uint32_t>(id) - static_cast<uint32_t>(first);
            return at < count ? lines[at] : nullptr;
        }
    };
    struct Data {
        std::vector<Line> lines;
        std::vector<const Line*> rows, typed, by_row_id;
    };

    mutable KwLasting<Data> data;
    Index typed, by_row_id;
};

/// The table of one class, in a static variable.
template <class T>
class QmProps : public QmPropTable<QmPropRoot<T>> {
public:
    QmProps(const char16_t* heading, const std::vector<QmProp<T>>& lines)
        : QmPropTable<QmPropRoot<T>>(heading, lines) {}
    /// For what has no rows.
    explicit QmProps(const std::vector<QmProp<T>>& lines) : QmProps(nullptr, lines) {}
};

/// A caption between rows.
extern const QmPropFormat AsCaption;
template <class T>
QmProp<T> PropCaptionOf(const char16_t* key) {
    return {0, AsCaption, key, [](auto&) { return false; }, nullptr, PropRowOnly};
}

/* Rows that many kinds of entity have. */
inline QmPropLine<QmDbEntity> PropCaption(const char16_t* key) { return PropCaptionOf<QmDbEntity>(key); }
QmPropLine<QmDbEntity> PropZ();
QmPropLine<QmDbEntity> PropBorderColor();
