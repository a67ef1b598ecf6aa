// Makes one program of a module and all that it imports, for scripts that run the system's own code outside of a browser.
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './install.mjs';

// In one file for all, a module still finds what lies beside it.
const ownPlaces = {
  name: 'own-places',
  enforce: 'pre',
  transform: (code, id) =>
    code
      .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
      .replaceAll('import.meta.dirname', JSON.stringify(dirname(id))),
};

/** The path of the program, which the caller removes. */
export async function bundle(entry) {
  const { build } = await import('vite');
  const name = `${basename(dirname(entry))}-${process.pid}.mjs`;
  await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    plugins: [ownPlaces],
    build: {
      ssr: entry,
      outDir: '.cache',
      emptyOutDir: false,
      copyPublicDir: false,
      minify: false,
      target: 'node20',
      rolldownOptions: { output: { entryFileNames: name, codeSplitting: false } },
    },
  });
  return join(root, '.cache', name);
}
