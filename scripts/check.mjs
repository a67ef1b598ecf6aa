// Types, lint, format and early texts in seconds. With --fix it also mends what can be mended.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { installPackages, root } from './install.mjs';

installPackages();
const fix = process.argv.includes('--fix');
/**
 * Paths narrow only what Biome reads; the other checks ignore them.
 */
const paths = process.argv.slice(2).filter((argument) => !argument.startsWith('--'));

/**
 * Gathers what a tool prints on both streams. One that can't be started resolves with code 1 and
 * the error as its text, so that the other checks still report.
 */
function start(name, args) {
  const child = spawn(join(root, 'node_modules', '.bin', name), args, {
    cwd: root,
    shell: process.platform === 'win32',
  });
  let text = '';
  child.stdout.on('data', (data) => (text += data));
  child.stderr.on('data', (data) => (text += data));
  return new Promise((done) => {
    child.on('error', (error) => done({ name, code: 1, text: String(error) }));
    child.on('close', (code) => done({ name, code, text }));
  });
}

/** Texts that nobody could translate. */
async function checkTexts() {
  // Loaded here because earlyTexts.mjs imports vite: a static import would run before
  // installPackages.
  const { findEarlyTexts } = await import('./earlyTexts.mjs');
  const places = findEarlyTexts(join(root, 'ombrel', 'apps'));
  // The number of places stands in for an exit code: 0 passes, 3 places fail.
  return { name: 'texts read before their language is there', code: places.length, text: places.join('\n') };
}

/** English texts that translators don't know of yet. */
async function checkLocale() {
  const { englishTexts } = await import('./build-locale.mjs');
  // A missing file counts as stale, too; existsSync goes first because readFileSync would throw.
  const stale = englishTexts().filter(
    ({ file, content }) => !existsSync(file) || readFileSync(file, 'utf8') !== content,
  );
  const lines = stale.map(({ file }) => `${relative(root, file)} is not up to date: npm run texts`);
  return { name: 'texts for translators', code: lines.length, text: lines.join('\n') };
}

/** What would have to know the floors above it. */
async function checkFloors() {
  const { upwardImports } = await import('./floors.mjs');
  const found = upwardImports(root);
  const help = found.length ? '\nEither it belongs elsewhere, or it reaches what it needs through a namespace.' : '';
  return { name: 'imports that run up the floors', code: found.length, text: found.join('\n') + help };
}

/**
 * All run at the same time, yet results keep this order, whichever ends first.
 */
const results = await Promise.all([
  start('tsc', ['--noEmit', '--pretty', 'false']),
  start('biome', [
    'check',
    '--max-diagnostics=40',
    '--diagnostic-level=error',
    ...(fix ? ['--write'] : []),
    ...(paths.length ? paths : ['.']),
  ]),
  checkTexts(),
  checkLocale(),
  checkFloors(),
]);
for (const { name, code, text } of results) {
  console.log(code === 0 ? `${name}: fine` : `${name}:\n${text}`);
}
// Comes after all reports are printed. Any code but 0 fails, even the null of a tool that a signal
// ended.
process.exit(results.some(({ code }) => code !== 0) ? 1 : 0);
