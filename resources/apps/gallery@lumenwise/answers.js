// Shows what a row has found out in the block of the class "answer" below it.
function answer(id, text) {
  var block = document.getElementById(id);
  block.innerHTML = String(text).replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/\n/g, "<br/>");
  block.style.display = "block";
}
