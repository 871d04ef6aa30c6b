// An editor for LV2 hosts that is a coloured view: it takes lower-case letters, leaves all other keys to the
// host, and opens a menu at a click.
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"

#include <lv2/ui/ui.h>

#include <cstring>
#include <mutex>

namespace {

using namespace Platform;

// A ViewClient that owns its View: Open creates one per editor, and the view calls back into it
// for pixels, input and size changes. Open and Close hold the main lock while they build and
// delete it.
class HostedView : public ViewClient {
public:
    explicit HostedView(std::uintptr_t parent)
        : view(Desktop::Get()->OpenChild(parent, {0, 0, 300, 200}, *this)) {}

    // Gives 0 when OpenChild has returned no view.
    std::uintptr_t GetWindow() const { return view ? view->GetNativeHandle() : 0; }

    Pixels Paint(std::span<const Rect>) override {
        // Fills the whole area whichever rectangles are asked for; at 300 by 200 that is 60000
        // values. The buffer is a member because the result only points into it, so it must
        // outlive this call.
        pixels.assign(std::size_t(size.width) * size.height, color);
        return {pixels.data(), size.width, size.height, size.width, 1};
    }

    bool OnInput(const Input& input) override {
        // AskMenu hands back the choice as its result, so the menu is posted to the run loop and
        // OnInput can return first.
        if (input.kind == Input::Kind::Down)
            RunLoop::Get().Post([this] { AskForColor(); }, {}, life);
        return input.character >= 'a' && input.character <= 'z';
    }

    void OnResized(Size newSize) override { size = newSize; }

    void OnChanged(Change) override {}

private:
    void AskForColor() {
        // The ids are the colours themselves, so the picked id goes straight into color: "Green"
        // gives 0xFF00. Without a choice the colour stays.
        const auto picked =
            Desktop::Get()->AskMenu(*view, Desktop::Get()->GetMouse(),
                                    {{.label = "Red", .id = 0xFF0000}, {.label = "Green", .id = 0xFF00}});
        if (!picked)
            return;
        color = *picked;
        view->Invalidate({0, 0, size.width, size.height});
    }

    Size size{300, 200};
    std::shared_ptr<int> life = std::make_shared<int>();
    std::uint32_t color = 0x204060;
    std::vector<std::uint32_t> pixels;
    // Declared last, so that the other members exist before OpenChild receives *this, and still
    // exist while the view is destroyed.
    std::unique_ptr<View> view;
};

LV2UI_Handle Open(const LV2UI_Descriptor*, const char*, const char*, LV2UI_Write_Function, LV2UI_Controller,
                  LV2UI_Widget* widget, const LV2_Feature* const* features) {
    // The feature list ends with a null pointer. The parent stays 0 when the host names none.
    std::uintptr_t parent = 0;
    for (; *features; ++features) {
        if (std::strcmp((*features)->URI, LV2_UI__parent) == 0)
            parent = reinterpret_cast<std::uintptr_t>((*features)->data);
    }
    const std::lock_guard main(MainLock::Get());
    auto* const view = new HostedView(parent);
    *widget = reinterpret_cast<LV2UI_Widget>(view->GetWindow());
    // The handle is the HostedView itself, which belongs to the host until it passes it to Close.
    return view;
}

void Close(LV2UI_Handle view) {
    const std::lock_guard main(MainLock::Get());
    delete static_cast<HostedView*>(view);
}

// The two nulls are port_event and extension_data: the editor takes no port values and offers no
// extensions.
constexpr LV2UI_Descriptor descriptor{"urn:hosted-view", Open, Close, nullptr, nullptr};

} // namespace

extern "C" __attribute__((visibility("default"))) const LV2UI_Descriptor*
lv2ui_descriptor(std::uint32_t index) {
    // Hosts count the index up until they get null, so there is one editor here.
    return index == 0 ? &descriptor : nullptr;
}
