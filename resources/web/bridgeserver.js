// Joined to the scripts of a page with isbridge="true": answers Bridge.call of its web pages (bridgeclient.js).
async function _bridge_serve(browser, number, name, values) {
  var answer = {bridgeCall: Number(number)};
  try {
    var owner = null, target = window;
    name.split(".").forEach(function (part) {
      owner = target;
      // What "const" declares is no property of the window.
      target = owner === window ? window.eval(part) : owner[part];
    });
    var value = target.apply(owner, JSON.parse(decodeURIComponent(values)));
    answer.value = value instanceof Promise ? await value : value;
  } catch (error) {
    answer.error = String(error);
  }
  browser.bridgeNotify(JSON.stringify(answer));
}
