// Joined to the scripts of a page with isbridge="true": answers Bridge.call of its web pages (bridgeclient.js).
function _bridge_serve(browser, number, name, values) {
  var answer = {bridgeCall: Number(number)};
  try {
    var owner = null, target = window;
    name.split(".").forEach(function (part) {
      owner = target;
      target = owner[part];
    });
    answer.value = target.apply(owner, JSON.parse(decodeURIComponent(values)));
  } catch (error) {
    answer.error = String(error);
  }
  browser.bridgeNotify(JSON.stringify(answer));
}
