/*
 * Turns groups of presets into the flat rows of a table. New tags, a new search text, another sort
 * order and an opened or closed group lead to refilter(), which builds the rows from scratch, so a
 * row number means nothing afterwards. A row without a valid preset is the header of its group.
 * Sorting and header clicks report the new rows through onNewRows, which must be set by then;
 * after the other changes, the caller has to show them itself.
 */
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

// Tags are stored with "|" between them and "_" for a space: "Bright_Pad|Warm" is shown as "Bright
// Pad, Warm".
juce::String PresetTableModel::getTagText (const juce::ValueTree& preset)
{
    return preset[PresetIdentifiers::tags].toString().replace ("_", " ").replace ("|", ", ");
}

juce::String PresetTableModel::getText (const juce::ValueTree& preset, int column)
{
    return column == tags ? getTagText (preset) : preset[getProperty (column)].toString();
}

void PresetTableModel::addGroup (const juce::ValueTree& presets, bool hasHeader)
{
    groups.push_back ({ presets, hasHeader });
    refilter();
}

//==============================================================================
bool PresetTableModel::setSearchText (const juce::String& text)
{
    // exchange() hands back the old text, so the new one is already in place when startAnew()
    // filters. The same text again gives false and leaves the rows alone.
    return std::exchange (searchText, text) != text && startAnew();
}

bool PresetTableModel::setSelectedTags (const juce::StringArray& newTags)
{
    return std::exchange (selectedTags, newTags) != newTags && startAnew();
}

bool PresetTableModel::startAnew()
{
    kept.clear();
    refilter();
    return true;
}

// Kept presets pass whatever the filter says. Others need the search text in at least one of four
// columns and must have all of the chosen tags, not just one.
bool PresetTableModel::isWanted (const juce::ValueTree& preset) const
{
    if (std::find (kept.begin(), kept.end(), preset) != kept.end())
        return true;

    // Tags are found as they are shown and as they are stored.
    const auto hasText = [&] (int column)
    {
        return getText (preset, column).containsIgnoreCase (searchText) || preset[getProperty (column)].toString().containsIgnoreCase (searchText);
    };

    if (searchText.isNotEmpty() && ! hasText (name) && ! hasText (tags) && ! hasText (category) && ! hasText (manufacturer))
        return false;

    if (selectedTags.isEmpty())
        return true;

    const auto own = TaggedLibrary::getTagsOf (preset);
    return std::all_of (selectedTags.begin(), selectedTags.end(), [&] (auto& tag) { return own.contains (tag); });
}

void PresetTableModel::refilter()
{
    rows.clear();

    for (std::size_t i = 0; i < groups.size(); ++i)
    {
        std::vector<juce::ValueTree> wanted;
        std::copy_if (groups[i].presets.begin(), groups[i].presets.end(), std::back_inserter (wanted), [this] (auto preset) { return isWanted (preset); });

        // A closed group keeps its header, or it could not be opened again; a group with nothing
        // wanted has none. Three wanted presets make four rows when open and one when closed.
        if (groups[i].hasHeader && ! wanted.empty())
            rows.push_back ({ i, {} });

        if (! groups[i].isExpanded)
            continue;

        sort (wanted);

        for (auto& preset : wanted)
            rows.push_back ({ i, preset });
    }
}

/** Without a column, the library's own order stays. */
void PresetTableModel::sort (std::vector<juce::ValueTree>& presets) const
{
    if (sortColumn == 0)
        return;

    const auto column = sortColumn == icon ? (int) name : sortColumn;
    std::vector<std::pair<juce::String, juce::ValueTree>> sorted;
    sorted.reserve (presets.size());

    for (auto& preset : presets)
        sorted.emplace_back (getText (preset, column), preset);

    // Presets with equal texts keep the library's order in both directions, as each direction has
    // its own strict comparison. Numbers count by value: "Pad 2" comes before "Pad 10".
    std::stable_sort (sorted.begin(), sorted.end(), [this] (auto& a, auto& b)
    {
        const auto order = a.first.compareNatural (b.first);
        return isSortedForwards ? order < 0 : order > 0;
    });

    std::transform (sorted.begin(), sorted.end(), presets.begin(), [] (auto& entry) { return entry.second; });
}

void PresetTableModel::sortOrderChanged (int column, bool isForwards)
{
    sortColumn = column;
    isSortedForwards = isForwards;
    refilter();
    onNewRows();
}

