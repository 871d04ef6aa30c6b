// Asks the user for files and folders.
#pragma once

#include "VyxBase/Util/FilePath.h"

#include <functional>
#include <vector>

namespace UI::Native {

// All return when the user has answered, with a null path for cancelled. A parent is a native view whose
// window the dialog belongs to, or null. Functions are called while the dialog is open.
// [main thread, in an item of the run loop]

struct SaveFileDialogOptions {
    FilePath folder{}; // shown first
    String defaultName{};
    String filter{}; // such as "*.preset;*.txt"; empty allows every name
    String title{};
    void* parent = nullptr;

    // With it the user chooses between WAVE and AIFF in place of the filter, and a button calls it.
    std::function<void(void* parent)> outputOptions{};
    unsigned formatIndex = 0;
    unsigned* chosenFormat = nullptr;
};

FilePath ShowSaveFileDialog(const SaveFileDialogOptions& options);

struct FileDialogCheckBox {
    String label{};
    bool ticked = false;
    bool enabled = true;
    std::function<void(bool ticked)> clicked{};
};

struct OpenFileDialogOptions {
    FilePath folder{}; // shown first
    String defaultName{};
    String extensions{}; // allowed ones, one per line; an empty line allows files without one
    String title{};
    void* parent = nullptr;
    std::vector<FileDialogCheckBox> checkBoxes{};
    std::vector<FilePath>* allSelected = nullptr; // with it, several files can be chosen
    std::function<void(const String& path)> selectionChanged{};
};

FilePath ShowOpenFileDialog(const OpenFileDialogOptions& options);

// Returns the path in folder form.
FilePath ChooseFolder(const FilePath& initialFolder, const String& title = {}, void* parent = nullptr);

} // namespace UI::Native
