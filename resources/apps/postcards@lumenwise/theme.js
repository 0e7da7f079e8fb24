// A theme is a folder below "theme": pages find its files with "theme:". The client keeps the chosen one in
// the database of the app.
function changeTheme() {
  var db = new DB(), id = "postcards@lumenwise";
  db.open(id + ".db3");
  var stored = db.query("select valuestr from appinfolist where keystr='theme'");
  if (stored.length == 0) {
    db.insert("appinfolist", ["appid", "keystr", "valuestr"], [id, "theme", "night"]);
  } else {
    db.update("appinfolist", ["valuestr"], [stored[0].valuestr == "night" ? "day" : "night"], ["keystr"], ["theme"]);
  }
  db.close();
  open("script:reloadapp");
}
