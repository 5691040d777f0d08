#include "PresetTable.h"

#include "instrument/common/Identifiers.h"

namespace fennik
{

static constexpr int previewHeight = 80, searchHeight = 22, gap = 4;

static juce::Colour getContrast (juce::Colour background)
{
    return background.getPerceivedBrightness() >= 0.6f ? juce::Colours::black : juce::Colours::white;
}

static juce::Path makeMagnifier()
{
    juce::Path lens, magnifier;
    lens.addEllipse (0.0f, 0.0f, 20.0f, 20.0f);
    lens.startNewSubPath (17.0f, 17.0f);
    lens.lineTo (30.0f, 30.0f);
    juce::PathStrokeType (4.0f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded).createStrokedPath (magnifier, lens);
    return magnifier;
}

/** Drags the border between tags and list; shows only under the mouse. */
class PresetTable::Divider : public juce::Component
{
public:
    explicit Divider (PresetTable& owner) : table (owner)
    {
        setMouseCursor (juce::MouseCursor::UpDownResizeCursor);
        setRepaintsOnMouseActivity (true);
    }

private:
    void mouseDown (const juce::MouseEvent&) override    { yAtMouseDown = getY(); }

    void mouseDrag (const juce::MouseEvent& event) override
    {
        const auto y = yAtMouseDown + event.getDistanceFromDragStartY();
        table.setTagAreaProportion ((float) y / (float) std::max (1, table.getHeight() - previewHeight));
    }

    void paint (juce::Graphics& g) override
    {
        if (isMouseOverOrDragging())
            g.fillAll (getContrast (findColour (juce::TreeView::backgroundColourId, true)).withAlpha (0.4f));
    }

    PresetTable& table;
    int yAtMouseDown = 0;
};

PresetTable::PresetTable (PresetLibrary& library)
    : watch (library, *this), presets (library.getLibraryTree()), tagComponent (tagManager), divider (std::make_unique<Divider> (*this)),
      searchButton ("search", {}, {}, {})
{
    tagManager.addLibrary (library);
    tagComponent.setTagRemovalEnabled (false);
    model.addGroup (presets, false);

    struct Column
    {
        int id, width;
        const char* title;
    };

    auto& header = list.getHeader();

    for (auto& column : { Column { PresetTableModel::icon, 20, "" }, { PresetTableModel::name, 180, "Name" }, { PresetTableModel::tags, 180, "Tags" },
                          { PresetTableModel::category, 100, "Description" }, { PresetTableModel::manufacturer, 180, "Manufacturer" } })
    {
        const auto isIcon = column.id == PresetTableModel::icon;
        header.addColumn (column.title, column.id, column.width, isIcon ? 20 : 30, -1,
                          isIcon ? juce::TableHeaderComponent::visible | juce::TableHeaderComponent::draggable | juce::TableHeaderComponent::sortable
                                 : juce::TableHeaderComponent::defaultFlags);
    }

    list.setModel (&model);
    list.setRowHeight (18);
    list.setHeaderHeight (18);
    list.getViewport()->setScrollBarThickness (10);
    list.setMultipleSelectionEnabled (true);

    model.onSelection = [this] { showPreview(); };
    model.onNewRows = [this] { showRows(); };
    model.onChoice = [this] (const juce::File& file) { if (onChoice) onChoice (file); };

    searchBox.setFont (13.0f);
    searchBox.onTextChange = [this] { if (model.setSearchText (searchBox.getText())) showRows(); };

    searchButton.setShape (makeMagnifier(), false, true, false);
    searchButton.setWantsKeyboardFocus (false);
    searchButton.onClick = [this] { searchBox.grabKeyboardFocus(); };

    preview.setMultiLine (true);
    preview.setReadOnly (true);
    preview.setCaretVisible (false);
    preview.setFont (12.0f);
    preview.setScrollBarThickness (10);

    for (auto* part : std::initializer_list<juce::Component*> { &tagComponent, divider.get(), &searchBox, &searchButton, &list, &preview })
        addAndMakeVisible (part);

    presets.addListener (this);
    tagManager.addChangeListener (this);
    lookAndFeelChanged();
    showRows();
}

PresetTable::~PresetTable()
{
    tagManager.removeChangeListener (this);
    presets.removeListener (this);
    list.setModel (nullptr);
}

//==============================================================================
void PresetTable::setTagAreaProportion (float proportion)
{
    constexpr float leastVisible = 0.05f;
    tagAreaProportion = proportion < leastVisible ? 0.0f : std::min (proportion, 1.0f);
    resized();
}

void PresetTable::resized()
{
    auto area = getLocalBounds();
    preview.setBounds (area.removeFromBottom (previewHeight));
    tagComponent.setVisible (tagAreaProportion > 0.0f);

    if (tagComponent.isVisible())
        tagComponent.setBounds (area.removeFromTop ((int) (juce::jlimit (0.1f, 0.8f, tagAreaProportion) * (float) area.getHeight())));

    divider->setBounds (area.removeFromTop (gap));
    searchBox.setBounds (area.removeFromTop (searchHeight));
    searchButton.setBounds (searchBox.getBounds().removeFromRight (searchBox.getHeight()));
    searchButton.setBorderSize (juce::BorderSize<int> (searchBox.getHeight() / 3));
    list.setBounds (area.withTrimmedTop (gap));
}

void PresetTable::paint (juce::Graphics& g)
{
    g.fillAll (findColour (juce::TreeView::backgroundColourId));
    watch.componentIsPainted();
}

void PresetTable::paintOverChildren (juce::Graphics& g)
{
    if (model.getNumRows() > 0)
        return;

    g.setColour (findColour (juce::ListBox::textColourId));
    g.setFont (14.0f);
    g.drawText ("No Results Found", list.getBounds(), juce::Justification::centred);
}

void PresetTable::lookAndFeelChanged()
{
    const auto colour = getContrast (findColour (juce::TextEditor::backgroundColourId));
    searchBox.setTextToShowWhenEmpty ("Search", colour.withAlpha (0.3f));
    searchButton.setColours (colour.withAlpha (0.6f), colour.withAlpha (0.8f), colour.withAlpha (0.9f));
}

//==============================================================================
void PresetTable::changeListenerCallback (juce::ChangeBroadcaster*)
{
    if (model.setSelectedTags (tagManager.getSelectedTags()))
        showRows();
}

/** The library has changed, perhaps a thousand times since the last picture. */
void PresetTable::handleAsyncUpdate()
{
    model.refilter();
    showRows();
}

/** Rows come and go and are sorted anew: the selection stays with its presets. */
void PresetTable::showRows()
{
    juce::SparseSet<int> rows;

    for (auto& preset : selected)
        if (const auto row = model.getRowOf (preset); row >= 0)
            rows.addRange ({ row, row + 1 });

    isShowingRows = true;
    list.updateContent();
    list.setSelectedRows (rows, juce::dontSendNotification);
    isShowingRows = false;

    showPreview();
    repaint();
}

void PresetTable::showPreview()
{
    if (isShowingRows)
        return;

    selected.clear();

    for (int i = 0; i < list.getNumSelectedRows(); ++i)
        selected.push_back (model.getItemForRow (list.getSelectedRow (i)));

    const auto item = model.getItemForRow (list.getLastRowSelected());
    const auto text = item.isValid() ? item[PresetIdentifiers::name].toString() + "\r\n" + item[PresetIdentifiers::description].toString() + "\r\nTags:"
                                           + PresetTableModel::getTagText (item)
                                     : juce::String();
    preview.setText (text, false);
}

} // namespace fennik
