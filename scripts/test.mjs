// Everything that must hold: types, lint, unit tests, the build, and the built pages in a browser.
import { spawn } from 'node:child_process';
import { findChromium, installPackages, needTools, root } from './install.mjs';
import { prepare } from './prepare.mjs';

const started = Date.now();
const env = { ...process.env };
/** Each step runs, whatever came of those before it: one run tells all that is wrong. */
const failed = [];

/** Starts a step. What it says is shown while it runs, or, beside another step, once it has ended. */
function start(name, args, isBeside = false) {
  const from = Date.now();
  if (!isBeside) console.log(`\n── ${name}`);
  const child = spawn(process.execPath, args, { cwd: root, env, stdio: isBeside ? 'pipe' : 'inherit' });
  let text = '';
  child.stdout?.on('data', (data) => (text += data));
  child.stderr?.on('data', (data) => (text += data));
  return new Promise((done, fail) => {
    child.on('error', fail);
    child.on('close', (code) => {
      if (isBeside) console.log(`\n── ${name}\n${text.trimEnd()}`);
      console.log(`── ${name}: ${code === 0 ? 'passed' : 'failed'} in ${((Date.now() - from) / 1000).toFixed(1)} s`);
      if (code !== 0) failed.push(name);
      done();
    });
  });
}

installPackages();
const check = start('types and lint', ['scripts/check.mjs'], true);
needTools({ pdftotext: 'poppler-utils', qpdf: 'qpdf' });
env.CHROMIUM = findChromium();
await prepare();
const vitest = ['node_modules/vitest/vitest.mjs', 'run', '--project'];
await Promise.all([check, start('build', ['scripts/build.mjs'], true), start('unit tests', [...vitest, 'unit'])]);
if (failed.includes('build')) console.log('\nWithout a build, the browser tests have nothing to open.');
else await start('browser tests', [...vitest, 'browser']);
const time = `${((Date.now() - started) / 1000).toFixed(0)} s`;
console.log(failed.length ? `\nFailed after ${time}: ${failed.join(', ')}.` : `\nAll passed in ${time}.`);
process.exit(failed.length ? 1 : 0);
