/*
 * Checks the declarations for script authors by compiling a small script against them. The answers
 * read from the engines' types and the descriptions become one text, written to a temporary folder
 * beside the script. The lines of the compiler's errors then show which calls the declarations
 * refuse.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { descriptions } from './descriptions.ts';
import { describeClasses } from './documents.ts';
import { answerOf, readAnswers } from './plugin.ts';

const compiler = resolve(import.meta.dirname, '../../node_modules/typescript/lib/tsc.js');

const script = `
const letter = Api.GetDocument();
letter.SearchAndReplace({ searchString: 'a', replaceString: 5 });
letter.GetSections()[0].GetFooter('default', true).GetText().trim();
letter.GetStyle('Heading 1').GetTextPr().SetBold(true).SetItalic(true);
letter.GetElement(0).GetParaPr().SetJc('left');
Api.CreateTable(2, 2).GetRow(0).GetCell(1).SetBackgroundColor(1, 2, 3);
letter.GetNothing();
letter.GetAllContentControls()[0].GetTag(5);
Api.CreateParagraph().AddHyperlink('https://example.org', 'tip').SetLink(5);
`;

test('people who write scripts read what methods take and answer, step by step', { timeout: 120_000 }, async () => {
  const folder = await mkdtemp(join(tmpdir(), 'script-types-'));
  try {
    const types = describeClasses(answerOf(await readAnswers(), ['word', 'common']), descriptions);
    const lines = types.split('\n').filter((line) => line.startsWith('  ') && !line.includes('GetClassType'));
    expect(lines.filter((line, at) => !line.includes('/**') && !lines[at - 1]?.includes('/**'))).toEqual([]);
    await writeFile(join(folder, 'scripts.d.ts'), types);
    await writeFile(join(folder, 'macro.js'), script);
    const options = ['--noEmit', '--ignoreConfig', '--allowJs', '--checkJs', '--strict', 'false', '--lib', 'es2022'];
    const run = promisify(execFile)(process.execPath, [compiler, ...options, 'scripts.d.ts', 'macro.js'], {
      cwd: folder,
    });
    // Errors in the script make the compiler exit with a failure code, which rejects the promise;
    // the failure still carries the printed text.
    const { stdout } = await run.catch((failure: { stdout: string }) => failure);
    // An error in scripts.d.ts would add an entry too.
    expect(stdout.match(/^\S+\(\d+/gm)).toEqual(['macro.js(8', 'macro.js(9', 'macro.js(10']);
  } finally {
    await rm(folder, { recursive: true });
  }
});
