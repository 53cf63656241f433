// entity_value.h: the geometry of an entity as one value that can be kept and put back.
//
// Copying, previews and undo come from it, with no line in any kind:
//     auto kept = entity->TakeValue();    // before a command shows the entity moved
//     entity->PutValue(*kept);            // as often as the mouse moves, and when the command is cancelled
//     entity->KeepDifference(*kept);      // after an edit: of a long chain only what it has changed is left in `kept`
//     entity->SwapValue(*kept);           // undo, and the same again for redo
// The value holds all that transformations, grips and `Update` change. Putting it back tells nobody.
#pragma once

#include "database/entity.h"

#include <utility>

/// `Value` is a plain struct or a shape of geometry/. Others read it by `GetValue` and change it by the setters.
template <class Value, class Base = QmDbEntity>
class QmDbValued : public Base, protected Value {
public:
    using Base::Base;

    const Value& GetValue() const { return *this; }
    /// Only for one that is being made: tells nobody.
    void SetValue(const Value& value) { static_cast<Value&>(*this) = value; }
    /// Lets `edit` change the value, and tells of it.
    template <class Edit>
    void Reshape(Edit edit, int32_t property = 0) {
        edit(static_cast<Value&>(*this));
        this->Reshaped(property);
    }

    void CopyValue(const QmDbEntity& source) override { SetValue(static_cast<const QmDbValued&>(source)); }
    std::unique_ptr<QmEntValue> TakeValue() const override { return std::make_unique<Kept>(GetValue(), this->version); }
    void PutValue(const QmEntValue& kept) override {
        SetValue(static_cast<const Kept&>(kept).value);
        this->version = kept.version;
        this->flags |= EntNeedsUpdate;
    }
    void SwapValue(QmEntValue& kept) override {
        std::swap(static_cast<Value&>(*this), static_cast<Kept&>(kept).value);
        std::swap(this->version, kept.version);
        this->flags |= EntNeedsUpdate;
    }

protected:
    /// Stores a part of the value and tells of it.
    template <class T>
    void Put(T& field, std::type_identity_t<const T&> value, int32_t property) {
        field = value;
        this->Reshaped(property);
    }

private:
    struct Kept : QmEntValue {
        Value value;
        Kept(const Value& of, uint32_t at) : value(of) { version = at; }
        size_t GetSize() const override { return sizeof *this; }
    };
};
