#pragma once

// The program's connection to the desktop. Made first of all by main(), on the thread that every visible window then
// belongs to, and kept until the end.

#include <memory>

class WindowSystem {
public:
    WindowSystem(int& argc, char** argv);
    ~WindowSystem();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};
