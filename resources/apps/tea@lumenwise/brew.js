// Counts down once a second and notes the cup when the tea is ready.
var name = getParameter("tea"), tea = teas[name], left = tea.seconds, timer = 0;

function show() {
  document.getElementById("name").innerHTML = "@{%tea." + name + "%}@";
  document.getElementById("bar").style.backgroundColor = tea.colour;
  showTime();
}

function showTime() {
  document.getElementById("clock").innerHTML = minutes(left);
  document.getElementById("bar").style.width = 100 * (tea.seconds - left) / tea.seconds + "%";
}

function start() {
  if (timer) return;
  document.getElementById("before").style.display = "none";
  timer = setInterval("tick()", 1000);
}

function leave() {
  if (timer && left > 0) confirm("@{%tea.leave%}@", close);
  else close();
}

function tick() {
  left--;
  showTime();
  if (left > 0) return;
  clearInterval(timer);
  withCups(function (db) {
    db.insert("cups", ["tea", "day"], [name, new Date().toDateString()]);
  });
  alert("@{%tea.ready%}@", close);
}
