// Fills generated/fontpack with the fonts that documents are shown in, what the editors need to choose among them, and
// the fonts' licences. Runs when the folder is missing or when anything it is made of has changed.
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ensureFontEngine } from './build-fontengine.mjs';
import { unpackDebianPackages } from './fontpack/debian.mjs';
import { debianPackages, families, npmPackages } from './fontpack/fonts.mjs';
import { withModules } from './fontpack/typescript.mjs';
import { packageVersion, root } from './install.mjs';

const target = join(root, 'generated', 'fontpack');
const unpacked = join(root, '.cache', 'fontpack');
const stamp = join(target, 'stamp');
/** The address of the pack from the page root. */
const base = 'fonts/';

/** What the pack is made of. */
function currentHash() {
  const scripts = join(root, 'scripts');
  const files = [
    fileURLToPath(import.meta.url),
    ...readdirSync(join(scripts, 'fontpack')).map((file) => join(scripts, 'fontpack', file)),
    join(root, 'pravik/common/fonts/selection/coverage.ts'),
    join(root, 'viewer/fonts/font-records.ts'),
  ];
  const hash = createHash('sha256');
  for (const file of files.sort()) hash.update(readFileSync(file)).update('\0');
  for (const name of npmPackages) hash.update(`${name}@${packageVersion(name)}\0`);
  return hash.digest('hex').slice(0, 16);
}

const isUpToDate = () => existsSync(stamp) && readFileSync(stamp, 'utf8') === currentHash();

const folderOf = ({ npm, debian }) => (npm ? join(root, 'node_modules', npm) : join(unpacked, debian));

const packFaces = families.flatMap((family) =>
  Object.entries(family.faces).map(([style, path]) => ({
    file: `${family.name.replaceAll(' ', '')}-${style}.ttf`,
    path: join(folderOf(family), path),
    office: family.office,
    panose: family.panose,
    widths: family.widths?.[style],
  })),
);

/** The script that pages load before the engine: the font list, to which the host of the page may add the user's fonts. */
const fontListScript = (list) => `window.g_fonts_path = new URL('.', document.currentScript.src).href;
window.g_fonts_selection_bin = '${Buffer.from(list).toString('base64')}';
try {
  window.parent.APP?.localFonts(window);
} catch {
  // A page of another origin embeds the editor: it has no fonts for it.
}
`;

function copyLicences(folder) {
  mkdirSync(folder);
  for (const name of npmPackages)
    copyFileSync(join(root, 'node_modules', name, 'LICENSE_FONT'), join(folder, `${name.split('/')[1]}.txt`));
  for (const name of debianPackages)
    copyFileSync(join(unpacked, name, 'usr/share/doc', name, 'copyright'), join(folder, `${name}.txt`));
}

async function build() {
  const fresh = `${target}-${process.pid}`;
  rmSync(fresh, { recursive: true, force: true });
  mkdirSync(fresh, { recursive: true });
  try {
    unpackDebianPackages(debianPackages, unpacked);
    const faces = packFaces.map((face) => ({ ...face, path: join(fresh, face.file) }));
    for (const { file, path } of packFaces) copyFileSync(path, join(fresh, file));
    const list = await withModules(async (load) => {
      const { adjustWidths } = await load('/scripts/fontpack/adjustWidths.ts');
      for (const { path, widths } of faces) if (widths) await adjustWidths(path, widths);
      const { makeSelectionList } = await load('/scripts/fontpack/selectionList.ts');
      return makeSelectionList(faces);
    });
    writeFileSync(join(fresh, 'AllFonts.js'), fontListScript(list));
    const manifest = { base, files: packFaces.map(({ file }) => file) };
    writeFileSync(join(fresh, 'fonts-manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`);
    copyLicences(join(fresh, 'licences'));
    writeFileSync(join(fresh, 'stamp'), currentHash());
    rmSync(target, { recursive: true, force: true });
    renameSync(fresh, target);
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
}

export async function ensureFontPack() {
  if (isUpToDate()) return;
  await ensureFontEngine();
  console.log('Gathering the fonts…');
  try {
    await build();
  } catch (error) {
    // Another process may have finished the same pack meanwhile.
    if (!isUpToDate()) throw new Error(`The font pack cannot be made here: ${error.message}`);
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await ensureFontPack();
