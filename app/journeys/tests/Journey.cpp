#include "app/journeys/tests/Journey.h"

#include "platform/devices/tests/DiscImage.h"
#include "platform/media/tests/SoundServer.h"

#include <chrono>
#include <fstream>
#include <sstream>
#include <thread>

using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

constexpr auto BetweenLooks = 25ms;

// Long, since a machine may be very busy.
std::chrono::seconds LongestWait() {
    const char* const seconds = std::getenv("JOURNEY_PATIENCE");
    return std::chrono::seconds(seconds ? std::atoi(seconds) : 90);
}

fs::path MakeEmptyFolder() {
    const fs::path folder = fs::absolute(testing::UnitTest::GetInstance()->current_test_info()->name());
    fs::remove_all(folder);
    for (const char* name : {"files", "runtime", "config/Orvan"}) {
        fs::create_directories(folder / name);
    }
    fs::permissions(folder / "runtime", fs::perms::owner_all);
    return folder;
}

// Nothing of the desktop around the test reaches the program: no settings, no sound, no session.
Process::Words OwnEnvironment(const std::string& folder, const std::string& display) {
    return {"DISPLAY=" + display,
            "QT_QPA_PLATFORM=xcb",
            "LC_ALL=C.UTF-8",
            "HOME=" + folder + "/files",
            "XDG_CONFIG_HOME=" + folder + "/config",
            "XDG_CACHE_HOME=" + folder + "/cache",
            "XDG_DATA_HOME=" + folder + "/data",
            "XDG_RUNTIME_DIR=" + folder + "/runtime",
            "DBUS_SESSION_BUS_ADDRESS=disabled:",
            "PULSE_SERVER=unix:/nowhere",
            "ALSA_CONFIG_PATH=/dev/null",
            "SESSION_MANAGER",
            "WAYLAND_DISPLAY"};
}

std::string Text(CPoint point) {
    return std::to_string(point.x) + ' ' + std::to_string(point.y);
}

std::string Text(Colour colour) {
    char text[16];
    std::snprintf(text, sizeof text, "0x%02X%02X%02X", colour.red, colour.green, colour.blue);
    return text;
}

} // namespace

Journey::Journey(CSize screenSize, int scale)
    : m_folder(MakeEmptyFolder()), m_screen(m_folder, screenSize), m_scale(scale),
      m_environment(OwnEnvironment(m_folder, m_screen.GetDisplay())) {
    m_environment.push_back("QT_SCALE_FACTOR=" + std::to_string(scale));
}

void Journey::TearDown() {
    if (HasFailure()) {
        m_screen.SavePicture(m_folder.string() + ".png");
    }
}

// --- Files -----------------------------------------------------------------------------------------------------------
Journey::Path Journey::MakeClip(const std::string& name, const std::vector<Colour>& colours, double secondsEach) const {
    std::string graph, parts;
    for (std::size_t i = 0; i < colours.size(); ++i) {
        const std::string label = "[c" + std::to_string(i) + ']';
        graph += "color=" + Text(colours[i]) + ":s=320x240:r=25:d=" + std::to_string(secondsEach) + label + ';';
        parts += label;
    }
    graph += parts + "concat=n=" + std::to_string(colours.size()) +
             ";sine=r=48000:d=" + std::to_string(secondsEach * static_cast<double>(colours.size()));
    Run({"ffmpeg", "-nostdin", "-v", "error", "-filter_complex", graph, "-pix_fmt", "yuv420p", "-c:v", "mpeg4", "-g",
         "12", File(name)});
    return File(name);
}

void Journey::SetSettings(const std::vector<std::pair<std::string, std::int64_t>>& settings) const {
    std::ofstream file(m_folder / "config/Orvan/Settings");
    file << "Settings 1\n"
         << R"([Software\\Orvan\\Kestrava\\2.0\\Attributes])"
         << "\n\"VideoTypes\" = \"mp4\"\n\"Storyboard Mode\" = 0\n";
    for (const auto& [name, value] : settings) {
        file << '"' << name << "\" = " << value << '\n';
    }
}

std::string Journey::GetSettings() const {
    std::ostringstream text;
    text << std::ifstream(m_folder / "config/Orvan/Settings").rdbuf();
    return text.str();
}

