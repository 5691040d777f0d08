#include "PresetTableModel.h"

#include "IconPathLibrary.h"
#include "instrument/common/Identifiers.h"

namespace fennik
{

static juce::Identifier getProperty (int column)
{
    switch (column)
    {
        case PresetTableModel::tags:         return PresetIdentifiers::tags;
        case PresetTableModel::category:     return PresetIdentifiers::category;
        case PresetTableModel::manufacturer: return PresetIdentifiers::manufacturer;
        default:                             return PresetIdentifiers::name;
    }
}

juce::String PresetTableModel::getTagText (const juce::ValueTree& preset)
{
    return preset[PresetIdentifiers::tags].toString().replace ("_", " ").replace ("|", ", ");
}

juce::String PresetTableModel::getText (const juce::ValueTree& preset, int column)
{
    return column == tags ? getTagText (preset) : preset[getProperty (column)].toString();
}

//==============================================================================
bool PresetTableModel::setSearchText (const juce::String& text)
{
    const auto isNew = std::exchange (searchText, text) != text;

    if (isNew)
        refilter();

    return isNew;
}

bool PresetTableModel::setSelectedTags (const juce::StringArray& newTags)
{
    const auto isNew = std::exchange (selectedTags, newTags) != newTags;

    if (isNew)
        refilter();

    return isNew;
}

bool PresetTableModel::isWanted (const juce::ValueTree& preset) const
{
    const auto hasText = [&] (int column) { return getText (preset, column).containsIgnoreCase (searchText); };

    if (searchText.isNotEmpty() && ! hasText (name) && ! hasText (tags) && ! hasText (category) && ! hasText (manufacturer))
        return false;

    if (selectedTags.isEmpty())
        return true;

    const auto own = PresetLibrary::getTagsOf (preset);
    return std::all_of (selectedTags.begin(), selectedTags.end(), [&] (auto& tag) { return own.contains (tag); });
}

void PresetTableModel::refilter()
{
    rows.clear();

    for (const auto& preset : presets)
        if (isWanted (preset))
            rows.push_back (preset);

    sort();
}

void PresetTableModel::sort()
{
    if (sortColumn == 0)
        return;

    const auto column = sortColumn == icon ? (int) name : sortColumn;
    std::vector<std::pair<juce::String, juce::ValueTree>> sorted;
    sorted.reserve (rows.size());

    for (auto& row : rows)
        sorted.emplace_back (getText (row, column), row);

    std::stable_sort (sorted.begin(), sorted.end(), [this] (auto& a, auto& b)
    {
        const auto order = a.first.compareNatural (b.first);
        return isSortedForwards ? order < 0 : order > 0;
    });

    std::transform (sorted.begin(), sorted.end(), rows.begin(), [] (auto& entry) { return entry.second; });
}

void PresetTableModel::sortOrderChanged (int column, bool isForwards)
{
    sortColumn = column;
    isSortedForwards = isForwards;

    // Without a column, the library's own order comes back.
    refilter();
    onSort();
}

juce::ValueTree PresetTableModel::getItemForRow (int row) const
{
    return juce::isPositiveAndBelow (row, (int) rows.size()) ? rows[(size_t) row] : juce::ValueTree();
}

int PresetTableModel::getRowOf (const juce::ValueTree& preset) const
{
    const auto row = std::find (rows.begin(), rows.end(), preset);
    return row != rows.end() ? (int) (row - rows.begin()) : -1;
}

void PresetTableModel::choose (int row) const
{
    const auto path = getItemForRow (row)[PresetIdentifiers::path].toString();

    if (juce::File::isAbsolutePath (path) && juce::File (path).existsAsFile())
        onChoice (juce::File (path));
}

//==============================================================================
void PresetTableModel::paintRowBackground (juce::Graphics& g, int, int, int, bool isSelected)
{
    if (isSelected)
        g.fillAll (juce::LookAndFeel::getDefaultLookAndFeel().findColour (juce::TreeView::selectedItemBackgroundColourId));
}

void PresetTableModel::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool isSelected)
{
    const auto area = juce::Rectangle<int> (width, height).reduced (2);

    if (column == icon)
    {
        static const auto cog = IconPathLibrary().getPath ("cogshape");
        g.setColour (juce::Colours::grey);
        g.fillPath (cog, cog.getTransformToScaleToFit (area.withWidth (area.getHeight()).toFloat(), true));
        return;
    }

    const auto& look = juce::LookAndFeel::getDefaultLookAndFeel();
    const auto isBright = look.findColour (juce::TreeView::selectedItemBackgroundColourId).getPerceivedBrightness() >= 0.6f;
    g.setColour (isSelected ? (isBright ? juce::Colours::black : juce::Colours::white).withAlpha (0.8f) : look.findColour (juce::ListBox::textColourId));
    g.setFont (font);
    g.drawText (getText (getItemForRow (row), column), area, juce::Justification::centredLeft, true);
}

int PresetTableModel::getColumnAutoSizeWidth (int column)
{
    if (column == icon)
        return 0;

    int widest = 0;

    for (auto& row : rows)
        widest = std::max (widest, font.getStringWidth (getText (row, column)));

    return widest + 8;
}

} // namespace fennik
