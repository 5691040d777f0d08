/*
 * Rebuilds the folder tree of the preset files in memory and turns it into nested menus. Programs
 * are filed by their paths in one of two trees, and one without a path stays at the top. Both
 * trees are then sorted and written to the menu one after the other. Nodes lie by value in their
 * parent's vector, so a reference to one holds only until that vector grows.
 */
#include "ProgramMenu.h"

#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

namespace
{

/** A folder, or a program if it has an index. */
struct Node
{
    juce::String name;
    int program = -1;
    std::vector<Node> children;

    Node& getFolder (const juce::String& folderName)
    {
        for (auto& child : children)
            if (child.program < 0 && child.name == folderName)
                return child;

        return children.emplace_back (Node { folderName, -1, {} });
    }

    void sort()
    {
        std::sort (children.begin(), children.end(), [] (auto& a, auto& b) { return a.comesBefore (b); });

        for (auto& child : children)
            child.sort();
    }

    void addTo (juce::PopupMenu& menu, int currentProgram, int firstItemID) const
    {
        for (auto& child : children)
        {
            if (child.program >= 0)
            {
                menu.addItem (firstItemID + child.program, child.name, true, child.program == currentProgram);
                continue;
            }

            juce::PopupMenu folder;
            child.addTo (folder, currentProgram, firstItemID);
            menu.addSubMenu (child.name, folder);
        }
    }

private:
    bool comesBefore (const Node& other) const
    {
        // Natural order puts "Bass 2" before "Bass 10", and "Factory Default" comes ahead of both.
        // Two equal names give false, as std::sort demands.
        const auto isDefault = name == "Factory Default", isOtherDefault = other.name == "Factory Default";
        return isDefault != isOtherDefault ? isDefault : name.compareNatural (other.name) < 0;
    }
};

} // namespace

juce::PopupMenu createProgramMenu (CorvaneAudioProcessor& processor, int firstItemID)
{
    const auto presets = processor.getPresetsFolder();
    Node factory, user;

    for (int i = 0; i < processor.programs.getNumChildren(); ++i)
    {
        const auto program = processor.programs.getChild (i);
        const auto isUsers = (bool) program[ids::userProgram];
        const auto path = program[ids::path].toString();
        auto* folder = isUsers ? &user : &factory;

        if (path.isNotEmpty())
        {
            const auto base = presets.getChildFile (isUsers ? "user" : "factory");
            const juce::File file (path);
            // A file in user/Bass yields "Bass", and one directly in user yields ".", which the
            // loop below skips. A file outside its base is placed relative to the whole presets
            // folder.
            const auto relative = file.getParentDirectory().getRelativePathFrom (file.isAChildOf (base) ? base : presets);

            for (auto& name : juce::StringArray::fromTokens (relative, "/", {}))
                if (name != "." && name.isNotEmpty())
                    folder = &folder->getFolder (name);
        }

        // The index is taken before sorting, so the item still leads to its program wherever it
        // ends up.
        folder->children.push_back ({ program[ids::name].toString(), i, {} });
    }

    juce::PopupMenu menu;

    for (auto* root : { &factory, &user })
    {
        root->sort();
        root->addTo (menu, processor.getCurrentProgramIndex(), firstItemID);
        menu.addSeparator();
    }

    return menu;
}

} // namespace corvane
