#include "Kelvane/FlexLayout.h"

#include <yoga/YGNode.h>

#include <cstdarg>
#include <cstdio>
#include <stdexcept>
#include <vector>

namespace Kelvane::FlexLayout {

namespace {

// Each view that can't be laid out costs another calculation. With more than this, no view gets a new place.
constexpr std::size_t mostFailures = 30;

struct Failure : std::runtime_error {
    Failure(YGNodeRef failed, const char* message) : std::runtime_error(message), node(failed) {}

    const YGNodeRef node; // may be null
};

// After a fatal message the library calls abort, which the exception prevents.
int ThrowWhenFatal(YGConfigRef, YGNodeRef node, YGLogLevel level, const char* format, va_list arguments) {
    if (level != YGLogLevelFatal)
        return 0;
    char message[200];
    std::vsnprintf(message, sizeof(message), format, arguments);
    throw Failure(node, message);
}

// Resets the nodes as if they had never been laid out, but doesn't mark them dirty.
void Forget(YGNodeRef node) {
    node->setLayout({});
    node->setHasNewLayout(false);
    node->setDirty(false);
    for (YGNodeRef child : node->getChildren())
        Forget(child);
}

} // namespace

YGConfigRef GetConfig() {
    static const YGConfigRef config = [] {
        YGConfigSetLogger(YGConfigGetDefault(), ThrowWhenFatal); // for messages about no node
        const YGConfigRef created = YGConfigNew();
        YGConfigSetLogger(created, ThrowWhenFatal);
        YGConfigSetPointScaleFactor(created, 1);
        YGConfigSetUseWebDefaults(created, true);
        return created;
    }();
    return config;
}

void Calculate(YGNodeRef root, const Size& size) {
    std::vector<YGNodeRef> failed; // out of the layout for now
    const auto calculate = [&] {
        try {
            // The remembered results were rounded for another place, or measured while a view was hidden.
            Forget(root);
            YGNodeCalculateLayout(root, size.width, size.height, YGDirectionInherit);
            return true;
        } catch (const Failure& failure) {
            Forget(root); // which is half done
            if (!failure.node || failure.node == root || failed.size() == mostFailures)
                return true;
            failure.node->getStyle().display = YGDisplayNone;
            failed.push_back(failure.node);
            return false;
        }
    };
    while (!calculate()) {
    }
    for (YGNodeRef node : failed) {
        node->getStyle().display = YGDisplayFlex;
        Forget(node);
    }
}

} // namespace Kelvane::FlexLayout
