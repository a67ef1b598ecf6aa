// Runs the benchmarks, one file each beside the code it measures.
import { installPackages, root, run } from './install.mjs';
import { prepare } from './prepare.mjs';

installPackages();
await prepare();
const names = process.argv.slice(2);
process.exit(
  run(process.execPath, [`${root}/node_modules/vitest/vitest.mjs`, 'bench', '--run', '--project', 'unit', ...names]),
);
