// The home page greets by the time of day and shows a tile for every app on the device.

function greet() {
  var hour = new Date().getHours();
  var key = hour < 5 || hour > 17 ? "home.evening" : hour < 12 ? "home.morning" : "home.day";
  document.getElementById("hello").innerHTML = "@{%" + key + "%}@";
}

// Runs whenever the page comes to the front, so that a new app is there at once.
function showApps() {
  var folders = new File("sys:apps", true).list(), tiles = "";
  for (var i = 0; i < folders.length; i++) tiles += tile(folders[i]);
  document.getElementById("apps").innerHTML = tiles;
}

function tile(folder) {
  var config = new XMLDocument().parseXmlFile("file:" + folder + "/config.xml");
  var id = config ? text(config, "appid") : "";
  if (!id || id == "home_kest@lumenwise") return "";
  var icon = config.getElementsByName("icon")[0];
  var picture = icon ? icon.getAttribute("logo").replace("res:", "res:{" + id + "}") : "bundle:desktop_app_tab_img.png";
  return "<div class='app' href='script:openapplication(" + id + ")'>" +
         "<img class='icon' src='" + escaped(picture) + "'/>" +
         "<div class='name'>" + escaped(text(config, "appname")) + "</div></div>";
}

// Names such as "Stock & Orders" would break the markup around them.
function escaped(text) {
  return text.replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/'/g, "&#39;");
}

function text(element, name) {
  var child = element.getElementsByName(name)[0];
  return child ? child.text : "";
}
