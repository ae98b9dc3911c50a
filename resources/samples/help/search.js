const field = document.getElementById("words");
const list = document.getElementById("found");
const count = document.getElementById("count");

const entries = [...list.children].map((item) => ({
  item,
  title: item.firstChild.textContent.toLowerCase(),
  words: item.dataset.words.toLowerCase(),
  text: item.dataset.text,
}));

for (const entry of entries) {
  const lines = document.createElement("p");
  entry.item.append(lines);
  entry.lines = lines;
}

// Title, index and text count in this order; each word must be in one of them.
function placeOf(entry, words) {
  const text = entry.text.toLowerCase();
  let place = 0;
  for (const word of words) {
    if (entry.title.includes(word)) continue;
    if (entry.words.includes(word)) place += 1;
    else if (text.includes(word)) place += 3;
    else return -1;
  }
  return place;
}

// The sentence with the first word that is found.
function sentenceOf(entry, words) {
  const sentences = entry.text.match(/[^.!?\n]+[.!?]*/g) || [""];
  const has = (sentence) => words.some((word) => sentence.toLowerCase().includes(word));
  return (sentences.find(has) || sentences[0]).trim();
}

function search() {
  const words = field.value.toLowerCase().split(/\s+/).filter(Boolean);
  const found = entries
    .map((entry) => ({ entry, place: placeOf(entry, words) }))
    .filter(({ place }) => words.length > 0 && place >= 0)
    .sort((a, b) => a.place - b.place)
    .map(({ entry }) => entry);
  for (const entry of found) entry.lines.textContent = sentenceOf(entry, words);
  list.replaceChildren(...found.map((entry) => entry.item));
  count.textContent =
    words.length === 0 ? "" : found.length === 0 ? "Nothing found. Try a single word." : `${found.length} found`;
}

field.addEventListener("input", search);
search();
