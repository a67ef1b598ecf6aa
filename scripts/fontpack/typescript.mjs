import { createServer } from 'vite';
import { root } from '../install.mjs';

/** Runs a task that loads TypeScript modules of the project, by their path from its root. */
export async function withModules(task) {
  const server = await createServer({
    root,
    configFile: false,
    appType: 'custom',
    logLevel: 'error',
    server: { middlewareMode: true, hmr: false, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  try {
    return await task((path) => server.ssrLoadModule(path));
  } finally {
    await server.close();
  }
}
