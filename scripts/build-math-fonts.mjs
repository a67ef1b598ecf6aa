// Makes the fonts that take the places of old math fonts in pictures, each a few signs under the codes of that font:
//   node scripts/build-math-fonts.mjs
// The result is kept with the code, since those fonts never change.
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './install.mjs';

const source = join(root, 'node_modules/@expo-google-fonts/stix-two-math');
const target = join(root, 'viewer/fonts/math');
const { module } = await runnerImport(join(root, 'scripts/mathfonts/makeMathFonts.ts'));
const { files, faces } = module.makeMathFonts(readFileSync(join(source, '400Regular/STIXTwoMath_400Regular.ttf')));
for (const [name, bytes] of Object.entries(files)) writeFileSync(join(target, name), bytes);
copyFileSync(join(source, 'LICENSE_FONT'), join(target, 'LICENSE_FONT.txt'));
const list = join(target, 'math-fonts.json');
const known = JSON.parse(readFileSync(list, 'utf8'));
const all = Object.entries({ ...known.faces, ...faces }).sort(([first], [second]) => first.localeCompare(second));
writeFileSync(list, `${JSON.stringify({ files: Object.keys(files), faces: Object.fromEntries(all) }, null, 2)}\n`);
