function showTeas() {
  var rows = "";
  for (var name in teas) {
    var tea = teas[name];
    rows += "<div class='row' href='brew.xhtml?tea=" + name + "'>" +
            "<div class='dot' style='background-color:" + tea.colour + "'/>" +
            "<div class='tea'>@{%tea." + name + "%}@</div>" +
            "<div class='how'>" + tea.degrees + " °C · " + minutes(tea.seconds) + "</div></div>";
  }
  document.getElementById("teas").innerHTML = rows;
}

function showCups() {
  var rows = withCups(function (db) {
    return db.query("select count(*) as cups from cups where day=date('now','localtime')");
  });
  document.getElementById("count").innerHTML = rows[0].cups;
}
