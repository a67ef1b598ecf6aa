// Makes programs of modules and all that they import, for scripts that run the system's own code outside of a browser.
import { basename, dirname, join, relative } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './install.mjs';

// In a file with others, a module still finds what lies beside it.
const ownPlaces = {
  name: 'own-places',
  enforce: 'pre',
  transform: {
    filter: { code: 'import.meta.' },
    handler: (code, id) => ({
      code: code
        .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
        .replaceAll('import.meta.dirname', JSON.stringify(dirname(id))),
      map: null,
    }),
  },
};

async function write(entries, output, options = {}) {
  const { build } = await import('vite');
  await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: options.logLevel ?? 'warn',
    plugins: [ownPlaces],
    build: {
      ssr: true,
      outDir: join(root, '.cache'),
      emptyOutDir: false,
      copyPublicDir: false,
      minify: false,
      target: 'node20',
      sourcemap: options.sourcemap ?? false,
      rolldownOptions: { input: entries, output, checks: { bundlerTimings: false } },
    },
  });
}

/** The path of the program, which the caller removes. */
export async function bundle(entry) {
  const name = `${basename(dirname(entry))}-${process.pid}.mjs`;
  await write(entry, { entryFileNames: name, codeSplitting: false });
  return join(root, '.cache', name);
}

/** The paths of programs that share files, in a folder which the caller removes. */
export async function bundleTogether(entries, folder, output = {}) {
  const names = entries.map((path) => relative(root, path));
  const files = { dir: folder, entryFileNames: '[name].mjs', chunkFileNames: 'shared/[name]-[hash].mjs', ...output };
  const input = Object.fromEntries(names.map((name, index) => [name, entries[index]]));
  await write(input, files, { logLevel: 'error', sourcemap: true });
  return names.map((name) => join(folder, `${name}.mjs`));
}
