#include "database/record.h"

#include "database/drawing.h"
#include "database/table.h"
#include "foundation/events.h"
#include "foundation/language.h"
#include "foundation/text.h"

#include <algorithm>
#include <utility>

static int32_t NextSerial = 1;

QmDbTableRecord::QmDbTableRecord(QmDrawing* drawing, QmTableKind kind) : drawing(drawing), serial(NextSerial++) {
    SetTag(TagRecord);
    this->kind = kind;
}

void QmDbTableRecord::Changed() {
    if (drawing) drawing->SetModified();
}

void QmDbTableRecord::SetName(std::u16string_view text) {
    const std::u16string old = std::exchange(name, std::u16string(CutText(text, MaxName)));
    if (table) table->OnRenamed(this, old);
    OnNameSet();
    Changed();
}

void QmDbTableRecord::SetDescription(std::u16string_view text) {
    const bool was_empty = description.empty();
    description = CutText(text, MaxDescription);
    if (!was_empty || !description.empty()) Changed();
}

void QmDbTableRecord::SetMarked(bool on) {
    flags = on ? flags | RecMarked : flags & ~RecMarked;
    Changed();
}

void QmDbTableRecord::SetId(uint64_t value) {
    id = value;
    if (table) table->ForgetIndex();
}

std::u16string QmDbTableRecord::GetDisplayName() const {
    const char16_t* key = nullptr;
    switch (kind) {
        case TableLinetype: {
            static const char16_t* const keys[] = {nullptr, u"PROP_CONTINUOUS", u"PROP_BYBLOCK", u"PROP_BYLAYER"};
            key = keys[flags & 3];
            break;
        }
        case TableTextStyle:
        case TableDimStyle:
        case TableMlineStyle:
            if (IsFixed()) key = u"PROP_STANDARD";
            break;
        case TableView:
            if (IsFixed()) key = u"BLK_MODEL";
            break;
    }
    return key ? KwTranslate(key) : name;
}

std::u16string QmDbTableRecord::GetSerialText() const { return FormatText(u"%d", serial); }

void QmDbTableRecord::SaveState(bool keep) {
    saved = keep ? std::make_unique<Saved>(Saved{name, description, flags, order}) : nullptr;
}

void QmDbTableRecord::RestoreState() {
    if (!saved) return;
    const std::u16string old = std::exchange(name, saved->name);
    if (table) table->OnRenamed(this, old);
    description = saved->description;
    flags = saved->flags;
    order = saved->order;
}

void QmDbTableRecord::ClearUserValues() {
    std::fill(std::begin(user_ints), std::end(user_ints), 0);
    std::fill(std::begin(user_reals), std::end(user_reals), 0.0);
    xdata.SetSize(0);
    Changed();
}

void QmDbTableRecord::CopyUserValues(const QmDbTableRecord& other) {
    std::copy(std::begin(other.user_ints), std::end(other.user_ints), user_ints);
    std::copy(std::begin(other.user_reals), std::end(other.user_reals), user_reals);
    xdata = other.xdata;
}
