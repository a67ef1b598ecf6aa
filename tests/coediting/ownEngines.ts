import { existsSync } from 'node:fs';
import { mkdir, rmdir } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { inject, vi } from 'vitest';

const root = join(import.meta.dirname, '../..');
const importFrom = (path: string, name = '') =>
  import(/* @vite-ignore */ `${pathToFileURL(path)}${name && `?${name}`}`);

const hasBegun = (lock: string): Promise<boolean> =>
  mkdir(lock).then(
    () => true,
    (error) => {
      if (error.code === 'EEXIST') return false;
      throw error;
    },
  );

/**
 * The path of one file with a module and all that it imports, for this loads anew in a moment. The first test file that needs
 * it makes it, and others wait for it.
 */
async function programOf(module: string): Promise<string> {
  const folder = join(inject('bundles'), 'engines');
  const source = join(import.meta.dirname, module);
  const path = join(folder, `${relative(root, source)}.mjs`);
  const lock = join(folder, `${module}.lock`);
  await mkdir(folder, { recursive: true });
  while (!(await hasBegun(lock))) await setTimeout(50);
  try {
    if (!existsSync(path)) {
      // What makes bundles stays out of them.
      const { bundleTogether }: typeof import('../../scripts/bundle.mjs') = await importFrom(
        join(root, 'scripts/bundle.mjs'),
      );
      await bundleTogether([source], folder, { codeSplitting: false });
    }
  } finally {
    await rmdir(lock);
  }
  return path;
}

/** Gives each person an engine of their own, which they keep from one test to the next. */
export function enginesOf<Engine>(module: string, start?: (engine: Engine) => Promise<void>) {
  // The first one takes a while to make.
  vi.setConfig({ testTimeout: 120_000 });
  // Files say when they were written.
  vi.useFakeTimers({ now: 1e12, toFake: ['Date'] });
  let program: Promise<string> | undefined;
  const load = async (name: string): Promise<Engine> => {
    program ??= programOf(module);
    const engine: Engine = await importFrom(await program, name);
    await start?.(engine);
    return engine;
  };
  const engines = new Map<string, Promise<Engine>>();
  return (name: string): Promise<Engine> => {
    const engine = engines.get(name) ?? load(name);
    engines.set(name, engine);
    return engine;
  };
}
