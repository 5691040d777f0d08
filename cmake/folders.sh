# Where hosts find the plug-ins; ./install sources this file.

# Every host looks here, but only the administrator may write. Most of them, though not Ardour, look into the user's own folder, too.
common_folder=/usr/local/lib/vst
own_folder=$HOME/.vst

is_writable()
{
    mkdir -p "$1" 2>/dev/null && [ -w "$1" ]
}

# The user's choice, or the folder that reaches the most hosts
find_folder()
{
    chosen=$(echo "$VST_PATH" | tr : '\n' | sed -n '/^\//{p;q;}')

    if [ -n "$chosen" ]; then
        echo "$chosen"
    elif is_writable "$common_folder"; then
        echo "$common_folder"
    else
        echo "$own_folder"
    fi
}

list_plugins()
{
    sed -n 's/.*"name": "\([^"]*\)".*/\1/p' effects/*/*/plugin.json instrument/shell/plugin.json
}

# The home folder of whoever works as the administrator now, but works as a user otherwise
find_users_home()
{
    [ -z "$SUDO_USER" ] || getent passwd "$SUDO_USER" | cut -d : -f 6
}

# find_copies <folder>: plug-ins of ours that lie elsewhere, where a host would show them a second time
find_copies()
{
    users_home=$(find_users_home)
    here=$(realpath -m "$1")

    for other in "$common_folder" "$own_folder" ${users_home:+"$users_home/.vst"}; do
        [ "$(realpath -m "$other")" != "$here" ] || continue

        for plugin in $(list_plugins); do
            copy=$other/$plugin.so
            [ ! -f "$copy" ] || ! grep -q Corvane "$copy" || echo "$copy"
        done
    done | sort -u
}

# remove_copies <folder>: with their manuals
remove_copies()
{
    find_copies "$1" | while read -r copy; do
        rm -f "$copy" "${copy%.so} Manual.pdf"
    done
}

# replace <file> <new one>: whole or not at all. A host may have the old one open, and keeps it as it is.
replace()
{
    part=$(dirname "$1")/.new
    cp "$2" "$part" && mv -f "$part" "$1" || { rm -f "$part"; return 1; }
}
