#pragma once

// Makes objects that are known only by the name of their class.

#include <memory>
#include <string>
#include <string_view>

class CPersist;

namespace Dynamic {

class CAbstractFactory {
public:
    virtual ~CAbstractFactory() = default;
    virtual CPersist* CreateObject() const = 0; // a new one, or null
};

template<class T>
class CFactory : public CAbstractFactory {
public:
    CPersist* CreateObject() const override { return new T; }
};

// Makes objects of a run-time class.
class CMFCFactory : public CAbstractFactory {
public:
    explicit CMFCFactory(std::string className) : m_className(std::move(className)) {}
    CPersist* CreateObject() const override; // null also for a class whose objects cannot be stored by reference

private:
    const std::string m_className;
};

// One for the whole process. It is filled while libraries load, and any thread may ask it.
class CFactoryMap {
public:
    static CFactoryMap* Instance();

    // Keeps the factory for ever. The first one of a name stays; it is answered.
    const CAbstractFactory* AddFactory(std::string_view name, std::unique_ptr<CAbstractFactory> factory);
    const CAbstractFactory* GetFactory(std::string_view name) const; // or null
    CPersist* CreateObject(std::string_view name) const;             // null when the name is unknown

private:
    CFactoryMap();
    struct Factories;
    const std::unique_ptr<Factories> m_factories;
};

} // namespace Dynamic
