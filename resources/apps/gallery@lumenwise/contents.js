// The table of contents is the folder "pages": a folder there is a section, a file in it a page.

// The order of the sections. One without pages isn't shown.
var sections = ["basics", "forms", "bars", "containers", "lists", "tables", "menus", "notices", "charts",
                "media", "files", "maps", "network", "device", "client"];

function showSections() {
  showRows(sections.filter(function (section) { return pagesOf(section).length > 0; })
                   .map(function (section) { return row(section, "res:section.xhtml?name=" + section); }));
}

function showPages(section) {
  if (sections.indexOf(section) < 0) section = sections[0];
  document.getElementById("name").innerHTML = "@{%gallery." + section + "%}@";
  showRows(pagesOf(section).map(function (page) {
    return row(section + "." + page, "res:pages/" + section + "/" + page + ".xhtml");
  }));
}

function pagesOf(section) {
  return new File("res:pages/" + section, true).list()
      .filter(function (path) { return /\.xhtml$/.test(path); })
      .map(function (path) { return path.replace(/^.*\/|\.xhtml$/g, ""); })
      .sort();
}

function row(key, link) {
  return "<div class='row' href='" + link + "'>" +
         "<div>@{%gallery." + key + "%}@</div>" +
         "<div class='detail'>@{%gallery." + key + ".about%}@</div></div>";
}

function showRows(rows) {
  document.getElementById("rows").innerHTML = rows.join("<div class='line'/>");
}
