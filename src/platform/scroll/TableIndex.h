#pragma once

/// Among the titles of a table's index: a magnifying glass.
inline constexpr char UITableViewIndexSearch[] = "{search}";
