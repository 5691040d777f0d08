/*
 * Narrows presets down column by column: each filter column passes those that match its selected
 * values to the next, and the list at the end shows what is left. A selection made in a column
 * runs refreshFrom() for it and those to its right, then for the list. PresetList reports the
 * outcome to presetSelected(), which informs the owner's callback and the preview. Rows are set
 * without notification during a refresh, as a notification would start another one within it.
 * Drawing is left to the nearest look-and-feel up the parents that offers LookAndFeelMethods.
 */
#include "PresetBrowser.h"

namespace corvane_utilities
{

/** The values of one filter. Each click adds one to the selection or takes it away. */
class PresetBrowser::FilterComponent : public juce::Component, private juce::ListBoxModel
{
public:
    FilterComponent (PresetBrowser& owner, const Filter& filterOfColumn, size_t indexOfColumn) : browser (owner), filter (filterOfColumn), index (indexOfColumn)
    {
        listBox.setMultipleSelectionEnabled (true);
        listBox.setClickingTogglesRowSelection (true);
        listBox.setModel (this);
        setUpListBox (listBox, *this);
    }

    // The list box still exists while this body runs, and must not reach a model that is being
    // torn down.
    ~FilterComponent() override    { listBox.setModel (nullptr); }

    /** Values that are still there stay selected. */
    void refresh (const Presets& source)
    {
        // Has to be read before values is replaced, since the selected rows are indices into the
        // old values.
        const auto selected = getSelectedValues();
        values = filter.getValues (source);

        juce::SparseSet<int> rows;

        // With "Lead" selected in row 1 of "Bass", "Lead", the new values "Lead", "Pad" select row
        // 0. A value that is gone drops out of the selection.
        for (auto& value : selected)
            if (const auto row = values.indexOf (value); row >= 0)
                rows.addRange ({ row, row + 1 });

        // updateContent() drops selected rows beyond the new end and would tell the model, which
        // would refresh again from here. An empty selection prevents that.
        listBox.setSelectedRows ({}, juce::dontSendNotification);
        listBox.updateContent();
        listBox.setSelectedRows (rows, juce::dontSendNotification);
        listBox.repaint();

        const auto remaining = getSelectedValues();
        filteredPresets.clear();
        std::copy_if (source.begin(), source.end(), std::back_inserter (filteredPresets), [&] (auto& preset) { return filter.matches (remaining, preset); });
    }

    const Presets& getFilteredPresets() const noexcept    { return filteredPresets; }
    // If anything was selected, the model is told, and the columns from this one on are refreshed.
    void clearSelection()    { listBox.deselectAllRows(); }

    void resized() override    { listBox.setBounds (getLocalBounds().withTrimmedTop (getHeaderHeight())); }
    void lookAndFeelChanged() override    { resized(); }

    void paint (juce::Graphics& g) override
    {
        if (auto* look = findLookAndFeelMethods (*this))
        {
            look->drawFilterBackground (g, filter.colour, getLocalBounds());
            look->drawFilterHeader (g, filter.name, filter.colour, getLocalBounds().removeFromTop (getHeaderHeight()));
        }
    }

private:
    int getHeaderHeight() const
    {
        auto* look = findLookAndFeelMethods (*this);
        return look != nullptr ? std::min (look->getFilterHeaderHeight(), getHeight()) : 0;
    }

    juce::StringArray getSelectedValues() const
    {
        juce::StringArray selected;

        for (int i = 0; i < listBox.getNumSelectedRows(); ++i)
            selected.add (values[listBox.getSelectedRow (i)]);

        return selected;
    }

    int getNumRows() override    { return values.size(); }
    // Starts with this column itself, as its filteredPresets depend on the new selection.
    void selectedRowsChanged (int) override    { browser.refreshFrom (index); }

    void paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected) override
    {
        if (auto* look = findLookAndFeelMethods (listBox); look != nullptr && juce::isPositiveAndBelow (row, values.size()))
            look->drawFilterListItem (g, values[row], { width, height }, isSelected);
    }

    PresetBrowser& browser;
    const Filter& filter;
    const size_t index;
    Presets filteredPresets;
    juce::StringArray values;
    juce::ListBox listBox;
};

/** The presets that have passed all columns. */
class PresetBrowser::PresetList : public juce::Component, private juce::ListBoxModel
{
public:
    explicit PresetList (PresetBrowser& owner) : browser (owner)
    {
        listBox.setModel (this);
        setUpListBox (listBox, *this);
    }

    ~PresetList() override    { listBox.setModel (nullptr); }

