import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { defineConfig } from 'vite';
import { classicScripts, servedFolder } from './scripts/vite-plugins.ts';

const root = import.meta.dirname;

/** The pages of the system. A host embeds the viewer page; the others are opened by it. */
const pages = [
  'viewer/index.html',
  'ombrel/apps/api/documents/cache-scripts.html',
  'ombrel/apps/api/documents/preload.html',
  'ombrel/apps/api/wopi/convert-and-edit-wopi.html',
  'ombrel/apps/api/wopi/editor-wopi.html',
];

/** Scripts that pages of others load by their address. */
const scripts = {
  'ombrel/apps/api/documents/api.js': 'ombrel/apps/api/documents/api.ts',
  'document_editor_service_worker.js': 'ombrel/apps/api/documents/service-worker.ts',
};

export default defineConfig({
  root,
  base: './',
  appType: 'mpa',
  plugins: [
    classicScripts(root, scripts),
    servedFolder(resolve(root, 'generated/fontpack'), 'fonts'),
    servedFolder(resolve(root, 'viewer/fonts/math'), 'math-fonts'),
  ],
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
