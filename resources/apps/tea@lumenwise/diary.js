// One bar for each of the last days, longer with every cup.
function show() {
  var days = withCups(function (db) {
    return db.query("select day, count(*) as cups from cups group by day order by day desc limit 7");
  });
  if (days.length == 0) return;
  var rows = "";
  for (var i = 0; i < days.length; i++) {
    rows += "<div class='row'><div class='day'>" + days[i].day.substring(5) + "</div>" +
            "<div class='cups' style='width:" + Math.min(60, 8 + 6 * days[i].cups) + "%'>" + days[i].cups + "</div></div>";
  }
  document.getElementById("days").innerHTML = rows;
  document.getElementById("clear").style.display = "block";
}

function clearDiary() {
  confirm("@{%tea.sure%}@", function () {
    withCups(function (db) { db.deleteData("cups", [], []); });
    close();
  });
}
