#pragma once

// A sound server of the test's own, with the devices that its modules make. From then on the process and its children
// use it.

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <thread>

class SoundServer {
public:
    // Two microphones that hear a tone, and a loudspeaker.
    static constexpr std::initializer_list<const char*> Microphones = {
        "module-null-sink sink_name=loudspeaker", "module-null-sink sink_name=voice",
        "module-sine sink=voice frequency=440",
        "module-remap-source source_name=one master=voice.monitor source_properties=device.description=Microphone",
        "module-remap-source source_name=two master=voice.monitor source_properties=device.description=Microphone"};

    explicit SoundServer(std::initializer_list<const char*> modules) {
        for (const char* const module : modules) {
            m_modules += std::string(" -L '") + module + '\'';
        }
        std::error_code ignored; // the server before may be removing its files
        std::filesystem::remove_all(m_folder, ignored);
        std::filesystem::create_directories(m_folder);
        std::filesystem::permissions(m_folder, std::filesystem::perms::owner_all);
        setenv("XDG_RUNTIME_DIR", m_folder.c_str(), 1);
        setenv("PULSE_SERVER", ("unix:" + m_folder + "/p.sock").c_str(), 1);
        Start();
    }
    ~SoundServer() { Stop(); }
    SoundServer(const SoundServer&) = delete;

    void Start() {
        std::filesystem::remove(m_folder + "/p.sock");
        Run("pulseaudio -n --daemonize=no --exit-idle-time=-1 --use-pid-file=no --disable-shm=yes "
            "-L 'module-native-protocol-unix auth-anonymous=1 socket=" +
            m_folder + "/p.sock'" + m_modules + " >" + m_folder + "/log 2>&1 & echo $! >" + m_folder + "/pid");
        for (int i = 0; i < 100 && !std::filesystem::exists(m_folder + "/p.sock"); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }
    void Stop() { Run("kill $(cat " + m_folder + "/pid)"); }

    static void Run(const std::string& command) { [[maybe_unused]] const int result = std::system(command.c_str()); }

private:
    const std::string m_folder = std::filesystem::current_path() / "sound";
    std::string m_modules;
};
