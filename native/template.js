// Lays our files over a project that Capacitor has made, and changes what isn't a file of its own.
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { DOMParser, XMLSerializer } from '@xmldom/xmldom';
import { build, parse } from 'plist';

/** Copies a folder over another one. What both have is merged if it is XML or a property list; otherwise ours replaces it. */
export async function lay(ours, theirs) {
  await mkdir(theirs, { recursive: true });
  for (const entry of await readdir(ours, { withFileTypes: true })) {
    const [from, to] = [`${ours}/${entry.name}`, `${theirs}/${entry.name}`];
    const merged = existsSync(to) && { '.xml': mergedXml, '.plist': mergedList }[extname(to)];
    if (entry.isDirectory()) await lay(from, to);
    else if (merged) await writeFile(to, merged(await readFile(to, 'utf8'), await readFile(from, 'utf8')));
    else await copyFile(from, to);
  }
}

const mergedList = (theirs, ours) => build(Object.assign(parse(theirs), parse(ours)));

function mergedXml(theirs, ours) {
  const [document, addition] = [theirs, ours].map((text) => new DOMParser().parseFromString(text, 'text/xml'));
  merge(document.documentElement, addition.documentElement);
  return new XMLSerializer().serializeToString(document);
}

const nameOf = (element) => [element.tagName, element.getAttribute('name'), element.getAttribute('android:name')].join();

/** Adds the attributes and the content of our element to theirs. Elements in it that both have are merged in the same way; a text is replaced. */
function merge(theirs, ours) {
  for (const { name, value } of ours.attributes) theirs.setAttribute(name, value);
  if (ours.firstChild && !ours.children.length) theirs.textContent = '';
  for (const node of [...ours.childNodes]) {
    const same = node.tagName && [...theirs.children].find((other) => nameOf(other) === nameOf(node));
    if (same) merge(same, node);
    else theirs.appendChild(theirs.ownerDocument.importNode(node, true));
  }
}

/** Replaces texts in a file. One that is neither there nor replaced already is an error: the template or a plugin has changed, and we have to follow. */
export async function replace(file, texts) {
  let content = await readFile(file, 'utf8');
  for (const [old, text] of Object.entries(texts)) {
    if (!content.includes(old) && !content.includes(text)) throw new Error(`${file} has no "${old}"`);
    content = content.replaceAll(old, () => text);
  }
  await writeFile(file, content);
}

/** Adds a file to the Xcode project wherever it has another one that is treated alike. `id` makes its numbers differ from those of the other one. */
export async function addToXcode(name, { like, type, id }) {
  const project = 'ios/App/App.xcodeproj/project.pbxproj';
  const ours = (line) => line.replaceAll(like, name).replace(/lastKnownFileType = [\w.]+/, `lastKnownFileType = ${type}`)
    .replaceAll(/\b([0-9A-F]{22})[0-9A-F]{2}\b/g, `$1${id}`);
  const lines = (await readFile(project, 'utf8')).split('\n');
  await writeFile(project, lines.flatMap((line) => (line.includes(`/* ${like} `) ? [line, ours(line)] : line)).join('\n'));
}
