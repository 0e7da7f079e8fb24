var file = "sys:data/notes.txt";
function all() {
  var text = new File(file).readText();
  return text ? text.split("\n") : [];
}
function keep() {
  var field = document.getElementById("note");
  if (!field.value) return;
  new File(file).writeText(all().concat(field.value).join("\n"));
  field.value = "";
  show();
}
function show() {
  var notes = all(), markup = "";
  for (var i = notes.length - 1; i >= 0; i--) markup += "<div><font>" + notes[i] + "</font></div>";
  document.getElementById("notes").innerHTML =
    "<div><font>" + notes.length + " notes</font></div>" + markup;
}