std::string Journey::Run(const Process::Words& command) const {
    return Process(command, m_environment).ReadAll();
}

void Journey::ConnectDevices() {
    const std::string socket = m_folder / "runtime/p.sock";
    Process::Words command{"pulseaudio",
                           "-n",
                           "--daemonize=no",
                           "--exit-idle-time=-1",
                           "--use-pid-file=no",
                           "--disable-shm=yes",
                           "-Lmodule-native-protocol-unix auth-anonymous=1 socket=" + socket};
    for (const std::string module : SoundServer::Microphones) {
        command.push_back("-L" + module);
    }
    m_soundServer = std::make_unique<Process>(command, m_environment, Process::Hidden);
    m_environment.push_back("PULSE_SERVER=unix:" + socket);
    m_environment.push_back("GST_PLUGIN_PATH=" + BuiltProgram("test-devices").string());
    m_environment.push_back("AUDIO_DISC=" + MakeDiscImage(m_folder).string());
    WaitForFile(socket);
}

// --- The program -----------------------------------------------------------------------------------------------------
Journey::Path Journey::BuiltProgram(const std::string& name) {
    return fs::read_symlink("/proc/self/exe").replace_filename(name);
}

void Journey::Start(const Process::Words& arguments) {
    if (!showsHowTo) {
        CloseHowTo();
        if (GetSettings().empty()) {
            SetSettings({});
        }
    }
    Process::Words command{BuiltProgram("Kestrava")};
    command.insert(command.end(), arguments.begin(), arguments.end());
    m_program = std::make_unique<Process>(command, m_environment);
}

CRect Journey::StartEmpty() {
    Start();
    WaitForWindow("Welcome");
    Key("Return");
    return WaitForWindow("Untitled");
}

void Journey::StartAgain(const Path& film) const {
    Run({BuiltProgram("Kestrava"), film});
}

int Journey::WaitForExit() {
    WaitUntil("the program's end", [&] {
        if (GetTitle() == "Kestrava") { // on a busy machine it still writes waveforms, and asks whether to stop that
            Key("Return");
        }
        return m_program->GetExitCode().has_value();
    });
    return *std::exchange(m_program, nullptr)->GetExitCode();
}

// --- Input -----------------------------------------------------------------------------------------------------------
std::string Journey::Xdotool(const std::string& words) const {
    Process::Words command{"xdotool"};
    std::istringstream stream(words);
    for (std::string word; stream >> word;) {
        command.push_back(word);
    }
    std::string output = Process(command, m_environment, Process::Hidden).ReadAll(); // often no window is active
    output.erase(output.find_last_not_of('\n') + 1);
    return output;
}

void Journey::Type(const std::string& text) const {
    Run({"xdotool", "type", "--delay", "1", "--", text});
}

void Journey::ChooseFile(const std::string& dialogTitle, const Path& file) {
    WaitForWindow(dialogTitle);
    Key("ctrl+a");
    Type(file);
    Key("Return");
    WaitUntil("a window after " + dialogTitle, [&] { // until then keys are lost
        const std::string title = GetTitle();
        return !title.empty() && title != dialogTitle;
    });
}

void Journey::Move(CPoint to) const {
    Xdotool("mousemove " + Text(to));
}

void Journey::Click(CPoint at, Button button) const {
    Xdotool("mousemove " + Text(at) + " click " + std::to_string(button));
}

void Journey::DoubleClick(CPoint at) const {
    // Faster than a hand the window manager sometimes keeps the second click.
    Xdotool("mousemove " + Text(at) + " click --repeat 2 --delay 50 1");
}

void Journey::Glide(CPoint from, CPoint to) const {
    constexpr int Steps = 8;
    std::string moves;
    for (int i = 1; i <= Steps; ++i) {
        const CPoint at(from.x + (to.x - from.x) * i / Steps, from.y + (to.y - from.y) * i / Steps);
        moves += " mousemove " + Text(at) + " sleep 0.01";
    }
    Xdotool(moves);
}

void Journey::Drag(CPoint from, CPoint to) const {
    Move(from);
    Press();
    Glide(from, to);
    Release();
}

