#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Asks the user for a file or a folder, in the desktop's own dialog where one of its helper programs is there.

    Unlike juce::FileChooser it never changes the current folder of the host, whose own files may depend on it.
*/
class FileDialog : private juce::Timer
{
public:
    enum class Kind
    {
        open,
        save, ///< asks before a file is replaced
        folder
    };

    struct Question
    {
        Kind kind;
        juce::String title;
        juce::File start; ///< a folder, or a file in it that is suggested
        juce::String wildcard {};
    };

    using Receiver = std::function<void (const juce::File&)>;

    /** The receiver may delete the dialog. It hears nothing when the user chooses nothing. */
    FileDialog (const Question&, Receiver);

    /** Closes the dialog. */
    ~FileDialog() override;

private:
    bool showDesktopDialog (const Question&);
    void showOwnDialog (const Question&);
    void timerCallback() override;
    juce::File readAnswer() const;
    void deliver (const juce::File&) const;

    const Receiver receiver;
    std::unique_ptr<juce::FileChooser> ownDialog;
    int process = 0, output = -1; ///< of the helper program
};

} // namespace corvane