    /** The selection stays with the preset that was chosen, not with its row. While that one isn't listed, it is the first. */
    void refresh (const Presets& source)
    {
        presets.clear();
        std::copy_if (source.begin(), source.end(), std::back_inserter (presets), [this] (auto& preset) { return presetFilter == nullptr || presetFilter (preset); });

        // The comparator returns a number below 0 when a goes first. Presets that it finds equal
        // keep their order in the tree.
        if (presetComparator != nullptr)
            std::stable_sort (presets.begin(), presets.end(), [this] (auto& a, auto& b) { return presetComparator (a, b) < 0; });

        listBox.setSelectedRows ({}, juce::dontSendNotification);
        listBox.updateContent();
        listBox.repaint();

        // chosen isn't overwritten here. If a filter hides the chosen preset, getRowOf() gives -1
        // and row 0 is selected; when it is listed again, the selection returns to it.
        if (! presets.empty())
            select (std::max (0, getRowOf (chosen)));

        // An empty list has no selected row, so -1 becomes an invalid preset.
        browser.presetSelected (getPreset (listBox.getSelectedRow()));
    }

    void selectPreset (const juce::ValueTree& preset)
    {
        if (const auto row = getRowOf (preset); row >= 0)
        {
            select (row);
            // select() doesn't notify, so the choice is recorded and passed on by hand.
            selectedRowsChanged (row);
        }
    }

    void takeKeyboard()    { listBox.grabKeyboardFocus(); }

    /** The list may have been filled and scrolled while it had no height yet. */
    void resized() override
    {
        listBox.setBounds (getLocalBounds());
        listBox.scrollToEnsureRowIsOnscreen (std::max (0, listBox.getSelectedRow()));
    }

    void paint (juce::Graphics& g) override
    {
        if (auto* look = findLookAndFeelMethods (*this))
            look->drawPresetListBackground (g, getLocalBounds());
    }

    std::function<bool (const juce::ValueTree&)> presetFilter;
    std::function<int (const juce::ValueTree&, const juce::ValueTree&)> presetComparator;

private:
    juce::ValueTree getPreset (int row) const    { return juce::isPositiveAndBelow (row, (int) presets.size()) ? presets[(size_t) row] : juce::ValueTree(); }

    int getRowOf (const juce::ValueTree& preset) const
    {
        // Trees are equal when they share the same node; two presets with the same contents stay
        // apart.
        const auto entry = std::find (presets.begin(), presets.end(), preset);
        return entry != presets.end() ? (int) (entry - presets.begin()) : -1;
    }

    void select (int row)
    {
        juce::SparseSet<int> rows;
        rows.addRange ({ row, row + 1 });
        listBox.setSelectedRows (rows, juce::dontSendNotification);
        listBox.scrollToEnsureRowIsOnscreen (row);
    }

    void activate (int row)
    {
        if (browser.onPresetActivated)
            browser.onPresetActivated (getPreset (row));
    }

    int getNumRows() override    { return (int) presets.size(); }
    void selectedRowsChanged (int row) override
    {
        chosen = getPreset (row);
        browser.presetSelected (chosen);
    }

    void listBoxItemDoubleClicked (int row, const juce::MouseEvent&) override    { activate (row); }
    void returnKeyPressed (int row) override    { activate (row); }

    void paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected) override
    {
        if (auto* look = findLookAndFeelMethods (listBox); look != nullptr && getPreset (row).isValid())
            look->drawPresetListItem (g, getPreset (row), { width, height }, isSelected);
    }

    PresetBrowser& browser;
    Presets presets;
    juce::ValueTree chosen;
    juce::ListBox listBox;
};

//==============================================================================
PresetBrowser::PresetBrowser (juce::ValueTree presets) : presetsTree (std::move (presets)), presetList (std::make_unique<PresetList> (*this))
{
    addAndMakeVisible (*presetList);
    readPresets();
    refresh();
    presetsTree.addListener (this);
}

PresetBrowser::~PresetBrowser()    { presetsTree.removeListener (this); }

PresetBrowser::LookAndFeelMethods* PresetBrowser::findLookAndFeelMethods (const juce::Component& component)
{
    // A nearer component may have a look without these methods, and the search then goes on with
    // the parents. Callers have to reckon with null when none has them.
    for (const auto* c = &component; c != nullptr; c = c->getParentComponent())
        if (auto* methods = dynamic_cast<LookAndFeelMethods*> (&c->getLookAndFeel()))
            return methods;

    return nullptr;
}

