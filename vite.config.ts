import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { defineConfig } from 'vite';

const root = import.meta.dirname;

/** The pages of the system. A host embeds the viewer page; the others are opened by it. */
const pages = ['viewer/index.html'];

export default defineConfig({
  root,
  base: './',
  appType: 'mpa',
  server: { host: '127.0.0.1', port: 8080 },
  preview: { host: '127.0.0.1', port: 8080 },
  worker: { format: 'es' },
  build: {
    outDir: 'dist',
    target: 'es2022',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      input: pages.map((page) => resolve(root, page)).filter((page) => existsSync(page)),
    },
  },
});
