import { type PreviewServer, preview } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    address: string;
  }
}

let server: PreviewServer;

/** Serves the built pages for all browser tests. */
export async function setup(project: TestProject): Promise<void> {
  server = await preview({ preview: { port: 0, strictPort: false }, logLevel: 'error' });
  project.provide('address', server.resolvedUrls!.local[0]!);
}

export async function teardown(): Promise<void> {
  await server.close();
}
