// The parameters of an equaliser, without the equaliser.
#pragma once

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"

#include <fmt/format.h>

#include <memory>
#include <string_view>
#include <vector>

namespace OrvelReverb {

// Fills a key-value map with the default parameters of an equaliser that has three user bands and
// ten learned ones, so that code reading such parameters can run with no audio processing behind
// it. The constructor builds each name from a pattern and the band's number and registers the
// parameter under it. The params vector owns the objects, while the map is handed plain pointers
// to them.
class FakeModule : public Controller::KeyValueCodingMap {
public:
    FakeModule() {
        AddParam(std::make_unique<Controller::BoolParamMemory>(false), "Bypass");
        AddParam(std::make_unique<Controller::EnumParamMemory>(0, value_range<unsigned>{0, 9}), "LearnState");
        AddParam(std::make_unique<Controller::BoolParamMemory>(false), "LearnedBandsEnabled");
        AddFloat("%", 100, {0, 200}, "LearnedBandsAmount");
        const float frequencies[] = {100, 11000, 2000};
        for (int band = 0; band < 3; ++band) {
            AddFloat("dB", 0, {-30, 15}, "User Band {} Gain", band);
            AddFloat("Hz", frequencies[band], {20, 20000}, "User Band {} Frequency", band);
            AddFloat("", 0.7f, {0.2f, 12}, "User Band {} Q", band);
            AddParam(std::make_unique<Controller::EnumParamMemory>(0, value_range<unsigned>{0, 9}),
                     fmt::format("User Band {} Shape", band));
        }
        for (int band = 0; band < 10; ++band) {
            AddParam(std::make_unique<Controller::BoolParamMemory>(true),
                     fmt::format("Learned Band {} Enable", band));
            AddFloat("dB", 0, {-50, 15}, "Learned Band {} Gain", band);
            // Spreads the bands evenly: band 0 gets 300 Hz and band 9 gets 3000 Hz.
            AddFloat("Hz", 300.f * static_cast<float>(band + 1), {20, 20000}, "Learned Band {} Frequency",
                     band);
            AddFloat("", 2, {0.2f, 12}, "Learned Band {} Q", band);
        }
    }

    // The name must be that of a registered float, since the result of the lookup is dereferenced
    // unchecked.
    void Set(std::string_view name, float value) { GetFloatParam(name)->Set(value); }

private:
    void AddParam(std::unique_ptr<KVCObject> param, const std::string& name) {
        // Growth of the vector moves the unique_ptrs but not the parameters, so pointers given out
        // earlier stay valid.
        Add(String(name), params.emplace_back(std::move(param)).get());
    }

    // A name without a placeholder, such as "LearnedBandsAmount", simply ignores band.
    void AddFloat(const char* unit, float value, value_range<float> range, const char* name, int band = 0) {
        AddParam(std::make_unique<Controller::FloatParamMemory>(unit, value, range),
                 fmt::format(fmt::runtime(name), band));
    }

    std::vector<std::unique_ptr<KVCObject>> params;
};

} // namespace OrvelReverb
