// Declarations for people who write scripts, from the classes that these run on.
import { execFile } from 'node:child_process';
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import type { Plugin } from 'vite';
import { bundle } from '../bundle.mjs';
import { descriptions } from './descriptions.ts';

/** What a program of the described classes offers. */
type Described = typeof import('./documents.ts');

/** What the methods of all classes answer, by engine. */
type Answers = Readonly<Record<string, Readonly<Record<string, Readonly<Record<string, string>>>>>>;

export async function readAnswers(): Promise<Answers> {
  const { stdout } = await promisify(execFile)(process.execPath, [resolve(import.meta.dirname, 'answers.mjs')]);
  return JSON.parse(stdout) as Answers;
}

/** The first of some engines that knows a method says what it answers. */
export const answerOf =
  (answers: Answers, engines: readonly string[]) =>
  (name: string, method: string): string | undefined =>
    engines.map((engine) => answers[engine]?.[name]?.[method]).find(Boolean);

async function describe({ entry, engines }: ScriptedDocument, answers: Answers): Promise<string> {
  const program = await bundle(entry);
  try {
    const { describeClasses }: Described = await import(`${pathToFileURL(program).href}?${entry}`);
    return describeClasses(answerOf(answers, engines), descriptions);
  } finally {
    rmSync(program);
  }
}

/** A kind of document that scripts work on: the module that has its classes, and the engines that these are from. */
interface ScriptedDocument {
  readonly entry: string;
  readonly engines: readonly string[];
}

/** Puts a file of declarations into the build for each kind of document. */
export function scriptTypes(files: Readonly<Record<string, ScriptedDocument>>): Plugin {
  let answers: Promise<Answers>;
  return {
    name: 'script-types',
    apply: 'build',
    buildStart() {
      // The types of all sources take as long as the rest of the build, beside which they are read.
      answers = readAnswers();
      answers.catch(() => undefined);
    },
    async generateBundle() {
      // One after the other: both programs have one place.
      for (const [fileName, kind] of Object.entries(files))
        this.emitFile({ type: 'asset', fileName, source: await describe(kind, await answers) });
    },
  };
}
