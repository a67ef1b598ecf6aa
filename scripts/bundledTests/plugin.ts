import { readFileSync } from 'node:fs';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import type { TestProject } from 'vitest/node';
import { bundleTogether } from '../bundle.mjs';

/** Tests that build, replace or reload modules need each one by itself. */
const isBundled = (path: string): boolean =>
  !/ from 'vite'|\bvi\.(mock|resetModules)\(/.test(readFileSync(path, 'utf8'));

/** Bundles the tests that are to run: else each of them would load thousands of modules, one after the other. */
export function bundledTests(): Plugin {
  let project: TestProject;
  let bundles: Promise<Map<string, string>> | undefined;
  const bundle = async (): Promise<Map<string, string>> => {
    const tests = project.vitest.state.getPaths().filter((path) => project.matchesTestGlob(path) && isBundled(path));
    const cache = join(project.config.root, '.cache');
    await mkdir(cache, { recursive: true });
    const folder = await mkdtemp(join(cache, 'tests-'));
    project.vitest.onClose(() => rm(folder, { recursive: true, force: true }));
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
    configureVitest(context) {
      project = context.project;
    },
    load: {
      filter: { id: /\.test\.ts$/ },
      async handler(id) {
        bundles ??= bundle();
        const path = (await bundles).get(id);
        return path && `import ${JSON.stringify(path)};`;
      },
    },
  };
}
