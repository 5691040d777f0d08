/*
 * Asks for a path by running zenity or kdialog and reading what it prints, or else with JUCE's own
 * dialog. The constructor starts one of them. A timer then waits for the helper to end, reads the
 * pipe and passes the path on, while JUCE's dialog calls back by itself. Both ways end in deliver,
 * which drops an empty answer. The descriptor in "output" stays open until the destructor, which
 * also kills a helper that still runs.
 */
#include "FileDialog.h"

#include "HelperProgram.h"

#include <csignal>
#include <fcntl.h>
#include <sys/wait.h>

namespace corvane
{

namespace
{

using Kind = FileDialog::Kind;
using CommandLine = std::vector<std::string>;

CommandLine getZenityCommand (const FileDialog::Question& question)
{
    // Only with a slash at its end does the dialog begin inside a folder.
    const auto start = question.start.getFullPathName() + (question.start.isDirectory() ? "/" : "");
    CommandLine command { "zenity", "--file-selection", "--title=" + question.title.toStdString(), "--filename=" + start.toStdString() };

    if (question.kind == Kind::folder)
        command.push_back ("--directory");

    if (question.kind == Kind::save)
        command.insert (command.end(), { "--save", "--confirm-overwrite" });

    // The list *.wav;*.aif becomes *.wav *.aif, as zenity separates patterns by spaces.
    if (question.wildcard.isNotEmpty())
        command.push_back ("--file-filter=" + question.wildcard.replaceCharacter (';', ' ').toStdString());

    return command;
}

CommandLine getKDialogCommand (const FileDialog::Question& question)
{
    const char* const request = question.kind == Kind::folder ? "--getexistingdirectory"
                              : question.kind == Kind::save   ? "--getsavefilename"
                                                              : "--getopenfilename";
    CommandLine command { "kdialog", "--title", question.title.toStdString(), request, question.start.getFullPathName().toStdString() };

    if (question.wildcard.isNotEmpty())
        command.push_back ("(" + question.wildcard.replaceCharacter (';', ' ').toStdString() + ")");

    return command;
}

int getChooserFlags (Kind kind)
{
    using Flags = juce::FileBrowserComponent;

    switch (kind)
    {
        case Kind::folder: return Flags::openMode | Flags::canSelectDirectories;
        case Kind::save:   return Flags::saveMode | Flags::canSelectFiles | Flags::warnAboutOverwriting;
        default:           return Flags::openMode | Flags::canSelectFiles;
    }
}

/** JUCE's dialog keeps the keyboard for itself, and the box that its "New Folder" opens gives it to a button: what is typed would be ignored.
    Now it goes to the name whenever they get it.
*/
void passKeyboardToName()
{
    auto* dialog = juce::ModalComponentManager::getInstance()->getModalComponent (0);

    if (dialog == nullptr)
        return;

    dialog->setWantsKeyboardFocus (false);

    for (auto* component : dialog->createKeyboardFocusTraverser()->getAllComponents (dialog))
    {
        if (auto* name = dynamic_cast<juce::TextEditor*> (component))
        {
            name->setExplicitFocusOrder (1);
            // The name has the keyboard now, so Escape arrives there and has to close the dialog
            // from there.
            name->onEscapeKey = [dialog] { dialog->exitModalState (0); };
            name->grabKeyboardFocus();
        }

        if (auto* button = dynamic_cast<juce::TextButton*> (component); button != nullptr && button->getButtonText() == TRANS ("New Folder"))
        {
            button->setMouseClickGrabsKeyboardFocus (false);
            // The button's former action is kept and runs first. If it opens a box, that is the
            // topmost modal component by then, and the same treatment is applied to it.
            button->onClick = [open = button->onClick, dialog]
            {
                open();

                if (juce::Component::getCurrentlyModalComponent() != dialog) // There is no box where the folder is gone.
                    passKeyboardToName();
            };
        }
    }
}

} // namespace

FileDialog::FileDialog (const Question& question, Receiver r) : receiver (std::move (r))
{
    if (! showDesktopDialog (question))
        showOwnDialog (question);
}

FileDialog::~FileDialog()
{
    // A process of 0 must not reach kill, which would then signal the host's own process group.
    // Waiting after the kill leaves no zombie behind.
    if (process > 0)
    {
        kill (process, SIGKILL);
        waitpid (process, nullptr, 0);
    }

    if (output >= 0)
        close (output);
}

bool FileDialog::showDesktopDialog (const Question& question)
{
    int ends[2];
    // O_CLOEXEC keeps both ends out of other programs that the host starts. The copy that becomes
    // the helper's standard output doesn't inherit it.
    if (pipe2 (ends, O_CLOEXEC | O_NONBLOCK) != 0)
        return false;

    output = ends[0];
    CommandLine commands[] { getZenityCommand (question), getKDialogCommand (question) };

    // In KDE, kdialog comes first, and zenity is only tried if that can't be started.
    if (juce::SystemStats::getEnvironmentVariable ("KDE_FULL_SESSION", {}).equalsIgnoreCase ("true"))
        std::swap (commands[0], commands[1]);

    for (const auto& command : commands)
        if (process == 0)
            process = startHelperProgram (command, ends[1]);

    close (ends[1]);

    if (process == 0)
        return false;

    startTimer (100);
    return true;
}

void FileDialog::showOwnDialog (const Question& question)
{
    ownDialog = std::make_unique<juce::FileChooser> (question.title, question.start, question.wildcard, false);
    ownDialog->launchAsync (getChooserFlags (question.kind), [this] (const juce::FileChooser& chooser) { deliver (chooser.getResult()); });

    if (question.kind != Kind::folder) // there, Return chooses the one that is open
        passKeyboardToName();
}

void FileDialog::timerCallback()
{
    // A host may have collected the program itself: then there is none to wait for.
    if (waitpid (process, nullptr, WNOHANG) == 0)
        return;

    // Timer and process are cleared before the answer is delivered, as the receiver may delete
    // this object. The destructor would otherwise signal a number that no longer belongs to the
    // helper.
    stopTimer();
    process = 0;
    deliver (readAnswer());
}

juce::File FileDialog::readAnswer() const
{
    std::string answer;
    char bytes[512];

    for (ssize_t count; (count = read (output, bytes, sizeof (bytes))) > 0;)
        answer.append (bytes, (size_t) count);

    // The line break after the path is cut off, but only the last one, as a name may contain
    // others. Empty output is no absolute path and gives an empty File.
    const auto path = juce::String::fromUTF8 (answer.data(), (int) answer.size()).upToLastOccurrenceOf ("\n", false, false);
    return juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File();
}

void FileDialog::deliver (const juce::File& file) const
{
    if (file == juce::File())
        return;

    // Deleting the dialog destroys its receiver, so a copy is called, which lives until the call
    // returns.
    const Receiver outlivesThis = receiver;
    outlivesThis (file);
}

} // namespace corvane