void PresetBrowser::setUpListBox (juce::ListBox& listBox, juce::Component& owner)
{
    // What lies behind is drawn by the owner.
    listBox.setColour (juce::ListBox::backgroundColourId, juce::Colours::transparentWhite);
    listBox.setColour (juce::ListBox::outlineColourId, juce::Colours::transparentWhite);
    owner.addAndMakeVisible (listBox);
}

void PresetBrowser::addFilter (Filter filter)
{
    // The components hold references into filters, which push_back() may move. So they go first
    // and all are built anew, with nothing selected.
    filterComponents.clear();
    filters.push_back (std::move (filter));

    for (size_t i = 0; i < filters.size(); ++i)
        addAndMakeVisible (*filterComponents.emplace_back (std::make_unique<FilterComponent> (*this, filters[i], i)));

    refresh();
    resized();
}

void PresetBrowser::setPresetFilter (std::function<bool (const juce::ValueTree&)> newFilter)
{
    presetList->presetFilter = std::move (newFilter);
    // Past the last column just the list is refreshed; the filter columns don't depend on this.
    refreshFrom (filterComponents.size());
}

void PresetBrowser::setPresetComparator (std::function<int (const juce::ValueTree&, const juce::ValueTree&)> newComparator)
{
    presetList->presetComparator = std::move (newComparator);
    refreshFrom (filterComponents.size());
}

void PresetBrowser::setPreviewComponent (std::unique_ptr<PreviewComponent> newPreview)
{
    preview = std::move (newPreview);

    if (preview != nullptr)
    {
        addAndMakeVisible (*preview);
        // A new preview would otherwise stay without a preset until the next refresh or selection.
        preview->setPreset (selectedPreset);
    }

    resized();
}

void PresetBrowser::selectPreset (const juce::ValueTree& preset)    { presetList->selectPreset (preset); }
void PresetBrowser::giveKeyboardToList()    { presetList->takeKeyboard(); }

void PresetBrowser::clearFilterSelection (int column)
{
    if (juce::isPositiveAndBelow (column, (int) filterComponents.size()))
        filterComponents[(size_t) column]->clearSelection();
}

void PresetBrowser::resized()
{
    std::vector<juce::Component*> columns;

    for (auto& column : filterComponents)
        columns.push_back (column.get());

    if (auto* look = findLookAndFeelMethods (*this))
    {
        // The look gets null for a missing preview, and the layout below doesn't run.
        look->layoutPresetBrowser (*this, columns, *presetList, preview.get());
        return;
    }

    auto area = getLocalBounds();
    // max() avoids a division by zero without filters, where the list takes the whole width. At
    // 900 pixels and two filters each column gets 594 / 2 = 297, and 306 are left for the rest.
    const auto columnWidth = proportionOfWidth (0.66f) / std::max (1, (int) columns.size());

    for (auto* column : columns)
        column->setBounds (area.removeFromLeft (columnWidth));

    if (preview != nullptr)
        preview->setBounds (area.removeFromTop (area.getHeight() / 2));

    presetList->setBounds (area);
}

//==============================================================================
void PresetBrowser::readPresets()    { allPresets.assign (presetsTree.begin(), presetsTree.end()); }

const PresetBrowser::Presets& PresetBrowser::getPresetsFor (size_t column) const
{
    // With two filters, column 1 gets what column 0 let through, and 2, one past the last, gives
    // the list its source.
    return column == 0 ? allPresets : filterComponents[column - 1]->getFilteredPresets();
}

/** What stands to the left of this column isn't touched. */
void PresetBrowser::refreshFrom (size_t column)
{
    // From left to right, as each column reads what its left neighbour has just filtered.
    for (; column < filterComponents.size(); ++column)
        filterComponents[column]->refresh (getPresetsFor (column));

    presetList->refresh (getPresetsFor (column));
}

void PresetBrowser::presetSelected (const juce::ValueTree& preset)
{
    // Refreshes come here even when the selection is the same, and the callback is then left out.
    // selectedPreset is set before the call, so code run from there finds the new state.
    if (selectedPreset != preset)
    {
        selectedPreset = preset;

        if (onPresetSelected)
            onPresetSelected (preset);
    }

    // Told even when the preset is the same, as its properties may have changed with the tree.
    if (preview != nullptr)
        preview->setPreset (preset);
}

/** The tree may have changed a thousand times since the last one. */
void PresetBrowser::handleAsyncUpdate()
{
    // allPresets is a list of its own and doesn't follow presets added to or removed from the
    // tree, so it is read before the columns filter it.
    readPresets();
    refresh();
}

} // namespace corvane_utilities
