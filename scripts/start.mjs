// Installs and builds what is missing, serves the pages and prints the viewer's address. With --sources the pages are made
// of the sources as they are: changes show at once, but each document takes long to open.
import { installPackages, root } from './install.mjs';

installPackages();
const { prepare } = await import('./prepare.mjs');
await prepare();
const { build, createServer, preview } = await import('vite');
const options = { root, clearScreen: false, logLevel: 'warn' };
let server;
if (process.argv.includes('--sources')) {
  server = await createServer(options);
  await server.listen();
} else {
  await build(options);
  server = await preview(options);
}
const address = server.resolvedUrls?.local[0] ?? 'http://127.0.0.1:8080/';
console.log(
  `\n  The viewer is at ${address}viewer/index.html\n  Two people in one document: ${address}relay/page\n  Stop it with Ctrl+C.\n`,
);
