// Asks the server for the weather and shows the answer. Who has tapped for it sees that it is asked.
function load(isShown) {
  new Ajax("http://demo/weather.json", "get", "", show, failed, "", isShown).send();
}

function show(answer) {
  var days = JSON.parse(answer.responseText), rows = "";
  document.getElementById("now").innerHTML =
    "<img class='picture' src='images/" + days[0].picture + ".png'/>" +
    "<div class='degrees'>" + days[0].degrees + "°</div><div class='sky'>" + days[0].sky + "</div>";
  for (var i = 1; i < days.length; i++) {
    rows += "<div class='day'><img class='small' src='images/" + days[i].picture + ".png'/>" +
            "<div class='name'>" + days[i].name + "</div><div class='value'>" + days[i].degrees + "°</div></div>";
  }
  document.getElementById("days").innerHTML = rows;
}

function failed() {
  // An older forecast is better than none.
  if (!document.getElementById("days").innerHTML)
    document.getElementById("now").innerHTML = "<div class='sky'>No forecast</div>";
  alert("The weather can't be fetched. Is the server running?");
}
