// The teas, and the database that remembers every cup. All pages of the app use this file.
var teas = {
  green: { colour: "#8fb63c", degrees: 75, seconds: 120 },
  black: { colour: "#8c3b1e", degrees: 95, seconds: 240 },
  oolong: { colour: "#c98a2b", degrees: 90, seconds: 180 },
  mint: { colour: "#3aa676", degrees: 100, seconds: 300 },
  taste: { colour: "#9aa5b1", degrees: 95, seconds: 10 }
};

// Runs the function with the open database and closes that again.
function withCups(use) {
  var db = new DB();
  db.open("tea.db3");  // all apps see it: name yours after your app
  if (!db.isTableExist("cups")) db.createTable("cups", ["tea text", "day text"]);
  var answer = use(db);
  db.close();
  return answer;
}

function minutes(seconds) {
  var rest = seconds % 60;
  return Math.floor(seconds / 60) + ":" + (rest > 9 ? "" : "0") + rest;
}
