#include "VyxBase/Util/DynamicLibrary.h"

#include "VyxBase/Util/Folder.h"

#include <dlfcn.h>

namespace Util {

namespace {

// "Name.bundle" holds "Contents/Linux/Name.so".
FilePath GetModulePath(const FilePath& bundle) {
    const String name = bundle.GetLastComponent();
    const std::string_view stem = name.GetView().substr(0, name.GetView().rfind('.'));
    return FilePath::Combine(FilePath::AsFolderPath(bundle), "Contents/Linux/" + String(stem) + ".so");
}

} // namespace

bool DynamicLibrary::Open() {
    if (!open && !path.IsEmpty())
        open = kind == Kind::Bundle ? Folder::Exists(path) : LoadModule();
    return open;
}

bool DynamicLibrary::LoadModule() {
    const FilePath file = kind == Kind::Bundle ? GetModulePath(path) : path;
    if (!module)
        module = dlopen(file.ToPortableNoTrailingSlash().GetCString(), RTLD_LAZY | RTLD_LOCAL);
    return module != nullptr;
}

void* DynamicLibrary::GetSymbol(const String& name) {
    return open && LoadModule() ? dlsym(module, name.GetCString()) : nullptr;
}

void DynamicLibrary::Close() {
    if (module)
        dlclose(std::exchange(module, nullptr));
    open = false;
}

} // namespace Util
