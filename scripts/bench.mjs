// Runs the benchmarks, one file each beside the code it measures, and that of opening documents in a browser. Names
// choose among them.
import { findChromium, installPackages, root, run } from './install.mjs';
import { prepare } from './prepare.mjs';

installPackages();
await prepare();
const names = process.argv.slice(2);
const vitest = (args, env) =>
  run(process.execPath, [`${root}/node_modules/vitest/vitest.mjs`, ...args], { env: { ...process.env, ...env } });

const others = names.filter((name) => name !== 'opening');
let code = 0;
if (others.length || !names.length) code = vitest(['bench', '--run', '--project', 'unit', ...others]);
if (others.length < names.length || !names.length) {
  const env = { BENCH: 'opening', CHROMIUM: findChromium() };
  code ||= run(process.execPath, [`${root}/scripts/build.mjs`]);
  code ||= vitest(['run', '--project', 'browser', 'tests/browser/opening.test.ts'], env);
}
process.exit(code);
