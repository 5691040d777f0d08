#pragma once

#include "TaggedLibrary.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <map>

namespace fennik
{

/** The rows of the preset table: the presets that have the searched text in one of their columns, and all of the chosen tags.

    They come from one or several trees. Each can have a row of its own above its presets, which folds them away.
*/
class PresetTableModel : public juce::TableListBoxModel
{
public:
    enum Column
    {
        icon = 1,
        name,
        tags,
        category,
        manufacturer
    };

    void addGroup (const juce::ValueTree& presets, bool hasHeader);

    /** These tell whether anything has changed. */
    bool setSearchText (const juce::String&);
    bool setSelectedTags (const juce::StringArray&);

    /** Lets these stay, whatever becomes of their texts, until another text or other tags are asked for. */
    void keep (std::vector<juce::ValueTree> presets)    { kept = std::move (presets); }

    /** Looks through all trees again. */
    void refilter();

    /** Invalid for a group's header. */
    juce::ValueTree getItemForRow (int row) const;

    /** -1 when the preset isn't shown. */
    int getRowOf (const juce::ValueTree& preset) const;

    static juce::String getTagText (const juce::ValueTree& preset);

    std::function<void()> onSelection, onNewRows; ///< sorted or folded by the user
    std::function<void (const juce::File&)> onChoice; ///< by a double click or the Return key

    int getNumRows() override    { return (int) rows.size(); }
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool isSelected) override;
    void cellClicked (int row, int column, const juce::MouseEvent&) override;
    void cellDoubleClicked (int row, int column, const juce::MouseEvent&) override    { choose (row); }
    void returnKeyPressed (int row) override    { choose (row); }
    void selectedRowsChanged (int) override    { onSelection(); }
    void sortOrderChanged (int column, bool isForwards) override;
    int getColumnAutoSizeWidth (int column) override;

private:
    struct Group
    {
        juce::ValueTree presets;
        bool hasHeader, isExpanded = true;
    };

    struct Row
    {
        std::size_t group;
        juce::ValueTree preset;
    };

    bool startAnew();
    bool isWanted (const juce::ValueTree& preset) const;
    void sort (std::vector<juce::ValueTree>&) const;
    void choose (int row) const;
    static juce::String getText (const juce::ValueTree& preset, int column);

    std::vector<Group> groups;
    std::vector<Row> rows;
    std::vector<juce::ValueTree> kept;
    juce::String searchText;
    juce::StringArray selectedTags;
    int sortColumn = 0;
    bool isSortedForwards = true;
    std::map<std::pair<juce::String, bool>, std::unique_ptr<juce::Drawable>> pictures; ///< by category, and for selected rows
    const juce::Font font { 13.0f };
};

} // namespace fennik