void Journey::DropFromDesktop(const std::vector<Path>& files, CPoint at) {
    Process::Words command{BuiltProgram("journey-file-manager")};
    command.insert(command.end(), files.begin(), files.end());
    m_fileManager = std::make_unique<Process>(command, m_environment);
    const CPoint grip(10, 10);
    WaitForColour(grip, Magenta);
    Move(grip);
    Press();
    ASSERT_EQ(m_fileManager->ReadLine(), "dragging");
    int wobble = 0; // as a hand does, until the pointer shows that the files are welcome
    WaitUntil("a window that takes the files", [&] {
        Move(at + CPoint(++wobble % 2, 0));
        return !m_screen.GetPixel(grip).IsNear(Magenta);
    });
    Release();
}

// --- Looking and waiting ---------------------------------------------------------------------------------------------
std::string Journey::GetTitle() const {
    return Xdotool("getwindowfocus getwindowname");
}

// Asked of the window's geometry, xdotool counts the desktop's frame twice.
CRect Journey::GetWindowRect() const {
    const std::string facts = Run({"xwininfo", "-id", Xdotool("getwindowfocus")});
    const auto number = [&](const std::string& name) {
        const std::size_t at = facts.find(name);
        return at == facts.npos ? 0 : std::stoi(facts.substr(at + name.size()));
    };
    return {CPoint(number("Absolute upper-left X:"), number("Absolute upper-left Y:")),
            CSize(number("Width:"), number("Height:"))};
}

CRect Journey::PreviewArea() const {
    const CRect all = m_screen.GetRect();
    return {0, 0, all.right - 630 * m_scale, all.bottom * 11 / 20}; // beside two columns of panes
}

CRect Journey::TimelineArea() const {
    const CRect all = m_screen.GetRect();
    return {0, all.bottom * 12 / 20, all.right, all.bottom};
}

void Journey::WaitUntil(const std::string& what, const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + LongestWait();
    for (;; std::this_thread::sleep_for(BetweenLooks)) {
        const std::optional<int> exitCode = m_program ? m_program->GetExitCode() : std::nullopt;
        if (condition()) {
            return;
        }
        if (exitCode) {
            throw std::runtime_error("the program ended with " + std::to_string(*exitCode) + " before " + what);
        }
        if (std::chrono::steady_clock::now() > end) {
            throw std::runtime_error("waited in vain for " + what + "; the window is '" + GetTitle() + "'");
        }
    }
}

CRect Journey::WaitForWindow(const std::string& title) {
    WaitUntil("the window '" + title + "'", [&] { return GetTitle() == title; });
    return GetWindowRect();
}

void Journey::WaitForColour(CPoint point, Colour colour) {
    WaitUntil(Text(colour) + " at " + Text(point), [&] { return m_screen.GetPixel(point).IsNear(colour); });
}

CRect Journey::WaitForPatch(Colour colour, const CRect& within) {
    CRect patch;
    WaitUntil("a patch of " + Text(colour), [&] { // seen twice: not while it is being drawn
        const CRect before = std::exchange(patch, m_screen.FindPatch(colour, within));
        return !patch.IsRectEmpty() && patch == before;
    });
    return patch;
}

CRect Journey::WaitForPicture(Colour colour) {
    CRect picture;
    WaitUntil("a picture of " + Text(colour), [&] { // 4:3, as all clips here are; tiny until the panes have their size
        picture = m_screen.FindPatch(colour, PreviewArea());
        return picture.Height() > PreviewArea().Height() / 2 &&
               std::abs(picture.Width() * 3 - picture.Height() * 4) < 32 * m_scale;
    });
    return picture;
}

void Journey::WaitForNoPatch(Colour colour, const CRect& within) {
    WaitUntil("the end of " + Text(colour), [&] { return m_screen.FindPatch(colour, within).IsRectEmpty(); });
}

void Journey::WaitForFile(const Path& file) {
    WaitUntil(file, [&] { return fs::exists(file); });
}

void Journey::WaitForChange(const CRect& part, const std::function<void()>& action) {
    std::size_t before = 0;
    int alike = 0;
    WaitUntil("rest near " + Text(part.CenterPoint()), [&] { // else what was still being drawn counts as the change
        const std::size_t now = m_screen.GetHash(part);
        alike = std::exchange(before, now) == now ? alike + 1 : 0;
        return alike == 12;
    });
    action();
    WaitUntil("a change near " + Text(part.CenterPoint()), [&] { return m_screen.GetHash(part) != before; });
}
