#pragma once

#include <array>
#include <cassert>
#include <cstddef>
#include <initializer_list>

namespace fennik
{

/** A list with room for a fixed number of items in itself: the audio thread may make it and change its size. */
template <typename Item, std::size_t capacity>
class InlineList
{
public:
    explicit InlineList (std::size_t number = 0) { resize (number); }
    InlineList (std::initializer_list<Item> list) { for (auto& item : list) push_back (item); }

    std::size_t size() const noexcept                          { return count; }
    bool empty() const noexcept                                { return count == 0; }

    Item& operator[] (std::size_t index) noexcept              { return items[index]; }
    const Item& operator[] (std::size_t index) const noexcept  { return items[index]; }

    Item* begin() noexcept                                     { return items.data(); }
    Item* end() noexcept                                       { return items.data() + count; }
    const Item* begin() const noexcept                         { return items.data(); }
    const Item* end() const noexcept                           { return items.data() + count; }

    /** New items are as their type makes them. */
    void resize (std::size_t newCount) noexcept
    {
        assert (newCount <= capacity);

        for (; count < newCount; ++count)
            items[count] = Item();

        count = newCount;
    }

    void push_back (const Item& item) noexcept
    {
        assert (count < capacity);
        items[count++] = item;
    }

    void clear() noexcept                                      { count = 0; }

private:
    std::array<Item, capacity> items;
    std::size_t count = 0;
};

} // namespace fennik
