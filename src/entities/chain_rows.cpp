/*
 * Builds the property rows that show and edit the current vertex of a chain and the corner there.
 * A vertex row borrows its getter and setter from the vertex property table and sends each call to
 * whatever vertex is current at that moment, so no row holds on to a vertex. The corner rows show
 * a length worked out from the radius and turn an entered length back into a radius, which stays
 * the only stored value. A row with no vertex, segment or corner to show reports itself as empty.
 */
#include "entities/chain_rows.h"

#include "foundation/text.h"
#include "geometry/fillet.h"

// The cast is unchecked, so these rows belong only in the tables of entities that derive from
// QmDbChain.
static QmDbChain& AsChain(QmDbEntity& entity) { return static_cast<QmDbChain&>(entity); }
static const QmVertex* GetCurrent(const QmDbEntity& entity) {
    return static_cast<const QmDbChain&>(entity).GetCurrent();
}

// A fit that is not in the table gives an empty text.
std::u16string EntNameFit(int32_t fit, const QmPropOwner&) {
    static constexpr std::pair<int32_t, const char16_t*> names[] = {
        {FitBulge, u"PROP_PLINE_F_BULGE"},   {FitQuad, u"PROP_PLINE_F_QUAD"},   {FitCubic, u"PROP_PLINE_F_CUBIC"},
        {FitSpline, u"PROP_PLINE_F_SPLINE"}, {FitRound, u"PROP_PLINE_F_ROUND"}, {FitLinQuad, u"PROP_PLINE_F_LINQUAD"}};
    for (const auto& [known, key] : names)
        if (known == fit) return KwTranslate(key);
    return {};
}

/* Indices. */

QmProp<QmDbChain> EntCurrentVertex() {
    // `current` stays 0 in a chain without vertices, so the count decides whether -1 is shown.
    return {1,
            AsWhole,
            u"PROP_PLINE_IVER",
            [](auto& chain) { return chain.GetCount() ? static_cast<int32_t>(chain.current) : -1; },
            &QmDbChain::SetCurrent,
            PropRowOnly};
}

QmProp<QmDbChain> EntSegmentVertices() {
    return {11,
            AsPlainText,
            u"PROP_PLINE_SEGVERS",
            [](auto& chain) { return FormatText(u"%d - %d", chain.current, chain.GetLine().NextOf(chain.current)); },
            nullptr,
            PropRowOnly,
            EmptyIf([](auto& chain) { return !chain.GetCurrent() || !chain.GetCurrent()->GetNext(); })};
}

/* The vertex. */

QmPropLine<QmDbEntity> EntVertexRow(int32_t id, const QmPropFormat& format, const char16_t* key) {
    // The id has to be one of the vertex table, as the result is used at once. The lambdas below
    // keep this pointer, so that table must live as long as the row.
    const QmPropLine<QmVertex>* const typed = GetVertexProps().FindTyped(id);
    QmPropLine<QmDbEntity> row;
    static_cast<QmPropInfo&>(row) = *typed;
    row.format = &format;
    row.key = key;
    row.use = PropRowOnly;
    // Without a current vertex the value is left as it came in.
    row.get = [=](const QmDbEntity& entity, QmPropExchange& value) {
        if (const QmVertex* vertex = GetCurrent(entity)) typed->get(*vertex, value);
    };
    // Reads the first entity once and compares the others with that copy.
    row.match = [get = row.get](const QmDbEntity& entity) {
        QmPropExchange value;
        get(entity, value);
        return [=](const QmDbEntity& other) {
            QmPropExchange its;
            get(other, its);
            return its == value;
        };
    };
    if (typed->put)
        row.put = [=](QmDbEntity& entity, const QmPropExchange& value) {
            QmVertex* vertex = AsChain(entity).GetCurrent();
            return vertex && typed->put(*vertex, value);
        };
    // These ids describe the segment that leaves the vertex, so they also need a next vertex: 5007
    // can show at the open end of a chain, 5012 can't.
    const bool of_segment = id >= 5012 && id != 5021;
    row.state = [=](const QmDbEntity& entity) {
        const QmVertex* vertex = GetCurrent(entity);
        return vertex && (!of_segment || vertex->GetNext()) ? PropShown : PropEmpty;
    };
    return row;
}

/* The corner. */

/// Of the three points.
struct Corner {
    // All three are set or none, so testing `vertex` is enough. They point into the chain and hold
    // only until its vertices change.
    const CGePlineVertex *before = nullptr, *vertex = nullptr, *after = nullptr;

    explicit Corner(const QmDbChain& chain) {
        const QmVertex* current = chain.GetCurrent();
        if (!current || !current->GetPrev() || !current->GetNext()) return;
        before = current->GetPrev();
        vertex = &current->Get();
        after = current->GetNext();
    }
};

static bool HasFixedRadius(const QmDbChain& chain) {
    return chain.GetLine().Is(PlineConstRadius) || chain.GetLine().IsOpenEnd(chain.current);
}

QmPropLine<QmDbEntity> EntCornerRadius() {
    QmPropLine<QmDbEntity> row = EntVertexRow(5007, AsLength, u"PROP_PLINE_RADIUS");
    // Replaces the setter from the vertex table, so that all three corner rows write through
    // SetRadius.
    row.put = [](QmDbEntity& entity, const QmPropExchange& value) {
        QmVertex* vertex = AsChain(entity).GetCurrent();
        return vertex && vertex->SetRadius(value.real);
    };
    return QmProp<QmDbChain>(row, LockedIf(HasFixedRadius));
}

/// `get` and `put` turn the radius into the length that is shown, and back.
template <class Get, class Put>
static QmProp<QmDbChain> CornerRow(int32_t id, const char16_t* key, Get get, Put put) {
    return {id,
            AsLength,
            key,
            [=](auto& chain) {
                const Corner at(chain);
                return at.vertex ? get(at) : 0.0;
            },
            [=](QmDbChain& chain, double value) {
                // `put` works out the radius from the three points before SetRadius touches the
                // vertex.
                const Corner at(chain);
                return at.vertex && chain.GetCurrent()->SetRadius(put(at, value));
            },
            PropRowOnly,
            LockedIf(HasFixedRadius),
            EmptyIf([](auto& chain) { return !Corner(chain).vertex; })};
}

QmProp<QmDbChain> EntCornerTangent() {
    return CornerRow(
        20, u"PROP_PLINE_RADTANG",
        [](const Corner& at) {
            // In a right-angled corner a radius of 5 gives a tangent length of 5.
            double tangent = 0;
            GeFilletTangentLength(at.before->point, at.vertex->point, at.after->point, at.vertex->value, &tangent,
                                  nullptr);
            return tangent;
        },
        [](const Corner& at, double tangent) {
            return GeFilletRadiusFromTangent(at.before->point, at.vertex->point, at.after->point, tangent);
        });
}

QmProp<QmDbChain> EntCornerApex() {
    return CornerRow(
        21, u"PROP_PLINE_RADBISS",
        [](const Corner& at) {
            // In a right-angled corner a radius of 5 leaves the arc about 2.07 away from the
            // vertex.
            double apex = 0;
            GeFilletTangentLength(at.before->point, at.vertex->point, at.after->point, at.vertex->value, nullptr,
                                  &apex);
            return apex;
        },
        [](const Corner& at, double apex) {
            return GeFilletRadiusFromApex(at.before->point, at.vertex->point, at.after->point, apex);
        });
}
