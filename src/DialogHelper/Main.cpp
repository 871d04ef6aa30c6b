// Asks the user one question for the plug-in, and exits after the answer.
#include "DialogHelper/Alert.h"
#include "DialogHelper/Channel.h"
#include "DialogHelper/FilePanel.h"

#include <fontconfig/fontconfig.h>

#include <cstdio>
#include <cstdlib>

namespace {

// Without fonts, texts have no size that GTK could make a window for.
bool HasFonts() {
    const FcFontSet* const fonts = FcConfigGetFonts(nullptr, FcSetSystem);
    return fonts && fonts->nfont > 0;
}

} // namespace

int main(int argc, char* argv[]) {
    using namespace DialogHelper;
    gdk_set_allowed_backends("x11"); // where the host's window is
    if (!gtk_init_check(&argc, &argv) || !HasFonts()) {
        std::fputs("No display or no font for a dialog\n", stderr);
        return EXIT_FAILURE;
    }
    const auto question = Channel::ReadQuestion();
    Channel::QuitWithPlugin();
    try {
        if (question.contains("alert"))
            ShowAlert(question.at("alert"));
        else if (question.contains("panel"))
            FilePanel(question.at("panel")).Run();
    } catch (const nlohmann::json::exception& exception) {
        std::fprintf(stderr, "A dialog can't be shown: %s\n", exception.what());
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
}
