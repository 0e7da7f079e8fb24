// A list of orders. The server hands them out in portions, each of which names the one that follows.
var server = "http://demo.example/orders/";
var shown = [];
var older = "2.json";
var asked;

function element(id) { return document.getElementById(id); }

function list() { return element("orders").getDataProvider(); }

// What a real app would have kept from its last run.
function showKeptOrders() {
  var wares = ["star", "heart", "leaf", "sun"], kept = [];
  for (var number = 1030; number > 1020; number--) {
    kept.push({number: number, ware: wares[number % 4], count: number % 5 + 1});
  }
  add(kept);
}

function loadNewest() {
  load("1.json", function (orders) {
    var newest = shown.length ? shown[0].number : 0;  // there may be none, here or on the server
    var news = orders.filter(function (order) { return order.number > newest; }).length;
    if (news > 0 && !element("all").isShow) element("tabs").getTab("allTab").tiptext = news;
    shown = [];
    list().clear();
    list().refreshData();  // the new ones are seen from the first
    add(orders);
  });
}

function loadOlder() {
  if (older) load(older, add);
  else giveUp("end");
}

function load(portion, take) {
  var question = asked = {};
  function arrived(answer) {
    if (question != asked) return;  // a later one is on its way
    try { var data = JSON.parse(answer.responseText); } catch (e) { return failed(); }  // a network's own page
    older = data.next;
    take(data.orders);
  }
  function failed() { giveUp("failed"); }
  new Ajax(server + portion, "get", "", arrived, failed).send();
}

// Showing the data also ends the strip that says "Loading".
function add(orders) {
  shown = shown.concat(orders);
  list().appendItemObjs(orders.map(function (order) {
    return {sign: {src: pictureOf(order)}, name: {text: nameOf(order)}, number: {text: figuresOf(order)}};
  }));
  list().refreshData();
}

function giveUp(reason) {
  list().refreshData();
  var toast = new Toast();
  toast.setText(element(reason).value);
  toast.show();
}

function markSeen() {
  element("tabs").getTab("allTab").tiptext = "";
}

function showOrder() {
  var order = shown[list().getSelectedIndex()];
  element("order").innerHTML =
    "<div class='middle'><img class='large' src='" + pictureOf(order) + "'/></div><div class='gap'/>" +
    "<div class='middle name'>" + nameOf(order) + "</div><div class='middle detail'>" + figuresOf(order) + "</div>";
  element("one").show();
}

function pictureOf(order) { return "res:images/" + order.ware + ".png"; }

function nameOf(order) { return "@{%gallery.bars.app." + order.ware + "%}@"; }

function figuresOf(order) { return "#" + order.number + " · × " + order.count; }
