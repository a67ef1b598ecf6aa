// Declarations for people who write scripts, from the classes that these run on.
import { rmSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import type { Plugin } from 'vite';
import { bundle } from '../bundle.mjs';

/** What a program of the described classes offers. */
type Described = typeof import('./documents.ts');

async function describe(entry: string): Promise<string> {
  const program = await bundle(entry);
  try {
    const { describeClasses }: Described = await import(`${pathToFileURL(program).href}?${entry}`);
    return describeClasses();
  } finally {
    rmSync(program);
  }
}

/** Puts a file of declarations into the build for each kind of document, by the module that has its classes. */
export function scriptTypes(files: Readonly<Record<string, string>>): Plugin {
  return {
    name: 'script-types',
    apply: 'build',
    async generateBundle() {
      // One after the other: both programs have one place.
      for (const [fileName, entry] of Object.entries(files))
        this.emitFile({ type: 'asset', fileName, source: await describe(entry) });
    },
  };
}
