// The lifetime token that signal slots watch, so that they end with the object they belong to.
#pragma once

#include <memory>

namespace vyx_signal_detail {

struct TrackableInternals {};

} // namespace vyx_signal_detail

class Trackable {
public:
    Trackable() : token(std::make_shared<vyx_signal_detail::TrackableInternals>()) {}

    // A copy is another object and has a life of its own.
    Trackable(const Trackable&) : Trackable() {}

    Trackable& operator=(const Trackable&) { return *this; }

    std::weak_ptr<const void> GetToken() const { return token; }

protected:
    // Only a base: whoever needs a token by itself makes a Tracker.
    ~Trackable() = default;

private:
    const std::shared_ptr<vyx_signal_detail::TrackableInternals> token;
};

// Ends a group of connections when it is destroyed.
class Tracker final : public Trackable {};
