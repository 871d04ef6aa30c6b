// Backs up, resets and restores the elements that the reverb assistant changes.
#include "Controller/EnumParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/Context/EndLearning.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/DSP/DSPSet.h"
#include "Product/DSP/Equalizer/LearnState.h"

namespace OrvelReverb {

namespace {

void ResetToDefaults(DSP::Element& element) {
    element.BeginParamChanges();
    // Closes the bracket of changes on every way out, even if setting a parameter throws.
    const Util::ScopeGuard end([&element] { element.EndParamChanges(); });
    for (const auto& [id, variant] : element.GetParamTable())
        std::visit(
            [&element, &name = id](const auto& param) {
                // Parameters kept as settings hold their values through a reset.
                if (param->GetInfo().persistence != DSP::ParamPersistence::Settings)
                    element.SetParamByName(DSP::ElementThreadID::UI, name, param->GetDefault());
            },
            variant);
    // Besides its parameters, an element may have extra state. A block of zeros of the element's
    // own size replaces it; a size of 0 means there is nothing to apply.
    const std::vector<std::uint8_t> zeros(element.GetExtraStateSize());
    if (!zeros.empty())
        element.ApplyExtraState(zeros);
}

} // namespace

// Also captures the output element, which ResetAssistantElements leaves alone. A second backup
// replaces the first, name by name.
void OrvelReverbContext::BackupAssistantElements() {
    for (const char* name : {"Reverb", "PreEqualizer", "PostEqualizer", "OutputElement"})
        assistantBackup[name] = DSP::CaptureElementSnapshot(*set->GetElement(name));
}

void OrvelReverbContext::ResetAssistantElements() {
    for (const char* name : {"PreEqualizer", "PostEqualizer", "Reverb"})
        ResetToDefaults(*set->GetElement(name));
}

void OrvelReverbContext::RestoreAssistantElements() {
    // A learner still running could write over the restored values, so learning ends first. With
    // an empty backup, this is all that happens.
    StopLearners();
    for (const auto& [name, snapshot] : assistantBackup)
        DSP::ApplyElementSnapshot(*set->GetElement(name), snapshot);
}

OrvelReverbContext::LearnStates OrvelReverbContext::StopLearners() {
    LearnStates stopped;
    for (const char* equalizer : {"PreEqualizer", "PostEqualizer"}) {
        auto* const state = values->GetEnumParam(GetDSPKeyPath(equalizer, "LearnState"));
        if (!state || LearnState(state->GetValue()) == LearnState::NotLearned)
            continue;
        // The state must be noted before EndLearning sets it to NotLearned: OnStateChanged uses
        // the note to let the learner go on.
        stopped.emplace_back(state, state->GetValue());
        EndLearning(*state, *set->GetElement(equalizer));
    }
    return stopped;
}

} // namespace OrvelReverb
