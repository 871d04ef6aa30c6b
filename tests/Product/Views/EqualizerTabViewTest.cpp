#include "Product/Views/EqualizerTabView.h"

#include "Controller/BoolParam.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/ProductEditor.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

class EqualizerTabViewTest : public testing::Test {
protected:
    EqualizerTabViewTest() {
        MaskingSource& source = editor.GetContext().GetMaskingSource();
        view->SetBuildupMeterViewDelegate(
            {.selection = &source.GetSelection(),
             .choices = &source.GetChoices(),
             .connection = &source.GetConnectedInstance(),
             .bands = DSP::Psychoacoust::MakeBarkBands(48000),
             .dryVsWet = editor.GetValues().GetBoolParam("dsp.OutputElement.ProcessDryPowerSpectrum"),
             .getRemoteValue = {}});
        view->SetEQModuleControllers(
            {pre, post, editor.GetValues().GetEnumParam("Global UI.SelectedEQModule")});
        editor.Show(view);
    }

    std::shared_ptr<EqualizerPanelController> MakeController(const char* key, EQType type) {
        auto* const module =
            Controller::GetKVCObject<Controller::KeyValueCoding>(editor.GetValues().ValueForKeyPath(key));
        return std::make_shared<EqualizerPanelController>(*module, 48000, type);
    }

    ProductEditor editor{{788, 200}, 2};
    std::shared_ptr<EqualizerPanelController> pre = MakeController("dsp.PreEqualizer", EQType::PreEqualizer),
                                              post =
                                                  MakeController("dsp.PostEqualizer", EQType::PostEqualizer);
    std::shared_ptr<EqualizerTabView> view = Kelvane::MakeView<EqualizerTabView>();
};

TEST_F(EqualizerTabViewTest, LooksRight) { editor.GetPicture("equalizer-pre"); }

} // namespace

} // namespace OrvelReverb
