import { beforeAll, expect, test } from 'vitest';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CDocument } from '../document/CDocument.ts';
import { makeApi } from './index.ts';

let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  module = await loadInterpreter();
});

const run = (document: CDocument, script: string): unknown => {
  setEditor({ logicDocument: document } as never);
  return interpret(module, script, makeApi() as Wrapper);
};

test('a script reads and writes the text of a document', () => {
  const document = doc([100, 100], p('one'), p('two'));
  const script = `
    const document = Api.GetDocument();
    const added = Api.CreateParagraph();
    added.AddText('three');
    const isAdded = document.Push(added);
    [isAdded, document.Push(added), document.Push('text'),
      Array.from({ length: document.GetElementsCount() }, (_, i) => document.GetElement(i).GetText())]`;
  expect(run(document, script)).toEqual([true, false, false, ['one', 'two', 'three']]);
});
