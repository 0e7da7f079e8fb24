// A multiplication table, larger than any screen.
function fill() {
  var rows = "";
  for (var y = 1; y <= 40; y++) {
    rows += "<tr>";
    for (var x = 1; x <= 20; x++) rows += (x == 1 || y == 1 ? "<td class='head'>" : "<td>") + x * y + "</td>";
    rows += "</tr>";
  }
  document.getElementById("place").innerHTML =
      "<table fixedrow='1' fixedcol='1' border='1' cellpadding='8'>" + rows + "</table>";
}
