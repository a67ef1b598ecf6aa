// The floors of the house: what a file loads when it runs lies on its own floor or on a lower one. Types may come from
// anywhere, and tests load what they like.
import { readdirSync, readFileSync } from 'node:fs';
import { join, posix, sep } from 'node:path';

/** Lowest first. A file belongs to the longest name that fits. */
const floors = [
  ['fontengine', 'pravik/common/base'],
  ['pravik/common/history', 'pravik/common/intervals', 'pravik/common/macros', 'pravik/common/numbers'],
  ['pravik/common/language', 'pravik/common/protection', 'pravik/common/shortcuts', 'pravik/common/xml'],
  ['pravik/common/fonts', 'pravik/common/graphics', 'pravik/common/images', 'pravik/common/text'],
  ['pravik/common/search', 'pravik/common/textImport', 'pravik/common/view'],
  ['pravik/common/format'],
  ['pravik/common/formatting'],
  ['pravik/common/shapes'],
  ['pravik/common/customxml', 'pravik/common/interaction', 'pravik/common/properties'],
  ['pravik/common/charts', 'pravik/common/smartart'],
  ['pravik/common'],
  ['converter'],
  ['pravik/word'],
  ['pravik/exchange'],
  ['pravik/word/api', 'pravik/word/builder', 'pravik/word/index.ts'],
  ['pravik/cell', 'pravik/slide'],
  ['pravik/pdf'],
  ['viewer'],
  ['ombrel/apps/api', 'ombrel/apps/common'],
  ['ombrel/apps/documenteditor'],
  ['ombrel/apps/presentationeditor', 'ombrel/apps/spreadsheeteditor'],
];

/** Who may load what from above, all the same. */
const waysUp = new Map([
  // Drawings hold texts, and texts hold drawings.
  ['pravik/common/shapes/binary', 'pravik/word'],
  ['pravik/common/shapes/objects', 'pravik/word'],
  ['pravik/common/shapes/transfer', 'pravik/word'],
  // Older formats say less than the open standard wants: what follows from it is worked out as the editors do.
  ['converter/odf/sheet', 'pravik/cell'],
  ['converter/xls', 'pravik/cell'],
  ['converter/xmlbook', 'pravik/cell'],
  ['converter/ppt', 'pravik/slide'],
]);

const floorOf = new Map(floors.flatMap((names, floor) => names.map((name) => [name, floor])));

/** What the longest name stands for that a path begins with. */
function forPath(path, names) {
  for (let name = path; name !== '.'; name = posix.dirname(name)) if (names.has(name)) return names.get(name);
  return undefined;
}

const runTimeImport = /^(?:import|export)\s(?!type\b)(?:([^;'"]*?)\sfrom\s)?'([.#][^'?]+)/gm;
const typesAlone = /^\s*\{(?:\s*type\s[^,}]+,?)+\s*\}\s*$/;
const isTest = /\.(?:test|bench|d)\.ts$|\/testing\//;

/** Each import that runs up, as `file -> file`. */
export function upwardImports(root) {
  const found = [];
  for (const top of new Set(floors.flat().map((name) => name.split('/')[0]))) {
    for (const name of readdirSync(join(root, top), { recursive: true })) {
      const file = posix.join(top, name.split(sep).join('/'));
      if (!file.endsWith('.ts') || isTest.test(file)) continue;
      const floor = forPath(file, floorOf);
      for (const [, names, from] of readFileSync(join(root, file), 'utf8').matchAll(runTimeImport)) {
        if (names && typesAlone.test(names)) continue;
        const target = from.startsWith('#') ? from.slice(1) : posix.join(posix.dirname(file), from);
        if (!(forPath(target, floorOf) > floor) || target.startsWith(`${forPath(file, waysUp)}/`)) continue;
        found.push(`${file} -> ${target}`);
      }
    }
  }
  return found;
}
