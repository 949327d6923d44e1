#pragma once

// The fills and transparencies that are offered as swatches. Each user has a file of every table.

#include "platform/kernel/Persist.h"
#include "ui/fills/Gradients.h"

class FillTable : public CPersist {
public:
    using Fills = std::vector<Cloned<OrvanGDI::CFill>>;

    FillTable(const char16_t* name, Fills (*makeDefaults)()) : m_name(name), m_makeDefaults(makeDefaults) {}

    int GetCount() const { return static_cast<int>(m_fills.size()); }
    const OrvanGDI::CFill& GetAt(int index) const { return *m_fills.at(static_cast<std::size_t>(index)); }
    int IndexOf(const OrvanGDI::CFill& fill) const; // the first equal one, or -1
    void Add(const OrvanGDI::CFill& fill) { m_fills.emplace_back(fill); }
    void RemoveAt(int index);

    void SetDefaults() { m_fills = m_makeDefaults ? m_makeDefaults() : Fills(); }
    void Load(); // without a file that can be read, it gets its defaults, and a file of them
    void Save() const;
    void Serialize(CArchive& archive) override;

private:
    const char16_t* const m_name; // of its file
    Fills (*const m_makeDefaults)();
    Fills m_fills;
};

// The program's tables.
class FillTableManager {
public:
    static FillTableManager& Instance();

    FillTable& GetSolidTable() { return m_solid; }
    FillTable& GetTable(GradientType type) { return m_gradients[static_cast<int>(type)]; }
    FillTable& GetTransparencyTable() { return m_transparencies; } // gradients of all types

    void Load();
    void Save();

private:
    FillTableManager();
    void ForEach(auto operation);

    FillTable m_solid, m_gradients[3], m_transparencies;
};
