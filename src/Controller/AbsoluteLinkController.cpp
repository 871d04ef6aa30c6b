#include "Controller/AbsoluteLinkController.h"

#include <algorithm>

namespace Controller {

class AbsoluteLinkController::LinkedParam final : public FloatParam {
public:
    // The base gets no storage, since the overrides below reach the source instead.
    LinkedParam(AbsoluteLinkController& linkController, FloatParam& linkedSource)
        : FloatParam(nullptr), controller(linkController), source(linkedSource) {
        SetRange(source.GetRange());
        SetDefault(source.GetDefault());
        source.GetValueSignal().Connect(&LinkedParam::EmitCurrentValue, this);
    }

    std::any GetSourceTag() const override { return source.GetSourceTag(); }

    value_range<float> GetRange() const override { return source.GetRange(); }

    float GetDefault() const override { return source.GetDefault(); }

    String GetLabel() const override { return source.GetLabel(); }

    bool IsMinusInfinityAtMinimum() const override { return source.IsMinusInfinityAtMinimum(); }

protected:
    void SetInStorage(float value) override { controller.SetLinkedValue(source, value); }

    float GetFromStorage() const override { return source.GetValue(); }

    void BeginGrab() override { controller.OnLinkedGrabBegin(source); }

    void EndGrab() override { controller.OnLinkedGrabEnd(); }

private:
    AbsoluteLinkController& controller;
    FloatParam& source;
};

AbsoluteLinkController::AbsoluteLinkController(std::vector<FloatParam*> linkedSources,
                                               ValueReporter<bool>* linkSwitch, bool syncOnLink)
    : Object("AbsoluteLinkController"), sources(std::move(linkedSources)), enable(linkSwitch) {
    linked.reserve(sources.size());
    for (FloatParam* source : sources)
        linked.push_back(std::make_unique<LinkedParam>(*this, *source));
    if (!syncOnLink)
        return;
    enable->GetValueSignal().Connect(*this, [this](bool) {
        // With sources at 0.2 and 0.5, switching on sets both to 0.2. Switching off moves nothing.
        if (enable->GetValue() && !sources.empty())
            SetAllSources(sources.front()->GetValue());
    });
}

AbsoluteLinkController::~AbsoluteLinkController() {
    // Grabs end while the linked parameters still exist to pass on signals; then these go, last
    // first.
    ReleaseLastFirst(std::move(grabHandles));
    while (!linked.empty())
        linked.pop_back();
}

FloatParam* AbsoluteLinkController::GetLinkedParam(std::size_t index) const {
    return index < linked.size() ? linked[index].get() : nullptr;
}

void AbsoluteLinkController::SetLinkedValue(FloatParam& source, float value) {
    if (enable->GetValue())
        SetAllSources(value);
    else
        source.Set(value);
}

void AbsoluteLinkController::SetAllSources(float value) {
    const auto alive = GetToken(); // a receiver may destroy this
    // The token is tested before the members in each round, because the loop may outlive the
    // object.
    for (std::size_t i = 0; !alive.expired() && i < sources.size(); ++i)
        sources[i]->Set(value);
}

void AbsoluteLinkController::OnLinkedGrabBegin(FloatParam& source) {
    if (!enable->GetValue()) {
        grabHandles.push_back(MakeSharedGrabbedParamHandle(source));
        return;
    }
    // When every source is grabbed already, no further handles are taken.
    if (std::ranges::all_of(sources, &FloatParam::IsGrabbed))
        return;
    for (FloatParam* each : sources)
        grabHandles.push_back(MakeSharedGrabbedParamHandle(*each));
}

void AbsoluteLinkController::OnLinkedGrabEnd() { ReleaseLastFirst(std::move(grabHandles)); }

} // namespace Controller
