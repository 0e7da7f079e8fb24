// Calls any function of the app's page as it is, with values of any kind, and gets what it returns:
//
//     Bridge.call("util.md5", "text").then(show);
//
// bridgeserver.js is the other side.
(function () {
  "use strict";

  var calls = new Map();  // those that wait for their answer, by number
  var lastNumber = 0;
  var notifyPage = Bridge.bridgeNotify;

  Bridge.call = function (name, ...values) {
    return new Promise(function (resolve, reject) {
      calls.set(++lastNumber, {resolve: resolve, reject: reject});
      Bridge.callByNotify("_bridge_serve", lastNumber, name, encodeURIComponent(JSON.stringify(values)));
    });
  };

  Bridge.bridgeNotify = function (answer) {
    var call = answer && calls.get(answer.bridgeCall);
    if (!call) return notifyPage(...arguments);
    calls.delete(answer.bridgeCall);
    if ("error" in answer) call.reject(new Error(answer.error));
    else call.resolve(answer.value);
  };
})();
