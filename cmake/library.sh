# Puts the factory's instruments into Fennik's libraries; ./install sources this file.
#
# What a user has changed there is his own and stays. To know it, each library keeps a note: the checksums of all that came from here.

library_path=Corvane/Fennik/Instruments
common_library=/usr/local/share/$library_path
own_library=$HOME/$library_path
note=.installed
installed_before=$PWD/resources/instrument/installed-before.txt

# is_ours <instrument> <library>: whether it is as it was installed, or a full disk has left nothing of it, or half
is_ours()
{
    ! grep -qs "</Instrument>" "$1" || grep -qsxF "$(cksum <"$1")" "$2/$note" "$installed_before"
}

# renew_instruments <library>
renew_instruments()
{
    for new in build/instruments/*.fennikinstrument; do
        old=$1/$(basename "$new")
        is_ours "$new" "$1" || cksum <"$new" >>"$1/$note" || return
        ! is_ours "$old" "$1" || replace "$old" "$new" || return
    done
}

# leave_instruments <library>: to the machine's library, as each would stand in the browser twice. What the user has changed gets
# a name of its own.
leave_instruments()
{
    left=""

    for new in build/instruments/*.fennikinstrument; do
        old=$1/$(basename "$new")
        [ ! -f "$old" ] || ! is_ours "$old" "$1" || { rm -f "$old"; left=yes; }
    done

    # Whoever had none of ours has saved his own beside the machine's.
    [ -n "$left" ] || return 0

    for new in build/instruments/*.fennikinstrument; do
        old=$1/$(basename "$new")
        [ ! -f "$old" ] || mv -n "$old" "${old%.*} (changed).fennikinstrument"
    done

    rm -f "$1/$note"
}
