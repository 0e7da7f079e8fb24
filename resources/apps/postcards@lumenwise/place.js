// One page for all places: the link that opens it says which one. It lies in the folder "page", so other
// programs can open it too: kest://open/postcards/place?name=sea
var places = ["sea", "mountains", "desert", "city"];
var place = getParameter("name");
if (places.indexOf(place) < 0) place = places[0];

function show() {
  document.getElementById("picture").src = "res:images/" + place + ".png";
  document.getElementById("name").innerHTML = "@{%postcards." + place + "%}@";
  document.getElementById("text").innerHTML = "@{%postcards." + place + ".text%}@";
  var next = places[(places.indexOf(place) + 1) % places.length];
  document.getElementById("next").href = "place.xhtml?name=" + next;
}

function openFacts() {
  open("res:facts.xhtml", true, true, "", "name=" + place);
}

function send() {
  confirm("@{%postcards.sure%}@", function () { alert("@{%postcards.sent%}@"); });
}
