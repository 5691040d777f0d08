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
    if [ -n "$VST_PATH" ]; then
        echo "${VST_PATH%%:*}"
    elif is_writable "$common_folder"; then
        echo "$common_folder"
    else
        echo "$own_folder"
    fi
}

# find_copies <folder>: plug-ins of ours that lie elsewhere, where a host would show them a second time. Whoever works as the
# administrator today may have worked as a user before.
find_copies()
{
    user_home=$([ -z "$SUDO_USER" ] || getent passwd "$SUDO_USER" | cut -d : -f 6)
    here=$(realpath -m "$1")

    for other in "$common_folder" "$own_folder" ${user_home:+"$user_home/.vst"}; do
        [ "$(realpath -m "$other")" != "$here" ] || continue

        for plugin in build/plugins/*.so; do
            copy=$other/$(basename "$plugin")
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
