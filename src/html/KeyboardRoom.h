// How far a page has moved up for the keyboard. A layout puts its bars and dialogs to where they stand
// without one, so whoever lays out moves the page again.
#pragma once

struct KeyboardRoom {
    int shift = 0;  // negative: up
};
