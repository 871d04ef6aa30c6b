// Asks the user one question for the plug-in, and ends with the answer.
#include "DialogHelper/Alert.h"
#include "DialogHelper/Channel.h"
#include "DialogHelper/FilePanel.h"

#include <cstdio>
#include <cstdlib>

int main(int argc, char* argv[]) {
    using namespace DialogHelper;
    gdk_set_allowed_backends("x11"); // where the host's window is
    if (!gtk_init_check(&argc, &argv)) {
        std::fputs("No display for a dialog\n", stderr);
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
