// Fills generated/smartarts with the diagrams that people choose from: one file with the shapes of all, and one for each with
// its data and definitions. Runs when the folder is missing or when their descriptions or the layout have changed.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { bundle } from './bundle.mjs';
import { root } from './install.mjs';

const target = join(root, 'generated', 'smartarts');
const stamp = join(target, 'stamp');
/**
 * Of the folder of codes only these three count; changes to its other files don't cause a new
 * build.
 */
const codes = ['binary/diagramBinary', 'binary/presentationBinary', 'smartArtTypes'].map(
  (name) => `pravik/common/base/codes/${name}.ts`,
);
const sources = ['pravik/common/smartart', 'pravik/common/shapes/binary', 'scripts/smartarts'];

/**
 * Covers this script, the listed codes and the sources without their tests and benchmarks.
 */
function currentHash() {
  const files = sources.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true })
      .filter((name) => /(?<!\.test|\.bench)\.ts$/.test(name))
      .map((name) => join(root, folder, name)),
  );
  const hash = createHash('sha256').update(readFileSync(fileURLToPath(import.meta.url)));
  files.push(...codes.map((name) => join(root, name)));
  // Sorting makes the hash independent of the order in which folders are listed, and the zero byte
  // marks where one file ends, so that text moved between neighbours changes it.
  for (const file of files.sort()) hash.update(readFileSync(file)).update('\0');
  return hash.digest('hex').slice(0, 16);
}

const isUpToDate = () => existsSync(stamp) && readFileSync(stamp, 'utf8') === currentHash();

async function build() {
  // The process number keeps builds that run at once apart. Standing beside the target, the folder
  // can be moved there by a mere rename.
  const fresh = `${target}-${process.pid}`;
  const program = await bundle(join(root, 'scripts/smartarts/files.ts'));
  try {
    const { presetFiles } = await import(pathToFileURL(program).href);
    const { drawings, data } = await presetFiles();
    for (const folder of ['SmartArtDrawing', 'SmartArtData']) mkdirSync(join(fresh, folder), { recursive: true });
    writeFileSync(join(fresh, 'SmartArtDrawing', 'SmartArtDrawings.bin'), drawings);
    for (const [name, bytes] of data) writeFileSync(join(fresh, 'SmartArtData', `${name}.bin`), bytes);
    writeFileSync(join(fresh, 'stamp'), currentHash());
    // The old folder has to go first, since a rename doesn't replace a folder with files in it.
    // The stamp is already inside the new one, so a folder in place is a complete one.
    rmSync(target, { recursive: true, force: true });
    renameSync(fresh, target);
  } catch (error) {
    // Another build may have been faster.
    if (!isUpToDate()) throw error;
  } finally {
    // After a successful rename the fresh folder is gone already; force keeps that from being an
    // error.
    rmSync(program, { force: true });
    rmSync(fresh, { recursive: true, force: true });
  }
}

export async function ensureSmartArts() {
  if (isUpToDate()) return;
  console.log('Laying out the diagrams…');
  await build();
}

// Builds only when run as a script; an import just gets the function.
if (process.argv[1] === fileURLToPath(import.meta.url)) await ensureSmartArts();
