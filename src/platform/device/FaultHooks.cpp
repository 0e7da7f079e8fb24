#include "platform/device/FaultHooks.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <charconv>
#include <climits>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <memory>
#include <typeinfo>
#include <utility>

namespace {

std::vector<int> watched;
std::function<void(const FaultReport&)> handler;
char factsPath[PATH_MAX];  // not on the heap, which the fault may have overwritten
std::terminate_handler formerTerminate = nullptr;
std::atomic<bool (*)(void*)> memoryRescue{nullptr};

/// A report that can't be written in this time (the fault may have left a lock behind) is given up.
constexpr unsigned longestReport = 10;
constexpr size_t signalStack = 1 << 20;

std::string demangled(const char* name) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> readable(
        abi::__cxa_demangle(name, nullptr, nullptr, &status), std::free);
    return status == 0 && readable ? readable.get() : name;
}

/// "program(mangled+0x1f) [0x...]" with the name made readable.
std::string readableFrame(std::string frame) {
    const size_t open = frame.find('('), plus = frame.find('+', open);
    if (open == std::string::npos || plus == std::string::npos || plus == open + 1) return frame;
    return frame.replace(open + 1, plus - open - 1,
                         demangled(frame.substr(open + 1, plus - open - 1).c_str()));
}

void report(FaultReport fault) {
    alarm(longestReport);
    const auto tell = handler;
    removeFaultHandler();  // a fault in the report ends the process at once
    fault.callStack = callStackSymbols();
    if (tell) tell(fault);
    alarm(0);
}

void writeFacts(int signal) {
    const int file = open(factsPath, O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0) return;
    char number[12] = {};
    std::to_chars(number, number + sizeof number - 1, signal);
    const char* name = sigabbrev_np(signal);
    for (const char* text :
         std::initializer_list<const char*>{"SIG", name ? name : "", "\nSignal ", number, " was raised.\n"})
        if (write(file, text, std::strlen(text)) < 0) break;
    void* frames[128];
    backtrace_symbols_fd(frames, backtrace(frames, 128), file);
    close(file);
}

void SignalHandler(int signal, siginfo_t* cause, void*) {
    const bool isMemory = (signal == SIGBUS || signal == SIGSEGV) && cause->si_code > 0;
    alarm(longestReport);
    if (const auto rescue = memoryRescue.load(); isMemory && rescue && rescue(cause->si_addr))
        return void(alarm(0));
    writeFacts(signal);
    for (const int one : watched) std::signal(one, SIG_DFL);  // a second fault must not write over them
    const char* name = sigabbrev_np(signal);
    const std::string text = "Signal " + std::to_string(signal) + " was raised.";
    report({signal, name ? "SIG" + std::string(name) : "", text, {}});
    raise(signal);  // comes back with its default action once this handler returns
}

[[noreturn]] void HandleException() {
    FaultReport fault;
    if (const std::type_info* type = abi::__cxa_current_exception_type()) {
        fault.name = demangled(type->name());
        try {
            throw;
        } catch (const std::exception& exception) {
            fault.reason = exception.what();
        } catch (...) {
        }
    }
    report(fault);
    raise(SIGABRT);  // not abort(): a library of ours has its own, which ends otherwise
    _exit(128 + SIGABRT);
}

}  // namespace

std::vector<std::string> callStackSymbols() {
    void* frames[128];
    const int count = backtrace(frames, 128);
    const std::unique_ptr<char*, void (*)(void*)> names(backtrace_symbols(frames, count), std::free);
    std::vector<std::string> result;
    for (int i = 1; names && i < count; ++i) result.push_back(readableFrame(names.get()[i]));
    return result;
}

void InstallkestUncaughtkestExceptionHandler(const std::vector<int>& signals,
                                             std::function<void(const FaultReport&)> report,
                                             const std::string& factsFile) {
    removeFaultHandler();
    factsPath[factsFile.copy(factsPath, sizeof factsPath - 1)] = 0;
    handler = std::move(report);
    watched = signals;
    formerTerminate = std::set_terminate(HandleException);

    // An overflow of the main thread's stack needs another one to be reported on.
    static void* stack =
        mmap(nullptr, signalStack, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    stack_t alternate{};
    alternate.ss_sp = stack;
    alternate.ss_size = signalStack;
    if (stack != MAP_FAILED) sigaltstack(&alternate, nullptr);
    void* warmUp[1];
    backtrace(warmUp, 1);  // the first call allocates, which a fault handler had better not

    struct sigaction action {};
    action.sa_sigaction = SignalHandler;
    action.sa_flags = SA_ONSTACK | SA_SIGINFO;
    for (const int signal : watched) sigaction(signal, &action, nullptr);
}

void setMemoryRescue(bool (*rescue)(void* address)) {
    memoryRescue = rescue;
}

void removeFaultHandler() {
    for (const int signal : watched) std::signal(signal, SIG_DFL);
    watched.clear();
    handler = nullptr;
    if (formerTerminate) std::set_terminate(std::exchange(formerTerminate, nullptr));
}
