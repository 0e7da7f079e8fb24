// Notes are rows of a database on the device.
var db = new DB();
db.open(util.getAppId() + ".db3");  // goes with the app
if (!db.isTableExist("notes")) db.createTable("notes", ["text text"]);

// The return key keeps a note and waits for the next one.
function keep(goesOn) {
  var field = document.getElementById("note");
  if (!field.value) return;
  db.insert("notes", ["text"], [field.value]);
  field.value = "";
  savePageData("new");  // or a client that is ended here would offer the kept note as a new one
  show();
  if (goesOn) field.setFocus();
}

function show() {
  var notes = db.query("select text from notes order by rowid desc"), markup = "";
  for (var i = 0; i < notes.length; i++) markup += "<div class='note'>" + asMarkup(notes[i].text) + "</div>";
  document.getElementById("notes").innerHTML = markup || "<div class='empty'>No notes yet</div>";
}

// What people type may hold signs that mean something in markup.
function asMarkup(text) {
  return text.replace(/&/g, "&amp;").replace(/</g, "&lt;");
}
