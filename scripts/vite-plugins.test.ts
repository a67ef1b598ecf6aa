/*
 * Builds a page with a worker in a temporary folder, without writing output, and reads the text of
 * the script that the worker imports later. `begin.js` and `later.js` share `shared.js`, which
 * tempts the bundler to put the shared list into the worker's first script.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, type Rolldown } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import { loneEntries } from './vite-plugins.ts';

test('nothing that a worker loads later imports the script that the worker was started with', async () => {
  const root = await mkdtemp(join(tmpdir(), 'worker-'));
  onTestFinished(() => rm(root, { recursive: true }));
  const sources = {
    'page.js': `new Worker(new URL('./begin.js', import.meta.url), { type: 'module' });`,
    'begin.js': `import { list } from './shared.js'; list.push('begin'); onmessage = () => import('./later.js');`,
    'later.js': `import { list } from './shared.js'; postMessage(list);`,
    'shared.js': 'export const list = [];',
  };
  for (const [name, text] of Object.entries(sources)) await writeFile(join(root, name), text);
  const { output } = (await build({
    root,
    configFile: false,
    logLevel: 'error',
    worker: { format: 'es', plugins: () => [loneEntries()] },
    build: { write: false, minify: false, rolldownOptions: { input: join(root, 'page.js') } },
  })) as Rolldown.RolldownOutput;
  const later = output.find(({ fileName }) => fileName.includes('later-'));
  // Files of a worker come out of the page's build as assets, so their text is in `source`, not in
  // `code`.
  const text = later && 'source' in later ? String(later.source) : '';
  // Without this check, a file that was not found, and so an empty text, would pass the next one.
  expect(text).toContain('postMessage');
  expect(text).not.toMatch(/begin-/);
});
