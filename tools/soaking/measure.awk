# Measures a host file for tools/soak. A row "Kind count" for each kind of block, and a row "Kind:n length" for the
# longest n-th line of that kind. The blocks of messages need not be in the file.
/^ *\{\/[A-Za-z ]+\}\r$/ { --depth; next }
/^ *\{[A-Za-z ]+\}\r$/ { gsub(/[ {}\r]/, ""); kind[++depth] = $0; line[depth] = 0; ++size[$0]; next }
{
    # The weather has a line for each region that is not fair.
    place = kind[depth] ":" (kind[depth] == "WeatherPatterns" ? 1 : ++line[depth])
    if (length > size[place]) size[place] = length
}
END { for (place in size) print place, size[place] }
