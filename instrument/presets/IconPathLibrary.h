#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace fennik
{

/** The small pictures on buttons, by name. One serves the whole process: juce::SharedResourcePointer<IconPathLibrary>. */
class IconPathLibrary
{
public:
    static constexpr juce::uint32 pictureColour = 0xffe6e1f0; ///< of the categories' pictures

    IconPathLibrary();

    /** Empty for an unknown name. Names are in lower case. */
    const juce::Path& getPath (const juce::String& name) const;

    /** One of the instrument's pictures, the power symbol drawn for these bounds, or a shape in the fill's colour. Null without a
        name. All but the power symbol have a size of their own.
    */
    std::unique_ptr<juce::Drawable> createIconDrawable (const juce::String& name, juce::Rectangle<float> bounds, const juce::FillType& fill,
                                                        const juce::FillType& stroke, float strokeWidth) const;

    /** What presets of this category look like; null for a category that has no picture. */
    static std::unique_ptr<juce::Drawable> createCategoryPicture (const juce::String& category, juce::Colour = juce::Colour (pictureColour));

private:
    std::map<juce::String, juce::Path> paths;
};

} // namespace fennik