juce::ValueTree PresetTableModel::getItemForRow (int row) const
{
    // Headers and rows out of range both give an invalid tree, so callers need just one test.
    return juce::isPositiveAndBelow (row, (int) rows.size()) ? rows[(size_t) row].preset : juce::ValueTree();
}

int PresetTableModel::getRowOf (const juce::ValueTree& preset) const
{
    const auto row = std::find_if (rows.begin(), rows.end(), [&] (auto& candidate) { return candidate.preset == preset; });
    // Two invalid trees are equal, so without the isValid() test an invalid preset would be found
    // at the first header.
    return preset.isValid() && row != rows.end() ? (int) (row - rows.begin()) : -1;
}

void PresetTableModel::choose (int row) const
{
    const auto path = getItemForRow (row)[PresetIdentifiers::path].toString();

    // A header has no path, so choosing it does nothing, nor does choosing a file that has gone.
    // The path is tested first because juce::File wants absolute ones.
    if (juce::File::isAbsolutePath (path) && juce::File (path).existsAsFile())
        onChoice (juce::File (path));
}

//==============================================================================
void PresetTableModel::cellClicked (int row, int, const juce::MouseEvent& event)
{
    // Only the square at the left end of a header opens or closes its group: in a row 22 high, x
    // from 0 to 21. paintRowBackground() draws the box there.
    if (! juce::isPositiveAndBelow (row, (int) rows.size()) || getItemForRow (row).isValid() || event.x >= event.eventComponent->getHeight())
        return;

    auto& group = groups[rows[(size_t) row].group];
    group.isExpanded = ! group.isExpanded;
    refilter();
    onNewRows();
}

void PresetTableModel::paintRowBackground (juce::Graphics& g, int row, int width, int height, bool isSelected)
{
    auto& look = juce::LookAndFeel::getDefaultLookAndFeel();

    if (! juce::isPositiveAndBelow (row, (int) rows.size()))
        return;

    if (getItemForRow (row).isValid())
    {
        if (isSelected)
            g.fillAll (look.findColour (juce::TreeView::selectedItemBackgroundColourId));

        return;
    }

    const auto group = rows[(size_t) row].group;
    const auto text = look.findColour (juce::ListBox::textColourId), background = text.contrasting (isSelected ? 0.7f : 0.8f);
    auto area = juce::Rectangle<int> (width, height);
    g.fillAll (background);
    look.drawTreeviewPlusMinusBox (g, area.removeFromLeft (height).reduced (2).toFloat(), background, groups[group].isExpanded, false);
    g.setColour (text);
    g.setFont (font);
    g.drawText ("Header " + juce::String (group), area.reduced (2), juce::Justification::centredLeft, true);
}

static juce::Colour getTextColour (bool isSelected)
{
    const auto& look = juce::LookAndFeel::getDefaultLookAndFeel();
    const auto isBright = look.findColour (juce::TreeView::selectedItemBackgroundColourId).getPerceivedBrightness() >= 0.6f;
    return isSelected ? (isBright ? juce::Colours::black : juce::Colours::white).withAlpha (0.8f) : look.findColour (juce::ListBox::textColourId);
}

void PresetTableModel::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool isSelected)
{
    if (! getItemForRow (row).isValid())
        return;

    const auto area = juce::Rectangle<int> (width, height).reduced (2);

    if (column == icon)
    {
        const auto kind = getText (getItemForRow (row), category);
        // The colour is part of the picture, so selected rows have their own. A null result is
        // stored as well, so a category without a picture isn't looked up again at each paint.
        const auto [entry, isNew] = pictures.try_emplace ({ kind, isSelected }, nullptr);
        auto& picture = entry->second;

        if (isNew)
            picture = IconPathLibrary::createCategoryPicture (kind, getTextColour (isSelected));

        if (picture != nullptr)
            picture->drawWithin (g, area.toFloat(), juce::RectanglePlacement::centred, 1.0f);

        return;
    }

    g.setColour (getTextColour (isSelected));
    g.setFont (font);
    g.drawText (getText (getItemForRow (row), column), area, juce::Justification::centredLeft, true);
}

int PresetTableModel::getColumnAutoSizeWidth (int column)
{
    if (column == icon)
        return 0;

    int widest = 0;

    for (auto& row : rows)
        widest = std::max (widest, font.getStringWidth (getText (row.preset, column)));

    // paintCell() leaves 2 free on each side, so 8 gives the text 4 more than it needs.
    return widest + 8;
}

} // namespace fennik
