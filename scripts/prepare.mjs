// Makes the generated files that the pages need and that are missing.
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';

/** Each script makes one generated folder, and answers at once when it is up to date. */
const ensure = async (script, name) => (await import(`./${script}`))[name]();

/** The same in a thread of its own, for work without pauses: the others would wait for it. */
const ensureBeside = (script) => once(new Worker(new URL(script, import.meta.url)), 'exit');

export async function prepare() {
  await Promise.all([
    ensure('build-fontengine.mjs', 'ensureFontEngine'),
    ensure('build-fontpack.mjs', 'ensureFontPack'),
    ensureBeside('build-languages.mjs'),
  ]);
  // Diagrams are laid out with the fonts.
  await ensure('build-smartarts.mjs', 'ensureSmartArts');
}
