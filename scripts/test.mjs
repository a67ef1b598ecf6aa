// Everything that must hold: types, lint, unit tests, the build, and the built pages in a browser.
import { findChromium, installPackages, needTools, root, run } from './install.mjs';
import { prepare } from './prepare.mjs';

const node = process.execPath;
const started = Date.now();

function step(name, command, args, options) {
  const from = Date.now();
  console.log(`\n── ${name}`);
  const code = run(command, args, options);
  console.log(`── ${name}: ${code === 0 ? 'passed' : 'failed'} in ${((Date.now() - from) / 1000).toFixed(1)} s`);
  if (code !== 0) process.exit(code);
}

installPackages();
needTools({ pdftotext: 'poppler-utils', qpdf: 'qpdf' });
const env = { ...process.env, CHROMIUM: findChromium() };
await prepare();

const vitest = `${root}/node_modules/vitest/vitest.mjs`;
step('types and lint', node, ['scripts/check.mjs']);
step('unit tests', node, [vitest, 'run', '--project', 'unit'], { env });
step('build', node, ['scripts/build.mjs']);
step('browser tests', node, [vitest, 'run', '--project', 'browser'], { env });
console.log(`\nAll passed in ${((Date.now() - started) / 1000).toFixed(0)} s.`);
