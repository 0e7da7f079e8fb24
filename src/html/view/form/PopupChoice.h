// How a view on a pop-up page answers the view that has opened the page.
#pragma once

class View;

/// Hands the opener a PopupFinishEvent with the index; does nothing on a page that no view has opened.
void reportChoice(View& source, int index);
