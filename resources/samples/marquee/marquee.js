// Lets the lines in front of this script run across their box. Each marquee of a page loads it once more.
(function () {
  "use strict";
  var box = document.currentScript.previousElementSibling;
  var width = box.clientWidth, height = parseFloat(box.style.minHeight);
  var faces = { TimesRoman: '"Times New Roman", serif', Courier: '"Courier New", monospace' };
  var standsStill = matchMedia("(prefers-reduced-motion: reduce)").matches;
  var pixelsPerSecond = 15;
  var runs = [];

  // Without a script the link lies over its text.
  function joinLink(text, link) {
    if (!link.getAttribute("href")) return link.remove();
    link.removeAttribute("style");
    link.style.color = "inherit";
    link.appendChild(text);
  }

  function begin(line) {
    var text = line.querySelector("span"), link = line.querySelector("a"), look = link.dataset, style = line.style;
    joinLink(text, link);
    style.cssText = "position:absolute;left:0;margin:0;white-space:pre;line-height:1.1";
    style.fontFamily = faces[look.face] || look.face + ", sans-serif";
    style.fontSize = look.size + "px";
    style.fontWeight = /BOLD/.test(look.style) ? "bold" : "normal";
    style.fontStyle = /ITALIC/.test(look.style) ? "italic" : "normal";
    style.color = "rgb(" + look.color + ")";
    var room = height - line.offsetHeight;
    style.top = (look.place === "TOP" ? 0 : look.place === "BOTTOM" ? room : room / 2) + "px";

    var length = line.offsetWidth;
    if (standsStill) return (style.left = Math.max(0, (width - length) / 2) + "px");
    var ends = [{ transform: "translateX(" + -length + "px)" }, { transform: "translateX(" + width + "px)" }];
    if (look.direction === "LEFTWARDS") ends.reverse();
    var milliseconds = (1000 * (width + length)) / (pixelsPerSecond * text.dataset.speed);
    // From the middle, so that there is something to read at once.
    runs.push(line.animate(ends, { duration: milliseconds, iterations: Infinity, iterationStart: 0.5 }));
  }

  box.style.height = height + "px";
  box.style.background = "rgb(" + box.dataset.ground + ")";
  box.querySelectorAll("p").forEach(begin);

  // A link that runs away is hard to catch.
  function each(action) {
    return function () {
      runs.forEach(function (run) { run[action](); });
    };
  }
  box.addEventListener("mouseenter", each("pause"));
  box.addEventListener("mouseleave", each("play"));
  box.addEventListener("focusin", each("pause"));
  box.addEventListener("focusout", each("play"));
})();
