#pragma once

namespace qel {

class Object;
class String;

/// What every object can be asked.
class AbstractObject {
public:
    virtual ~AbstractObject() = default;
    virtual int hashCode() const = 0;
    virtual bool equals(Object const& other) const = 0;
    /// The text belongs to the object and holds until its next toString().
    virtual String const& toString() const = 0;
};

/// The root of the value classes: an object equals only itself, until a subclass says otherwise.
class Object : public virtual AbstractObject {
public:
    int hashCode() const override;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    /// The name of `object`'s class as the compiler writes it: "N3qel6StringE".
    virtual char const* className(Object const& object) const;
    virtual char const* className() const;

    /// The exclusive or of the bytes, four at a time. Texts take their hashCode() from it.
    static unsigned int hashdata(unsigned char const* data, unsigned int length);
    /// The hash of several values in their order. Other than with an exclusive or, two equal values don't cancel each other out.
    template<typename... Values>
    static unsigned int combinedHash(Values... values)
    {
        unsigned int hash = 0;
        ((hash = hash * 33 + static_cast<unsigned int>(values)), ...);
        return hash;
    }
};

/// The base of classes that put their text together when toString() is called. The object keeps this text, so only one thread at a time may
/// call its toString().
class Object2 : public virtual Object {
public:
    Object2() = default;
    /// The copy makes a text of its own.
    Object2(Object2 const&)
        : AbstractObject()
        , Object()
    {
    }
    Object2& operator=(Object2 const&) { return *this; }
    ~Object2() override;

    String const& toString() const override;

protected:
    /// The object's String, empty: toString() writes into it and returns it.
    String& getToStringBuf() const;

private:
    mutable String* m_text = nullptr;
};
static_assert(sizeof(Object2) == 16);

/// A second base for classes whose objects can be copied without knowing their class.
class Cloneable {
public:
    /// A new copy on the heap, owned by the caller.
    virtual Object* clone() const = 0;

protected:
    ~Cloneable() = default;
};

/// A second base for classes whose objects can be sorted, see Sort.h.
class Comparable {
public:
    /// Negative when this object sorts before `other`, positive when after it.
    virtual int compareTo(Comparable const& other) const = 0;

protected:
    ~Comparable() = default;
};

/// The object as a `T`, or null when it is none, as from a dynamic_cast. Code that is compiled without run-time types always gets null.
template<typename T>
T const* objectAs([[maybe_unused]] Object const& object)
{
#ifdef __cpp_rtti
    return dynamic_cast<T const*>(&object);
#else
    return nullptr;
#endif
}

}
