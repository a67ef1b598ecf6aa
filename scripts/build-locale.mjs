// Writes the English texts of the interface, which stand in its code, into the locale folders: what translators begin
// with. Says which texts the other languages lack, and which they keep though nothing shows them.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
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

const apps = join(root, 'ombrel/apps');

/** What the `en.json` of each locale folder has to say: its `file`, its `texts` and, as that is written, its `content`. */
export function englishTexts() {
  const folders = new Map();
  for (const name of readdirSync(apps, { recursive: true }).sort()) {
    if (!name.endsWith('.ts') || name.endsWith('.test.ts')) continue;
    for (const [scope, texts] of textsOf(readFileSync(join(apps, name), 'utf8'))) {
      const folder = folderOf(scope);
      const entries = Object.entries(texts).map(([key, text]) => [`${scope}.${key}`, text]);
      folders.set(folder, { ...folders.get(folder), ...Object.fromEntries(entries) });
    }
  }
  return [...folders].map(([folder, english]) => {
    const texts = Object.fromEntries(Object.entries(english).sort(([a], [b]) => (a < b ? -1 : 1)));
    return { file: join(folder, 'en.json'), texts, content: `${JSON.stringify(texts, null, 2)}\n` };
  });
}

function write({ file, texts, content }) {
  const folder = dirname(file);
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, content);
  for (const name of readdirSync(folder).filter((other) => other !== 'en.json')) {
    const translated = JSON.parse(readFileSync(join(folder, name), 'utf8'));
    const missing = Object.keys(texts).filter((key) => !Object.hasOwn(translated, key));
    const unused = Object.keys(translated).filter((key) => !Object.hasOwn(texts, key));
    if (missing.length) console.log(`${join(folder, name)} lacks ${missing.length}:\n  ${missing.join('\n  ')}`);
    if (unused.length) console.log(`${join(folder, name)} has unused ones:\n  ${unused.join('\n  ')}`);
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  englishTexts().forEach(write);
  for (const place of findEarlyTexts(apps)) console.log(`${place} is read before its language is there`);
}
