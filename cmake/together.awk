# Which sources can be compiled as one. Prints "GROUP SOURCE" for each that does not stay alone.
#
# They share what stands outside of functions: so in one group no name is defined twice, and all say that they use the
# same namespaces. It reads names too many rather than too few: that costs a group, not the build.

function add(name) { names[FILENAME, ++count[FILENAME]] = name }

# Every name in `text` that one of these marks follows.
function add_all(text, marks) {
    while (match(text, "[A-Za-z_][A-Za-z0-9_]*[ ]*[" marks "]")) {
        name = substr(text, RSTART, RLENGTH)
        sub(/ *.$/, "", name)
        add(name)
        text = substr(text, RSTART + RLENGTH)
    }
}

FNR == 1 { files[++fileCount] = FILENAME; hidden = enumeration = 0 }
/^using namespace / { spaces[FILENAME] = spaces[FILENAME] $3; next }
/^namespace \{/ { hidden = 1; next }
/^\} \/\/ namespace$/ { hidden = 0; next }
/^using / { spaces[FILENAME] = FILENAME; next } # a name that others may know from a header: it stays alone
/^(class|struct|enum|typedef|#define) / {
    text = $0
    sub(/^(class|struct|enum class|enum|typedef|#define) /, "", text)
    match(text, /^[A-Za-z0-9_]+/)
    add(substr(text, 1, RLENGTH))
    if (!/^enum/) next
    enumeration = 1
    sub(/^[^{]*/, "")
}
enumeration { add_all($0 ",", "=,}"); if (/\}/) enumeration = 0; next }
(hidden && /^[a-zA-Z]|^\} [a-zA-Z]/) || /^(static|constexpr|const|extern) / {
    if (match($0, /[A-Za-z_][A-Za-z0-9_]*[ ]*[(={;\[]/)) add_all(substr($0, 1, RSTART + RLENGTH - 1), "(={;[")
    add_all($0, "=")
}

END {
    for (i = 1; i <= fileCount; ++i) {
        file = files[i]
        place = 0
        for (g = 1; g <= groupCount && !place; ++g) {
            if (size[g] >= 8 || groupSpaces[g] != spaces[file]) continue
            place = g
            for (n = 1; n <= count[file]; ++n)
                if ((g, names[file, n]) in taken) { place = 0; break }
        }
        if (!place) { place = ++groupCount; groupSpaces[place] = spaces[file] }
        ++size[place]
        for (n = 1; n <= count[file]; ++n) taken[place, names[file, n]] = 1
        group[file] = place
    }
    for (i = 1; i <= fileCount; ++i)
        if (size[group[files[i]]] > 1) print group[files[i]], files[i]
}
