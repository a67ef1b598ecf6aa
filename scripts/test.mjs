// Everything that must hold: types, lint, unit tests, the build, and the built pages in a browser.
import { spawn } from 'node:child_process';
import { findChromium, installPackages, needTools, root } from './install.mjs';
import { prepare } from './prepare.mjs';

const started = Date.now();
const env = { ...process.env };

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
      done(code === 0);
    });
  });
}

/** Waits for steps, and ends the run if one of them has failed. */
async function pass(...steps) {
  const results = await Promise.all(steps);
  if (!results.every(Boolean)) process.exit(1);
}

installPackages();
const check = start('types and lint', ['scripts/check.mjs'], true);
needTools({ pdftotext: 'poppler-utils', qpdf: 'qpdf' });
env.CHROMIUM = findChromium();
await prepare();
const vitest = ['node_modules/vitest/vitest.mjs', 'run', '--project'];
await pass(check, start('build', ['scripts/build.mjs'], true), start('unit tests', [...vitest, 'unit']));
await pass(start('browser tests', [...vitest, 'browser']));
console.log(`\nAll passed in ${((Date.now() - started) / 1000).toFixed(0)} s.`);
