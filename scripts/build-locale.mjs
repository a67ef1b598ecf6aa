// Writes the English texts of the interface, which stand in its code, into the locale folders: what translators begin
// with. Says which texts the other languages lack, and which they keep though nothing shows them.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { findEarlyTexts } from './earlyTexts.mjs';
import { root } from './install.mjs';

const editors = { DE: 'documenteditor', PE: 'presentationeditor', SSE: 'spreadsheeteditor' };
const folderOf = (scope) => join(root, 'ombrel/apps', editors[scope.split('.')[0]] ?? 'common', 'main/locale');

// Quoted texts and comments are taken whole, since they may hold braces.
const quoted = /'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"|`(?:\\.|[^`\\])*`|\/\/.*/;
const literals = new RegExp(String.raw`\btexts\(\s*'([\w.]+)',\s*(\{(?:${quoted.source}|[^'"{}\x60])*\})`, 'g');

/** The object literals of `texts('Scope', { … })`: plain texts by key. */
function* textsOf(source) {
  for (const { 1: scope, 2: literal } of source.matchAll(literals)) {
    yield [scope, new Function(`return ${literal}`)()];
  }
}

const folders = new Map();
const apps = join(root, 'ombrel/apps');
for (const file of readdirSync(apps, { recursive: true }).sort()) {
  if (!file.endsWith('.ts') || file.endsWith('.test.ts')) continue;
  for (const [scope, texts] of textsOf(readFileSync(join(apps, file), 'utf8'))) {
    const folder = folderOf(scope);
    const entries = Object.entries(texts).map(([key, text]) => [`${scope}.${key}`, text]);
    folders.set(folder, { ...folders.get(folder), ...Object.fromEntries(entries) });
  }
}

for (const [folder, english] of folders) {
  mkdirSync(folder, { recursive: true });
  const sorted = Object.fromEntries(Object.entries(english).sort(([a], [b]) => (a < b ? -1 : 1)));
  writeFileSync(join(folder, 'en.json'), `${JSON.stringify(sorted, null, 2)}\n`);
  for (const name of readdirSync(folder).filter((other) => other !== 'en.json')) {
    const translated = JSON.parse(readFileSync(join(folder, name), 'utf8'));
    const missing = Object.keys(english).filter((key) => !Object.hasOwn(translated, key));
    const unused = Object.keys(translated).filter((key) => !Object.hasOwn(english, key));
    if (missing.length) console.log(`${join(folder, name)} lacks ${missing.length}:\n  ${missing.join('\n  ')}`);
    if (unused.length) console.log(`${join(folder, name)} has unused ones:\n  ${unused.join('\n  ')}`);
  }
}

for (const place of findEarlyTexts(apps)) console.log(`${place} is read before its language is there`);
