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
    /// The run-time name of `object`'s class.
    virtual char const* className(Object const& object) const;
    virtual char const* className() const;

    /// The hash under all strings; it depends on the bytes only, never on their address.
    static unsigned int hashdata(unsigned char const* data, unsigned int length);
    /// The hash of several values in their order. Equal ones don't cancel each other out, as they do with an exclusive or.
    template<typename... Values>
    static unsigned int combinedHash(Values... values)
    {
        unsigned int hash = 0;
        ((hash = hash * 33 + static_cast<unsigned int>(values)), ...);
        return hash;
    }
};

/// An object with a String of its own for its text form, made when it is first needed.
/// One thread at a time, even for const calls.
class Object2 : public virtual Object {
public:
    Object2() = default;
    /// A copy makes its own text.
    Object2(Object2 const&)
        : AbstractObject()
        , Object()
    {
    }
    Object2& operator=(Object2 const&) { return *this; }
    ~Object2() override;

    String const& toString() const override;

protected:
    /// The object's String, emptied: what toString() builds its text in.
    String& getToStringBuf() const;

private:
    mutable String* m_text = nullptr;
};
static_assert(sizeof(Object2) == 16);

/// A mix-in for deep copies. Never delete through it.
class Cloneable {
public:
    /// A new copy on the heap, owned by the caller.
    virtual Object* clone() const = 0;

protected:
    ~Cloneable() = default;
};

/// A mix-in for sorting. Never delete through it.
class Comparable {
public:
    /// Negative when this object sorts before `other`, positive when after it.
    virtual int compareTo(Comparable const& other) const = 0;

protected:
    ~Comparable() = default;
};

/// The object as a `T`, or null when it is none. For templates, which are also compiled where there are no run-time types: it is null
/// there.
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
