/*
 * Repeats a pattern element as a column of rows and builds them as they are first seen. The
 * handler passes the pattern on through buildChildren, which makes row 0, and later turns
 * parameter values into a number of rows or a selected row. A new number or a scroll triggers an
 * asynchronous update that builds the missing rows in sight. Rows once built stay, even if the
 * number falls.
 */
#include "RowsTypeHandler.h"

#include "GUIComponentBuilder.h"

#include <set>

namespace fennik
{

namespace
{

const juce::Identifier selectionIndex { "selectionIndex" };

class Rows : public juce::Component, private juce::AsyncUpdater
{
public:
    explicit Rows (GUIComponentBuilder& owner) : builder (owner) {}

    void setPattern (const juce::XmlElement& newPattern, const DefinitionResources& newResources)
    {
        pattern = newPattern;
        resources = newResources;

        // The height must not fall below 1, as getRowsInSight divides by it.
        if (const auto* row = pattern.getFirstChildElement())
            rowHeight = std::max (1, DefinitionElement (*row, resources).getRectangle ("bounds", {}).getHeight());

        build (0);
    }

    void setNumRows (int number)
    {
        // Going from 3 to 4 rows scrolls to row 3, while a jump from 3 to 6 doesn't scroll.
        const auto isOneMore = number == std::exchange (numRows, number) + 1;
        setSize (getWidth(), rowHeight * numRows);

        if (isOneMore)
            scrollTo (numRows - 1);

        triggerAsyncUpdate();
    }

    void setSelected (int row)
    {
        if (std::exchange (selected, row) != row)
            scrollTo (row);
    }

private:
    // A viewport scrolls by moving its content, so this is where further rows come into sight.
    void moved() override    { triggerAsyncUpdate(); }

    juce::Range<int> getRowsInSight() const
    {
        const auto area = getParentComponent() != nullptr ? getLocalArea (getParentComponent(), getParentComponent()->getLocalBounds()) : getLocalBounds();
        // With rows 20 high and 30 to 130 in sight, this is 1 up to but not including 7, so rows
        // cut off at either edge count.
        return juce::Range<int> (area.getY() / rowHeight, (area.getBottom() + rowHeight - 1) / rowHeight).getIntersectionWith ({ 0, numRows });
    }

    void scrollTo (int row)
    {
        if (auto* view = findParentComponentOfClass<juce::Viewport>())
        {
            const auto lowest = rowHeight * (row + 1) - view->getMaximumVisibleHeight();
            // Moves the view no further than needed: with rows 20 high and a view of 100, row 9
            // allows positions from 100 to 180, so 0 becomes 100 and 150 stays.
            view->setViewPosition (0, juce::jlimit (std::max (0, lowest), rowHeight * row, view->getViewPositionY()));
        }
    }

    /** Not at once, as the builder may be on its way through all widgets. */
    void handleAsyncUpdate() override
    {
        const auto numBefore = built.size();
        const auto inSight = getRowsInSight();

        for (int row = inSight.getStart(); row < inSight.getEnd(); ++row)
            if (built.insert (row).second)
                build (row);

        // One refresh serves all rows added in this pass, and there is none if nothing new was
        // built.
        if (built.size() > numBefore)
            builder.refreshAllComponents();
    }

    void build (int row)
    {
        // Numbering works on a copy, because the pattern must keep its "row" texts for later rows.
        auto elements = pattern;
        setNumber (elements, row);
        builder.buildChildComponents (*this, elements, resources);

        if (auto* widget = getChildComponent (getNumChildComponents() - 1))
            widget->setTopLeftPosition (widget->getX(), rowHeight * row);
    }

    static void setNumber (juce::XmlElement& element, int row)
    {
        for (int i = 0; i < element.getNumAttributes(); ++i)
            if (element.getAttributeValue (i) == "row")
                element.setAttribute (element.getAttributeName (i), row);

        for (auto* child : element.getChildIterator())
            setNumber (*child, row);
    }

    GUIComponentBuilder& builder;
    juce::XmlElement pattern { "rows" };
    DefinitionResources resources;
    // Row 0 counts as built from the start, since setPattern makes it.
    std::set<int> built { 0 };
    int numRows = 0, rowHeight = 1, selected = 0;
};

} // namespace

std::unique_ptr<juce::Component> RowsTypeHandler::createComponent (const DefinitionElement&)    { return std::make_unique<Rows> (builder); }

void RowsTypeHandler::updateComponent (juce::Component& component, const DefinitionElement& element)
{
    ComponentTypeHandler::updateComponent (component, element);
    bindComponent (component, element, selectionIndex);
}

void RowsTypeHandler::buildChildren (juce::Component& component, const juce::XmlElement& elements, const DefinitionResources& resources)
{
    static_cast<Rows&> (component).setPattern (elements, resources);
}

void RowsTypeHandler::setComponentValue (juce::Component& component, GlobalParameterId id, float value)
{
    auto& rows = static_cast<Rows&> (component);
    const auto number = juce::roundToInt (getControls().normalisedToPlain (id, value));

    // Both bindings end up here, so the id tells a number of rows from a selection.
    if (id == getParameter (component, BindingIdentifiers::index))
        rows.setNumRows (number);
    else
        rows.setSelected (number);
}

} // namespace fennik
