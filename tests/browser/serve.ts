import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createServer, type Plugin, type PreviewServer, preview, type ViteDevServer } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the built pages are served. */
    address: string;
    /** Where the sources are served, with the pages that only tests need. */
    sources: string;
  }
}

/** Milliseconds by which each file of the pages comes late, at most: they arrive in any order then. */
const delay = Number(process.env['FILE_DELAY'] ?? 0);

/** For a browser on the same machine, files are sent sooner than packed. */
const unpacked: Plugin = {
  name: 'unpacked',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _response, next) => {
      delete request.headers['accept-encoding'];
      if (delay) setTimeout(next, Math.random() * delay);
      else next();
    });
  },
};

let built: PreviewServer;
let sources: ViteDevServer;
/** Browsers end with the processes of the tests, and leave what they have written. */
let written: string;

export async function setup(project: TestProject): Promise<void> {
  process.env['TMPDIR'] = written = await mkdtemp(join(tmpdir(), 'browsers-'));
  built = await preview({ preview: { port: 0, strictPort: false }, plugins: [unpacked], logLevel: 'error' });
  sources = await createServer({
    server: { port: 0, strictPort: false, hmr: false, watch: { ignored: ['**'] } },
    // Packages that are found only when a page asks for them would load the page a second time.
    optimizeDeps: { entries: ['tests/pages/*.html'] },
    logLevel: 'error',
  });
  await sources.listen();
  project.provide('address', built.resolvedUrls!.local[0]!);
  project.provide('sources', sources.resolvedUrls!.local[0]!);
}

export async function teardown(): Promise<void> {
  await Promise.all([built.close(), sources.close()]);
  await rm(written, { recursive: true, force: true, maxRetries: 5 });
}
