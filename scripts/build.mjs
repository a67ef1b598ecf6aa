// Builds the pages into dist/.
import { installPackages, root, run } from './install.mjs';
import { prepare } from './prepare.mjs';

installPackages();
await prepare();
// Runs Vite under this same Node and exits with what run returns.
process.exit(run(process.execPath, [`${root}/node_modules/vite/bin/vite.js`, 'build', '--logLevel', 'warn']));
