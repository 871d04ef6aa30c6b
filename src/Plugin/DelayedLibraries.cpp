// Loads the libraries that only an editor needs when it first calls them: together they take as long as an
// instance.
#include <dlfcn.h>

#include <atomic>
#include <cstdint>
#include <cstring>
#include <stdexcept>

namespace {

struct DelayedFunction {
    std::int32_t distance; // in bytes from here to the address once it is known
    char library[1];       // then the function's name
};

} // namespace

extern "C" [[gnu::used, gnu::visibility("hidden")]] void*
PluginFindDelayedFunction(DelayedFunction* function) {
    const char* const name = function->library + std::strlen(function->library) + 1;
    void* const module = dlopen(function->library, RTLD_LAZY | RTLD_LOCAL | RTLD_NODELETE);
    void* const address = module ? dlsym(module, name) : nullptr;
    if (!address)
        throw std::runtime_error(dlerror());
    void* const place = reinterpret_cast<char*>(function) + function->distance;
    return *static_cast<std::atomic<void*>*>(place) = address;
}

// Comes here instead of the function, with a DelayedFunction in r11 and all its arguments, and goes on to it.
asm(R"(
.pushsection .text
PluginCallDelayedFunction:
    .cfi_startproc
    push %rbp
    .cfi_def_cfa_offset 16
    .cfi_offset %rbp, -16
    mov %rsp, %rbp
    .cfi_def_cfa_register %rbp
    sub $192, %rsp
    mov %rdi, (%rsp)
    mov %rsi, 8(%rsp)
    mov %rdx, 16(%rsp)
    mov %rcx, 24(%rsp)
    mov %r8, 32(%rsp)
    mov %r9, 40(%rsp)
    mov %rax, 48(%rsp)
    movaps %xmm0, 64(%rsp)
    movaps %xmm1, 80(%rsp)
    movaps %xmm2, 96(%rsp)
    movaps %xmm3, 112(%rsp)
    movaps %xmm4, 128(%rsp)
    movaps %xmm5, 144(%rsp)
    movaps %xmm6, 160(%rsp)
    movaps %xmm7, 176(%rsp)
    mov %r11, %rdi
    call PluginFindDelayedFunction
    mov %rax, %r11
    mov (%rsp), %rdi
    mov 8(%rsp), %rsi
    mov 16(%rsp), %rdx
    mov 24(%rsp), %rcx
    mov 32(%rsp), %r8
    mov 40(%rsp), %r9
    mov 48(%rsp), %rax
    movaps 64(%rsp), %xmm0
    movaps 80(%rsp), %xmm1
    movaps 96(%rsp), %xmm2
    movaps 112(%rsp), %xmm3
    movaps 128(%rsp), %xmm4
    movaps 144(%rsp), %xmm5
    movaps 160(%rsp), %xmm6
    movaps 176(%rsp), %xmm7
    leave
    .cfi_def_cfa %rsp, 8
    jmp *%r11
    .cfi_endproc
.popsection
)");

#define DELAYED_FUNCTION(library, name)                                                                      \
    asm(".pushsection .bss\n .balign 8\n 1: .zero 8\n .popsection\n"                                         \
        ".pushsection .rodata\n .balign 4\n 2: .long 1b - 2b\n .asciz \"" library "\", \"" name              \
        "\"\n .popsection\n"                                                                                 \
        ".pushsection .text\n .globl " name "\n .hidden " name "\n .type " name ", @function\n" name ":\n"   \
        "mov 1b(%rip), %r11\n test %r11, %r11\n jz 3f\n jmp *%r11\n"                                         \
        "3: lea 2b(%rip), %r11\n jmp PluginCallDelayedFunction\n .popsection");

#include "DelayedFunctions.inc"
