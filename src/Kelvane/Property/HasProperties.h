// Gives a view named, typed properties that style sheets, layout files, code and live parameters set.
#pragma once

#include "Kelvane/Property/PropertyType.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Util/Trackable.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <string_view>

namespace Util {
class StyleSheet;
}

namespace Kelvane {

template <typename Owner, typename List>
class HasProperties;

// Comes before all HasProperties among the bases of a class.
class HasPropertiesBase {
public:
    virtual ~HasPropertiesBase() = 0;
    HasPropertiesBase(const HasPropertiesBase&) = delete;
    HasPropertiesBase& operator=(const HasPropertiesBase&) = delete;

    Util::PropertyHolder& GetPropertyHolder() { return holder; }

    const Util::PropertyHolder& GetPropertyHolder() const { return holder; }

    // Every property that neither the program nor a layout has set takes the sheet's value, if there is one.
    void SetStyleSheet(std::shared_ptr<Util::StyleSheet> styleSheet);

protected:
    HasPropertiesBase();
    // Shows the properties of another object, which must outlive this one.
    explicit HasPropertiesBase(Util::PropertyHolder& foreignHolder);

private:
    template <typename Owner, typename List>
    friend class HasProperties;

    // Called with the owner.
    using Hook = void (*)(void* owner);

    void AddProperty(std::string_view name, const std::string& typeKey, std::any value,
                     std::optional<SourceText> source, Hook hook, void* owner);

    std::unique_ptr<Util::PropertyHolder> ownHolder;
    Util::PropertyHolder& holder;
    Tracker tracker; // destroyed before the holder, whose teardown thus runs no hook
};

template <std::size_t N>
struct PropertyText {
    constexpr PropertyText(const char (&text)[N]) { std::copy_n(text, N, characters); }

    char characters[N];
};

// One property: struct Width : PropertyDefinition<Width, FlexFloatPropertyType, "width"> {};
// A definition with another default than Value() hides Default, one with a computed name hides Name.
template <typename P, typename PropertyType, PropertyText name = "">
struct PropertyDefinition {
    using Type = PropertyType;
    using Value = typename Type::Value;

    static constexpr std::string_view Name() { return {name.characters, sizeof name.characters - 1}; }

    static Parsed<Value> Default() { return {}; }
};

template <typename... P>
struct PropertyList {};

namespace Private {

template <typename... P>
PropertyList<P...> Join(PropertyList<P...>);

template <typename... P, typename... Q, typename... Others>
auto Join(PropertyList<P...>, PropertyList<Q...>, Others... others) {
    return Join(PropertyList<P..., Q...>(), others...);
}

} // namespace Private

template <typename... Lists>
using JoinPropertyLists = decltype(Private::Join(Lists()...));

template <typename P>
typename P::Value GetProperty(const HasPropertiesBase& object) {
    return object.GetPropertyHolder().GetProperty<typename P::Value>(P::Name());
}

// Whether the value was stored. An equal value is announced too.
template <typename P>
bool SetProperty(HasPropertiesBase& object, std::type_identity_t<typename P::Value> value) {
    return object.GetPropertyHolder().SetProperty<typename P::Value>(P::Name(), std::move(value));
}

// A change is handed to the property's own Changed(owner, value) or Changed(owner), and then to the owner's
// public didSet(P), if they exist.
template <typename Owner, typename P>
concept TakesValue = requires(Owner& owner, const typename P::Value& value) { P::Changed(owner, value); };

template <typename Owner, typename P>
concept TakesChange = requires(Owner& owner) { P::Changed(owner); };

template <typename Owner, typename P>
concept HasDidSet = requires(Owner& owner) { owner.didSet(P()); };

template <typename Owner, typename P>
concept HasHook = TakesValue<Owner, P> || TakesChange<Owner, P> || HasDidSet<Owner, P>;

// The last property of the list is added first, and that order is also the one in which a layout announces
// its changes. No hook runs for a default.
template <typename Owner, typename... P>
class HasProperties<Owner, PropertyList<P...>> {
protected:
    // Owner passes *this. Best called in a .cpp file, since it is slow to compile.
    explicit HasProperties(Owner& owner) {
        int order = 0;
        static_cast<void>(((Add<P>(owner), order) = ... = 0));
    }

    ~HasProperties() = default;

private:
    template <typename Property>
    static void Add(Owner& owner) {
        auto initial = Property::Default();
        HasPropertiesBase::Hook hook = nullptr;
        if constexpr (HasHook<Owner, Property>)
            hook = [](void* changed) { Announce<Property>(*static_cast<Owner*>(changed)); };
        static_cast<HasPropertiesBase&>(owner).AddProperty(
            Property::Name(), Property::Type::Key(),
            std::any(std::in_place_type<typename Property::Value>, std::move(initial.value)),
            std::move(initial.source), hook, &owner);
    }

    template <typename Property>
    static void Announce(Owner& owner) {
        if constexpr (TakesValue<Owner, Property>)
            Property::Changed(owner, GetProperty<Property>(owner));
        else if constexpr (TakesChange<Owner, Property>)
            Property::Changed(owner);
        if constexpr (HasDidSet<Owner, Property>)
            owner.didSet(Property());
    }
};

} // namespace Kelvane
