// Makes the generated files that the pages need and that are missing.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './install.mjs';

/** Each script makes one generated folder and answers at once when it is up to date. */
const makers = [
  ['build-fontengine.mjs', 'ensureFontEngine'],
  ['build-fontpack.mjs', 'ensureFontPack'],
  ['build-languages.mjs', 'ensureLanguages'],
  ['build-smartarts.mjs', 'ensureSmartArts'],
];

export async function prepare() {
  for (const [script, name] of makers) {
    const path = join(root, 'scripts', script);
    if (existsSync(path)) await (await import(pathToFileURL(path).href))[name]();
  }
}
