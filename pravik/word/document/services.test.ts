/*
 * Reads the LogicDocument interface as source text, because types are gone at run time, and
 * expects a CDocument to have each optional member it declares.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import '../index.ts';
import { CDocument } from './CDocument.ts';

/** What the layout may ask a document, by the interface that says so. */
function questions(): string[] {
  const source = readFileSync(join(import.meta.dirname, 'documentServices.ts'), 'utf8');
  const body = /export interface LogicDocument [^{]*\{(.*?)\n\}/s.exec(source)![1]!;
  // Only names indented by two spaces and followed by a question mark count.
  return [...body.matchAll(/\n {2}(?:readonly )?(\w+)\?[(:]/g)].map(([, name]) => name!);
}

test('a text document answers what paragraphs, tables and drawings may ask', () => {
  const document = new CDocument();
  expect(questions().filter((name) => !(name in document))).toEqual([]);
});
