#pragma once

#include "rq_core/util/Array.h"
#include "rq_core/util/Iterator.h"

#include <climits>
#include <memory>

namespace qel {

/// A list that grows. It owns its elements but not what they point to.
///
///     ArrayList<int> sizes;
///     sizes.add(12);
///     for (int const size : sizes)
///         std::printf("%d\n", size);
///
/// Adding and removing may move the elements, so keep no references to them.
template<typename T>
class ArrayList : public Object {
public:
    ArrayList() = default;
    explicit ArrayList(int capacity) { insureCapacity(capacity); }
    ArrayList(ArrayList const&) = delete;
    ArrayList& operator=(ArrayList const&) = delete;
    ~ArrayList() override { delete m_array; }

    /// Makes room: until the list has more than `capacity` elements, add() needs no memory and can't fail.
    void insureCapacity(int capacity)
    {
        // A single element fits exactly; longer lists keep one place more.
        long long const places = capacity > 1 ? capacity + 1LL : capacity;
        if (places > (m_array ? m_array->length() : 0))
            grow(places);
    }

    void add(T value)
    {
        insureCapacity(m_count + 1);
        *end() = std::move(value);
        ++m_count;
    }
    void insert(int i, T value);
    T get(int i) const { return begin()[checked(i, m_count, "ArrayList.get(): invalid parameter")]; }
    void put(int i, T value) { begin()[checked(i, m_count, "ArrayList.put(): invalid parameter")] = std::move(value); }
    T& operator[](int i) { return begin()[checked(i, m_count, "ArrayList[]: invalid parameter")]; }
    T const& operator[](int i) const { return begin()[checked(i, m_count, "ArrayList[]: invalid parameter")]; }
    /// Takes the element out and returns it; those behind it move up.
    T remove(int i);
    T last() const { return begin()[checked(m_count - 1, m_count, "ArrayList.last(): ArrayList is empty")]; }
    /// The first place of an equal element, or -1. Pointers are compared, not what they point to.
    int indexOf(T value) const;
    int size() const { return m_count; }
    /// Destroys the elements and keeps the storage.
    void clear()
    {
        if constexpr (!std::is_trivially_destructible_v<T>) {
            for (T& element : *this)
                element = T();
        }
        m_count = 0;
    }
    /// Gives back the room behind the last element.
    void trim();

    T* begin() { return m_array ? m_array->data() : nullptr; }
    T* end() { return begin() + m_count; }
    T const* begin() const { return m_array ? m_array->data() : nullptr; }
    T const* end() const { return begin() + m_count; }

private:
    void grow(long long places);
    static int checked(int i, int limit, char const* message)
    {
        if (i < 0 || i >= limit)
            throw Exception(ERR_OUT_OF_RANGE, message);
        return i;
    }

    Array<T>* m_array = nullptr;
    int m_count = 0;
};

/// Adds an object to a list whose user deletes the objects, such as an OwningList:
///
///     OwningList<String> names;
///     addOwned(names, std::make_unique<String>("Ann"));
///
/// If there is no memory, the object is deleted and the list stays as it was.
template<typename T>
void addOwned(ArrayList<T*>& list, std::unique_ptr<std::type_identity_t<T>> object)
{
    list.add(object.get());
    object.release();
}

/// Deletes what the elements point to and empties the list.
template<typename T>
void deleteArrayListContents(ArrayList<T*>& list)
{
    for (T* element : list)
        delete element;
    list.clear();
}

/// A list whose destructor deletes what the elements point to. clear(), remove() and put() don't: to empty the list call
/// deleteArrayListContents().
template<typename T>
class OwningList : public ArrayList<T*> {
public:
    ~OwningList() override { deleteArrayListContents(*this); }
};

template<typename T>
class ArrayListIterator : public Iterator<T> {
public:
    /// The list stays with the caller and must outlive the iterator.
    explicit ArrayListIterator(ArrayList<T> const& list)
        : m_list(&list)
    {
    }

    bool hasNext() override { return m_index < m_list->size(); }
    T next() override { return m_list->get(m_index++); }
    void reset() override { m_index = 0; }

private:
    ArrayList<T> const* m_list;
    int m_index = 0;
};

/// Doubles the storage up to 8,192 elements, then adds half of it each time: so elements are seldom moved.
template<typename T>
void ArrayList<T>::grow(long long places)
{
    if (places > INT_MAX)
        throw std::bad_alloc();
    long long length = m_array ? m_array->length() : 0;
    if (length == 0)
        length = places;
    while (length < places)
        length += length < 4096 ? length : std::max(length / 2, 4096LL);
    length = std::min<long long>(length, INT_MAX);
    auto* const array = m_array ? new Array<T>(std::move(*m_array), static_cast<int>(length)) : new Array<T>(static_cast<int>(length));
    delete std::exchange(m_array, array);
}

template<typename T>
void ArrayList<T>::trim()
{
    if (!m_array || m_array->length() <= m_count)
        return;
    auto* const array = new Array<T>(std::move(*m_array), m_count);
    delete std::exchange(m_array, array);
}

template<typename T>
void ArrayList<T>::insert(int i, T value)
{
    checked(i, m_count + 1, "ArrayList.insert(): invalid parameter");
    insureCapacity(m_count + 1);
    T* const place = begin() + i;
    std::move_backward(place, end(), end() + 1);
    *place = std::move(value);
    ++m_count;
}

template<typename T>
T ArrayList<T>::remove(int i)
{
    T* const place = begin() + checked(i, m_count, "ArrayList.remove(): invalid parameter");
    T value = std::move(*place);
    std::move(place + 1, end(), place);
    --m_count;
    return value;
}

template<typename T>
int ArrayList<T>::indexOf(T value) const
{
    T const* const place = std::find_if(begin(), end(), [&](T const& element) { return sameElement(element, value); });
    return place == end() ? -1 : static_cast<int>(place - begin());
}

}
