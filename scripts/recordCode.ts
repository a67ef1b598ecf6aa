// Built pages may not run code from text, so the code of their records is written when they are built.
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Plugin } from 'vite';
import { bundle } from './bundle.mjs';

type Tables = typeof import('./recordTables.ts');

async function writeModule(): Promise<string> {
  const program = await bundle('scripts/recordTables.ts');
  try {
    const { tableTexts }: Tables = await import(pathToFileURL(program).href);
    const codes = Array.from(
      tableTexts,
      ([shape, text]) => `${JSON.stringify(shape)}: (fields, shared) => {\n${text}\n}`,
    );
    return `const codes = {\n${codes.join(',\n')}\n};
// An opening needs the code of few tables: each is made when it first runs.
export const plainCode = (shape, fields, shared) => {
  const make = codes[shape];
  if (!make) return undefined;
  let own;
  const made = () => (own ??= Object.assign(code, make(fields, shared)));
  const code = {
    fields,
    start: (record) => made().start(record),
    copyFields: (target, source) => made().copyFields(target, source),
    overlay: (record, other) => made().overlay(record, other),
    isEqual: (first, second) => made().isEqual(first, second),
  };
  return code;
};`;
  } finally {
    rmSync(program);
  }
}

/** Puts the finished code of all tables in place of what makes it. */
export function finishedRecords(root: string): Plugin {
  const maker = resolve(root, 'pravik/common/base/records/plainCode.ts');
  let code: Promise<string> | undefined;
  return {
    name: 'finished-records',
    apply: 'build',
    enforce: 'pre',
    async load(id) {
      if (id !== maker) return null;
      code ??= writeModule();
      return { code: await code, moduleType: 'js' };
    },
  };
}
