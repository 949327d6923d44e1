#pragma once

// The pages of the options. Each reads the settings it shows when it is made, and writes them when it is told to.

#include "platform/windows/PropertySheet.h"

#include <memory>

struct CheckOption {
    int box;
    const char16_t* setting;
};
struct NumberOption {
    int field; // its arrows have the next number
    const char16_t* setting;
    double least, most;
    double unit = 1;       // what the setting has for each 1 of the field: 60,000 milliseconds for a minute
    bool isWhole = true;   // else it may have decimals
    int onlyWithCheck = 0; // the box without which it does not count
};

class COptionsPage : public CPropertyPage {
public:
    virtual void SaveSettings();

protected:
    explicit COptionsPage(UINT templateId, std::initializer_list<CheckOption> checks = {},
                          std::initializer_list<NumberOption> numbers = {});
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void EnableNumbers(); // after a click on a box that some of them need

private:
    struct Check : CheckOption {
        bool isTicked;
    };
    struct Number : NumberOption {
        double value;

        void Exchange(CDataExchange* exchange);
    };

    std::vector<Check> m_checks;
    std::vector<Number> m_numbers;
};

using OptionsPages = std::vector<std::unique_ptr<COptionsPage>>;
OptionsPages CreateOptionsPages(); // in the order of their tabs

// Two of them stand in OptionsFilePages.cpp.
std::unique_ptr<COptionsPage> CreateFileTypesPage();
std::unique_ptr<COptionsPage> CreateFoldersPage();
