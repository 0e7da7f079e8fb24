// Notes are rows of a database that belongs to this app.
var db = new DB();
db.open("notes.db", "");
if (!db.isTableExist("notes")) db.execute("create table notes(text)");

function keep() {
  var field = document.getElementById("note");
  if (!field.value) return;
  db.insert("notes", ["text"], [field.value]);
  field.value = "";
  show();
}

function show() {
  var notes = db.query("select text from notes order by rowid desc");
  if (notes.length == 0) return;
  var markup = "";
  for (var i = 0; i < notes.length; i++) markup += "<div class='name'>" + notes[i].text + "</div>";
  document.getElementById("notes").innerHTML = markup;
}
