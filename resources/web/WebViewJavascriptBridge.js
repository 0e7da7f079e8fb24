// What every adapted web page gets: nativePage, browser and localCache. The client declares the variables that
// begin with "_private_" before this script.
(function () {
  "use strict";

  // The engine follows no address of more than 2 MB, and lets a page have 1,000 frames.
  var longestText = 200000, longestAddress = 2000000, mostFrames = 800;
  var frames = 0, held = [];  // those that carry a request now, and the addresses that wait for one

  function base64(text) {
    return btoa(unescape(encodeURIComponent(text)));
  }

  function send(text) {
    ++nativePage.sent;
    nativePage.navigate("applewebdata://bridge/_objectc_webview_executescript_" + base64(text));
  }

  // The engine knows the page by an address of its own, and would send there what names no other.
  function giveAddress(form) {
    var before = form.getAttribute("action");
    if (before || !/^http/.test(_private_address_)) return;
    form.setAttribute("action", _private_address_);
    // On the way back what was typed there is given to the form that names the same address.
    setTimeout(function () {
      if (form.getAttribute("action") != _private_address_) return;
      before == null ? form.removeAttribute("action") : form.setAttribute("action", before);
    });
  }
  addEventListener("submit", function (event) { giveAddress(event.target); }, true);
  var submit = HTMLFormElement.prototype.submit;  // no event tells of it
  HTMLFormElement.prototype.submit = function () {
    giveAddress(this);
    submit.call(this);
  };
  // To the engine "#" leads to another page, which would take the place of a form that the link has just sent.
  addEventListener("click", function (event) {
    var link = event.composedPath().find(function (one) { return one.matches && one.matches("a, area"); });
    var place = link && link.getAttribute("href");
    if (!/^#/.test(place)) return;
    link.setAttribute("href", location.href.split("#")[0] + place);
    setTimeout(function () { link.setAttribute("href", place); });
  });

  window.nativePage = {
    sent: 0,  // the client lets a link wait until it has as many
    // Runs script text in the app's page. Texts arrive in the order in which they are sent, and before the
    // page that a link leads to next.
    executeScript: function (code) {
      var text = String(code);
      if (text.length <= longestText) return send(text);
      for (var at = 0; at < text.length; at += longestText)
        send("_private_text = " + (at ? "_private_text + " : "") + JSON.stringify(text.substr(at, longestText)));
      send("(0, eval)(_private_text)");
    },
    // Whether links are followed.
    setAction: function (on) {
      nativePage.executeScript("_private_setAction(" + Boolean(on) + ")");
    },
    // The client is ready for the next text: none waits for that.
    sendNeWRequest: function () {},
    // Carries a request to the client. In a frame of its own it disturbs neither the page nor other requests.
    navigate: function (address) {
      if (address.length > longestAddress) throw new Error("The app takes no more than 2 MB at once");
      if (frames == mostFrames) return held.push(address);
      ++frames;
      var frame = document.createElement("iframe");
      frame.style.display = "none";
      frame.src = address;
      (document.head || document.documentElement).appendChild(frame);
      setTimeout(function () {
        frame.remove();
        --frames;
        if (held.length > 0) nativePage.navigate(held.shift());
      }, 10000);
    }
  };

  window.browser = {
    // A page for this browser, or any link that the app's page can open.
    load: function (link) {
      nativePage.executeScript('browser.load("' + link + '")');
    },
    // Where the web page can fetch an address that it makes up itself.
    getAdapterUrlPath: function (address) {
      if (/^res:/.test(address)) return "file://" + _private_appPath_ + "/" + address.slice(4);
      return /^https?:/.test(address) ? _private_serverip_.replace("URLPLACEHOLDERFORVANTRO", base64(address))
                                      : address;
    }
  };

  var texts = new Map(Object.entries(_private_strList));
  var arrays = new Map(Object.entries(_private_arrayList));  // as JSON

  // The last argument tells the app's page that we know of the change.
  function tellPage(name, values) {
    nativePage.executeScript("localCache." + name + "(" + JSON.stringify(values).slice(1, -1) + ",true)");
  }

  // The same values as the localCache of the app's page, which calls the functions that begin with "syn".
  window.localCache = {
    get: function (key) {
      return texts.has(String(key)) ? texts.get(String(key)) : null;
    },
    getArray: function (key) {
      return JSON.parse(arrays.get(String(key)) || "null");
    },
    set: function (key, value) {
      texts.set(String(key), String(value));
      tellPage("set", [String(key), String(value)]);
      return true;
    },
    setArray: function (key, elements) {
      var mark = "_OBJECTC_CONNECTOR_";
      arrays.set(String(key), JSON.stringify(elements.map(String)));
      tellPage("setArray", [String(key), "[" + elements.map(function (each) { return mark + each + mark; }) + "]"]);
      return true;
    },
    remove: function (key) {
      tellPage("remove", [String(key)]);
      return texts.delete(String(key));
    },
    removeArray: function (key) {
      tellPage("removeArray", [String(key)]);
      return arrays.delete(String(key));
    },
    synStrFromPage: function (key, value) { texts.set(key, value); },
    synArrayFromPage: function (key, json) { arrays.set(key, json); },
    synRemoveStrFromPage: function (key) { texts.delete(key); },
    synRemoveArrayFromPage: function (key) { arrays.delete(key); }
  };
})();
