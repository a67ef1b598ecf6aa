// Installs and builds what is missing, serves the pages and prints the viewer's address.
import { installPackages } from './install.mjs';

installPackages();
const { prepare } = await import('./prepare.mjs');
await prepare();
const { createServer } = await import('vite');
const server = await createServer({ clearScreen: false, logLevel: 'warn' });
await server.listen();
const address = server.resolvedUrls?.local[0] ?? 'http://127.0.0.1:8080/';
console.log(`\n  The viewer is at ${address}viewer/index.html\n  Stop it with Ctrl+C.\n`);
