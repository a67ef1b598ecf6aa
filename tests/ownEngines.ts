import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll } from 'vitest';

const root = join(import.meta.dirname, '..');
const cache = join(root, '.cache');
const importFrom = (path: string, name = '') =>
  import(/* @vite-ignore */ `${pathToFileURL(path)}${name && `?${name}`}`);

/**
 * Gives each person an engine of their own, which they keep from one test to the next. The module is made one file with all
 * that it imports, for this loads anew in a moment.
 */
export function enginesOf<Engine>(module: string, start?: (engine: Engine) => Promise<void>) {
  let folder: string | undefined;
  let program: Promise<string> | undefined;
  afterAll(() => folder && rm(folder, { recursive: true, force: true }));
  const make = async (): Promise<string> => {
    await mkdir(cache, { recursive: true });
    // Tests may have set another date.
    folder = await mkdtemp(join(cache, `tests-${Math.round(performance.timeOrigin)}-`));
    // It stays out of the bundles that it makes.
    const { bundleTogether }: typeof import('../scripts/bundle.mjs') = await importFrom(
      join(root, 'scripts/bundle.mjs'),
    );
    const [path] = await bundleTogether([join(import.meta.dirname, module)], folder, { codeSplitting: false });
    return path!;
  };
  const load = async (name: string): Promise<Engine> => {
    program ??= make();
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
