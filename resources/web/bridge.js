// For adapted web pages inside a page with isbridge="true": calls of that page's functions, with texts as
// arguments. The function gets the browser object first, and answers through it.
(function () {
  "use strict";

  var result = null;

  function send(scheme, name, values) {
    var texts = values.map(function (value) { return value == null ? "null" : String(value); });
    if (texts[texts.length - 1] === "") texts.push("");  // The app drops an empty text at the end.
    nativePage.navigate(scheme + ":" + encodeURIComponent(name + "(" + texts.join(",,.") + ")"));
  }

  window.Bridge = {
    // Calls name(browser, null, ...values), with up to seven values.
    callRetStr: function (name, ...values) { send("callretstr", name, values); },
    // Calls name(browser, ...values), with up to eight values.
    callByNotify: function (name, ...values) { send("callbynotify", name, values); },

    // Set by browser.bridgeReturnStr(id, text), which also calls onresult(text).
    get result() { return result; },
    set result(text) {
      result = text;
      if (Bridge.onresult) Bridge.onresult(text);
    },
    onresult: null,

    // Called by browser.bridgeNotify(text), with the values that the text describes.
    bridgeNotify: function (...values) {
      if (Bridge.onnotify) Bridge.onnotify(...values);
    },
    onnotify: null
  };
})();
