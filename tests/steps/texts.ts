import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History, resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import '#pravik/common/index.ts';
import '#pravik/word/index.ts';
import { useFontPack } from '../fontPack.ts';
import { nothing, store } from '../savedDocument.ts';
import { startPage } from './page.ts';
import { type Step, steps } from './textSteps.ts';

// One person writes a text. Undo leads back to the first byte, and what was laid out or saved step by step is what it would
// be at once.

export { anyStep } from './textSteps.ts';

const start = makeDocx({ body: '<w:p/>' });

class TextEditor extends kwe_docs_api {
  open(file: Uint8Array): CDocument {
    resetIds();
    const document = new CDocument();
    const history = new CHistory(document);
    history.Api = this;
    setHistory(history);
    new BinaryFileReader(document).Read(docxToBinary(file, store, nothing));
    document.Styles!.AddMissingStyles();
    document.DrawingDocument = this.WordControl.m_oDrawingDocument;
    this.WordControl.m_oLogicDocument = document;
    history.Clear?.();
    document.RecalculateAllAtOnce(true);
    document.MoveCursorToStartOfDocument();
    return document;
  }
}

const binaryOf = (document: CDocument): Uint8Array => new BinaryFileWriter(document).GetResult();
const fileOf = (document: CDocument): Uint8Array => binaryToDocx(binaryOf(document), nothing, nothing);

/** Where each line stands, and what it says. */
function linesOf(document: CDocument): string[] {
  while (document.FullRecalc.Continue) document.step();
  document.PauseRecalculate();
  const lines = document.getAllTexts().flatMap((text) =>
    text.GetAllParagraphs({ All: true }, []).flatMap((paragraph) =>
      paragraph.Pages.flatMap(({ StartLine, EndLine, X, Y }, page) =>
        paragraph.Lines.slice(StartLine, EndLine + 1).map((line, index) => {
          const place = [X + (line.Ranges[0]?.XVisible ?? 0), Y + line.Y].map((value) => value.toFixed(2));
          return `${paragraph.GetAbsolutePage(page)} ${place} ${paragraph.GetTextOnLine(StartLine + index)}`;
        }),
      ),
    ),
  );
  return [`${document.Pages.length} pages`, ...lines];
}

const differenceOf = (one: readonly string[], other: readonly string[]): string | undefined => {
  const at = one.findIndex((line, index) => line !== other[index]);
  if (at < 0 && one.length === other.length) return undefined;
  const place = at < 0 ? one.length : at;
  return `line ${place}\n${one.slice(place, place + 3).join('\n')}\n---\n${other.slice(place, place + 3).join('\n')}`;
};

function bytesDiffer(one: Uint8Array, other: Uint8Array): string | undefined {
  if (Buffer.compare(one, other) === 0) return undefined;
  const at = one.findIndex((byte, index) => byte !== other[index]);
  const near = (bytes: Uint8Array): string => JSON.stringify(Buffer.from(bytes).toString('utf16le', at & ~1, at + 100));
  return `byte ${at} of ${one.length}, ${other.length}`;
}

let editor: TextEditor | undefined;

export async function run(given: readonly Step[]): Promise<string | undefined> {
  if (!editor) {
    await useFontPack();
    startPage();
    editor = new TextEditor({ 'id-view': 'text' });
  }
  const document = editor.open(start);
  const history = History as CHistory;
  const before = binaryOf(document);
  for (const [name, ...choices] of given) {
    const fault = steps[name]!(editor, ...choices);
    if (fault) return `${name}: ${fault}`;
  }
  const laid = linesOf(document);
  document.RecalculateAllAtOnce(true);
  const layout = differenceOf(laid, linesOf(document));
  if (layout) return `layout: ${layout}`;
  const after = binaryOf(document);
  while (history.Can_Undo()) document.Document_Undo();
  const undone = bytesDiffer(before, binaryOf(document));
  if (undone) return `undo: ${undone}`;
  while (history.Can_Redo()) document.Document_Redo();
  const redone = bytesDiffer(after, binaryOf(document));
  if (redone) return `redo: ${redone}`;
  const again = differenceOf(laid, linesOf(document));
  if (again) return `layout after redo: ${again}`;
  const saved = fileOf(document);
  const opened = differenceOf(laid, linesOf(editor.open(saved)));
  return opened && `saved: ${opened}`;
}
