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
import { families, npmPackages } from './fontpack/fonts.mjs';
import { withModules } from './fontpack/typescript.mjs';
import { installAside, packageVersion, root } from './install.mjs';

const target = join(root, 'generated', 'fontpack');
/**
 * Kept apart from the target, so that what was fetched outlives the replacement of the pack and
 * can be used again.
 */
const unpacked = join(root, '.cache', 'fontpack');
/**
 * Lies within the pack, so it comes and goes with the folder it vouches for.
 */
const stamp = join(target, 'stamp');
/** The address of the pack from the page root. */
const base = 'fonts/';

/** What the pack is made of. */
function currentHash() {
  const scripts = join(root, 'scripts');
  // A source of the pack that lies elsewhere has to be added here, or a change of it will not
  // cause a new build.
  const files = [
    fileURLToPath(import.meta.url),
    ...readdirSync(join(scripts, 'fontpack')).map((file) => join(scripts, 'fontpack', file)),
    join(root, 'pravik/common/fonts/selection/coverage.ts'),
    join(root, 'viewer/fonts/font-records.ts'),
  ];
  const hash = createHash('sha256');
  // Sorted, so that the order in which the folder is listed has no effect on the hash. The zero
  // byte keeps the end of one file from passing for the start of the next.
  for (const file of files.sort()) hash.update(readFileSync(file)).update('\0');
  for (const name of npmPackages) hash.update(`${name}@${packageVersion(name)}\0`);
  return hash.digest('hex').slice(0, 16);
}

const isUpToDate = () => existsSync(stamp) && readFileSync(stamp, 'utf8') === currentHash();

/** The families that can be had on this machine, each with the folder of its package and its licence. */
async function gatherFamilies() {
  // Families may share a package, which is then asked for once.
  const debianPackages = [...new Set(families.flatMap((family) => family.debian ?? []))];
  let reason;
  try {
    await unpackDebianPackages(debianPackages, unpacked);
  } catch (error) {
    // A failure here doesn't end the build: folders left from an earlier run still serve, and the
    // message is kept for the note on what is missing.
    reason = error.message;
  }
  const fromNpm = (family, modules) => {
    const folder = join(modules, family.npm);
    // The font's own licence goes before that of the package. One of the two must exist, since
    // copyLicences can't copy an undefined path.
    const licence = ['LICENSE_FONT', 'LICENSE'].map((name) => join(folder, name)).find((path) => existsSync(path));
    return { ...family, folder, licence };
  };
  const gathered = [];
  const lost = [];
  // Each such family has a node_modules folder of its own in the cache; if that is there already,
  // nothing is installed.
  const gatherAside = async (family) => {
    const folder = join(unpacked, family.name);
    const modules = join(folder, 'node_modules');
    if (existsSync(modules) || (await installAside(`${family.npm}@${family.version}`, folder)))
      gathered.push(fromNpm(family, modules));
    else lost.push(family.name);
  };
  // A version decides first, then npm, then Debian. Families are awaited one after the other, so
  // the result keeps the order of the list.
  for (const family of families) {
    const folder = family.debian && join(unpacked, family.debian);
    if (family.version) await gatherAside(family);
    else if (family.npm) gathered.push(fromNpm(family, join(root, 'node_modules')));
    else if (existsSync(folder))
      gathered.push({ ...family, folder, licence: join(folder, 'usr/share/doc', family.debian, 'copyright') });
    else {
      lost.push(family.name);
      // Substitutes are tried only when the Debian folder is missing; they need both npm and
      // version.
      for (const other of family.instead ?? []) await gatherAside(other);
    }
  }
  if (lost.length) console.log(`Fonts are left out (${lost.join(', ')}): ${reason ?? 'npm install failed'}`);
  return gathered;
}

/**
 * All faces land in one folder, so family names must still differ once their spaces are gone: "A
 * B" in style Bold becomes AB-Bold.ttf.
 */
const facesOf = (gathered) =>
  gathered.flatMap((family) =>
    Object.entries(family.faces).map(([style, path]) => ({
      file: `${family.name.replaceAll(' ', '')}-${style}.ttf`,
      source: join(family.folder, path),
      office: family.office,
      panose: family.panose,
      isLast: family.isLast,
      isRest: family.isRest,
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

function copyLicences(gathered, folder) {
  mkdirSync(folder);
  for (const { npm, debian, licence } of gathered)
    copyFileSync(licence, join(folder, `${debian ?? npm.slice(npm.indexOf('/') + 1)}.txt`));
}

async function build() {
  // The process number keeps simultaneous builds apart, and a place beside the target makes the
  // final step a plain rename.
  const fresh = `${target}-${process.pid}`;
  rmSync(fresh, { recursive: true, force: true });
  mkdirSync(fresh, { recursive: true });
  try {
    const [gathered] = await Promise.all([gatherFamilies(), ensureFontEngine()]);
    // From here on path means the copy, so the steps below change no file of a package.
    const faces = facesOf(gathered).map((face) => ({ ...face, path: join(fresh, face.file) }));
    for (const { source, path } of faces) copyFileSync(source, path);
    // The order matters: widths are adjusted first, then fonts marked isRest are cut with regard
    // to all other faces, and the list is made last, from the files as they will be delivered.
    const list = await withModules(async (load) => {
      const { adjustWidths } = await load('/scripts/fontpack/adjustWidths.ts');
      for (const { path, widths } of faces) if (widths) await adjustWidths(path, widths);
      const { cutToRest } = await load('/scripts/fontpack/cutToRest.ts');
      for (const { path, isRest } of faces) {
        const others = faces.map((other) => other.path).filter((other) => other !== path);
        if (isRest) await cutToRest(path, others);
      }
      const { makeSelectionList } = await load('/scripts/fontpack/selectionList.ts');
      return makeSelectionList(faces);
    });
    writeFileSync(join(fresh, 'AllFonts.js'), fontListScript(list));
    const manifest = { base, files: faces.map(({ file }) => file) };
    writeFileSync(join(fresh, 'fonts-manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`);
    copyLicences(gathered, join(fresh, 'licences'));
    writeFileSync(join(fresh, 'stamp'), currentHash());
    // A rename can't replace a folder that has content, so the old pack goes just before.
    rmSync(target, { recursive: true, force: true });
    renameSync(fresh, target);
  } finally {
    // After a successful rename there is nothing left here, which force allows; after a failure
    // this clears the unfinished folder.
    rmSync(fresh, { recursive: true, force: true });
  }
}

export async function ensureFontPack() {
  if (isUpToDate()) return;
  console.log('Gathering the fonts…');
  try {
    await build();
  } catch (error) {
    // Another process may have finished the same pack meanwhile.
    if (!isUpToDate()) throw new Error(`The font pack cannot be made here: ${error.message}`);
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await ensureFontPack();
