import { readFileSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import type { TestProject } from 'vitest/node';
import { bundleTogether } from '../bundle.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    /** A folder for programs that several test files use. */
    bundles: string;
  }
}

/** Tests that build, replace or reload modules need each one by itself. */
const isBundled = (path: string): boolean =>
  !/ from 'vite'|\bvi\.(mock|resetModules)\(/.test(readFileSync(path, 'utf8'));

const day = 24 * 60 * 60 * 1000;

/** A new folder for bundles, called after the time. What is left from runs that somebody ended goes after a day. */
async function makeFolder(cache: string): Promise<string> {
  const now = Date.now();
  await mkdir(cache, { recursive: true });
  for (const name of await readdir(cache)) {
    const [, time] = /^tests-(\d+)-/.exec(name) ?? [];
    if (Number(time) < now - day) await rm(join(cache, name), { recursive: true, force: true });
  }
  return mkdtemp(join(cache, `tests-${now}-`));
}

/** Bundles the tests that are to run: else each of them would load thousands of modules, one after the other. */
export function bundledTests(): Plugin {
  let project: TestProject;
  let folder: string;
  let bundles: Promise<Map<string, string>> | undefined;
  const bundle = async (): Promise<Map<string, string>> => {
    const tests = project.vitest.state.getPaths().filter((path) => project.matchesTestGlob(path) && isBundled(path));
    if (!tests.length) return new Map();
    const paths = await bundleTogether(tests, folder);
    return new Map(tests.map((test, index) => [test, paths[index]!]));
  };
  return {
    name: 'bundled-tests',
    config: () => ({
      test: {
        setupFiles: [join(import.meta.dirname, 'places.ts')],
        server: { deps: { external: [/\.cache\/tests-/] } },
      },
    }),
    async configureVitest(context) {
      project = context.project;
      folder = await makeFolder(join(project.config.root, '.cache'));
      project.provide('bundles', folder);
      const empty = (): Promise<void> => rm(folder, { recursive: true, force: true });
      project.vitest.onClose(empty);
      // Who watches has changed something since.
      project.vitest.onTestsRerun(empty);
    },
    load: {
      filter: { id: /\.test\.ts$/ },
      async handler(id) {
        // Who watches wants to run what has changed since.
        if (project.vitest.config.watch) return;
        bundles ??= bundle();
        const path = (await bundles).get(id);
        return path && `import ${JSON.stringify(path)};`;
      },
    },
  };
}
