// Counts down once a second and notes the cup when the tea is ready. Timers stand still while the device sleeps,
// so the clock tells how much is left.
var name = getParameter("tea"), tea = teas[name], left = tea.seconds, timer = 0, end, day;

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
  end = Date.now() + 1000 * tea.seconds;
  day = new Date().toDateString();
  timer = setInterval("tick()", 1000);
}

function leave() {
  if (timer) confirm("@{%tea.leave%}@", close);
  else close();
}

// Each second, and when the client comes back to the front.
function tick() {
  if (!timer) return;
  left = Math.max(0, Math.round((end - Date.now()) / 1000));
  showTime();
  if (left > 0) return;
  clearInterval(timer);
  timer = 0;
  withCups(function (db) {
    db.insert("cups", ["tea", "day"], [name, day]);
  });
  alert("@{%tea.ready%}@", close);
}
