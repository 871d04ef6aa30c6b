/*
 * Supplies the product that the plugin tests run against. A registered factory writes the resource
 * files, then gives out the definition, the context, the transform and the windows that a plugin
 * asks for. The transform runs two gain elements one after the other and records what the tests
 * look at. Names, sizes and numbers here are repeated in the tests' expectations, so a change to
 * one has to be made in both places.
 */
#include "PluginCore/TestProduct.h"

#include "PluginCore/Plugin.h"
#include "PluginCore/PluginFactory.h"
#include "PluginCore/ProgramList.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/TemporaryHome.h"

#include <algorithm>
#include <fstream>

namespace TestSupport {

namespace {

DSP::LazyLoadingDSPSet::Description DescribeSet() {
    const auto make = [](const char* name) {
        return DSP::LazyLoadingDSPSet::makeElementFactoryFunction<GainElement>(String(name));
    };
    DSP::LazyLoadingDSPSet::Description description;
    // The indices are those that ProcessAudio passes to GetFixedElement, so First runs before
    // Second.
    description.elements = {{.name = "First", .factory = make("First"), .index = 0},
                            {.name = "Second", .factory = make("Second"), .index = 1}};
    return description;
}

std::shared_ptr<const Language::Translator> MakeTranslator() {
    auto translator = std::make_shared<Language::Translator>();
    // Each row holds a text and its translations by language, German third. An empty entry means
    // that there is none.
    translator->table = {{"Level", {"Loudness", "", "Pegel"}}, {"Rich", {"", "", "Reich"}}};
    return translator;
}

class TwoPrograms final : public ProgramList {
public:
    std::uint32_t GetCount() const override { return 2; }

    Program GetProgram(std::uint32_t index) const override {
        return {index == 0 ? "Hall" : "Room", {static_cast<std::uint8_t>(index + 5)}};
    }

    // Checks no range: index 2 would give 12. The caller has to compare with GetCount first.
    std::uint32_t GetValue(std::uint32_t index) const override { return index + 10; }

    std::uint32_t Select(std::uint32_t index) override { return current = index; }

    std::uint32_t GetCurrent() const override { return current; }

    String GetCurrentName() const override { return GetProgram(current).name; }

private:
    std::uint32_t current = 0;
};

// Serves a single document.
std::optional<PluginDefinition::ARAExtension> BindARAExtension(Plugin&,
                                                               const ARABindPluginExtensionData& request) {
    if (request.documentController != 7)
        return {};
    return PluginDefinition::ARAExtension{std::make_shared<int>(), 8};
}

class TestFactory final : public PluginFactory {
public:
    TestFactory() {
        // Deleted with the home, since factories are never destroyed.
        const auto resources = GetTemporaryHome() / "resources/";
        std::filesystem::create_directory(resources);
        // Each row gives the host's name for a parameter, its element and its name there,
        // separated by tabs. The order of the rows sets the host's indices: Level 0, On 1, Mode 2.
        // The temporary stream closes the file at the end of the statement, so it is complete
        // before a transform loads it.
        std::ofstream(resources / "Parameters.txt")
            << "Level\tFirst\tLevel\nOn\tSecond\tActive\nMode\tFirst\tMode\n";
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(resources.string()));
        // Editors take the folder from the settings.
        Util::ConfigFile("com.quellmark").SetString("ResourceOverridePath.TEST", String(resources.string()));
    }

    const PluginDefinition& GetDefinition() const override { return definition; }

    std::unique_ptr<Context::ContextBase>
    CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) override {
        return std::make_unique<TestContext>(std::move(token));
    }

    std::unique_ptr<DSP::TransformBase> CreateTransform(Plugin& plugin) override {
        auto transform = std::make_unique<TestTransform>(&plugin);
        transform->SetupParameters(plugin.GetChannelConfig(), plugin.GetSampleRate());
        return transform;
    }

    std::unique_ptr<EditorWindow> CreateMainWindow(Plugin& plugin,
                                                   const EditorPlacement& placement) override {
        // Without a parent view there is no window, and callers get null.
        return placement.parentView ? std::make_unique<TestWindow>(plugin, placement) : nullptr;
    }

private:
    const PluginDefinition definition{.manufacturerName = "Maker",
                                      .bundleIdentifierPrefix = "test.maker",
                                      .productCode = "TEST",
                                      .productName = "Test",
                                      .versionText = "1.2.3",
                                      .versionNumber = 10203,
                                      .buildNumber = 4,
                                      .helpFilePath = "/nowhere/help.pdf",
                                      .isEditorResizable = true,
                                      .defaultEditorSize = {800, 600},
                                      .alternativeEditorSize = PluginDefinition::Size{790, 570},
                                      .minEditorSize = PluginDefinition::SizeLimit{788, 561},
                                      .maxEditorSize = PluginDefinition::SizeLimit{1000, 738},
                                      .programs = std::make_shared<TwoPrograms>(),
                                      .bindARAExtension = BindARAExtension,
                                      .translator = MakeTranslator()};
};

// Runs during static initialisation, so no test has to register the product.
const PluginFactory::Registration registration([]() -> std::unique_ptr<PluginFactory> {
    return std::make_unique<TestFactory>();
});

} // namespace

TestTransform::TestTransform(DSP::ElementHost* host)
    : StudioTransformBase({"Parameters.txt"}), set(host, DescribeSet()) {
    // Room made in advance, because ProcessAudio adds to this list and must not allocate; it stops
    // recording when the room is used up.
    positions.reserve(1000);
}

std::vector<EditorWindow::Control> TestWindow::GetControlsAt(std::int32_t x, std::int32_t) const {
    const auto& set = plugin.GetTransform().GetDSPSet();
    std::vector<Control> controls{{set.GetElement("First").get(), "Mode"},
                                  {set.GetElement("First").get(), "Level"}};
    // Here x is no coordinate but the number of controls wanted: 0 gives none, 1 gives Mode, and 2
    // or more give both. A negative x turns into a huge unsigned number and gives both, too.
    controls.resize(std::min(std::size_t(x), controls.size()));
    return controls;
}

void TestTransform::ProcessAudio(std::uint32_t frames, float* const* channels) {
    if (onChunk)
        onChunk();
    if (positions.size() < positions.capacity())
        positions.push_back(set.GetHost()->GetSamplePosition());
    // Both elements work in place on the same channels, so their gains multiply: 0.5 and 1 give
    // 0.5.
    for (std::size_t i = 0; i < 2; ++i)
        set.GetFixedElement(i)->Process(frames, channels);
}

} // namespace TestSupport
