import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ProtectionEdit } from '#pravik/common/base/codes/binary/documentBinary.ts';
import { History } from '#pravik/common/base/globals.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { p, section, table, run as text } from '../openedDocument.ts';
import { textOf } from '../savedDocument.ts';
import { binaryOf, fileOf, givenTexts, startEditor } from './textEditor.ts';
import { bringing, copy, forgetCopy, opening, type Step, steps, suggested } from './textSteps.ts';
import { newFault } from './validity.ts';

// One person writes a text. Undo leads back to the first byte, and what was laid out or saved step by step is what it would
// be at once.

export { anyStep } from './textSteps.ts';

const margins = ['left', 'right'].map((side) => `<w:${side} w:w="108" w:type="dxa"/>`).join('');
const grid = `<w:tblBorders><w:insideH w:val="single" w:sz="4"/></w:tblBorders><w:tblCellMar>${margins}</w:tblCellMar>`;
export const styles = `<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
  <w:style w:type="table" w:default="1" w:styleId="Plain"><w:name w:val="Normal Table"/><w:tblPr><w:tblCellMar>${margins}</w:tblCellMar></w:tblPr></w:style>
  <w:style w:type="table" w:styleId="Grid"><w:name w:val="Table Grid"/><w:basedOn w:val="Plain"/><w:tblPr>${grid}</w:tblPr></w:style>`;
const box = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${table(p('in a box'))}${p('')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
const tracked = `<w:ins w:id="1" w:author="Ann">${text(' new')}</w:ins><w:del w:id="2" w:author="Ann"><w:r><w:delText> old</w:delText></w:r></w:del>`;
const cell = (text: string, format = ''): string => `<w:tc><w:tcPr>${format}</w:tcPr>${p(text)}</w:tc>`;
const merged = `<w:tbl><w:tblPr><w:tblStyle w:val="Grid"/></w:tblPr><w:tblGrid><w:gridCol w:w="1000"/><w:gridCol w:w="2000"/></w:tblGrid>
  <w:tr>${cell('a', '<w:vMerge w:val="restart"/>')}${cell('b')}</w:tr><w:tr>${cell('', '<w:vMerge/>')}${cell('d')}</w:tr><w:tr>${cell('wide', '<w:gridSpan w:val="2"/>')}</w:tr></w:tbl>`;
export const bodies = [
  `<w:p>${text('one two')}${tracked}${box}</w:p>${table(table(p('inner')) + p('outer'))}${p('end')}`,
  `${merged}<w:p>${text('first')}<w:r><w:br w:type="page"/></w:r>${text('second')}<w:r><w:br/></w:r></w:p>${merged}<w:p/>`,
];
const filed = (body: string): Uint8Array => makeDocx({ body: body + section(), parts: { styles } });
const starts = givenTexts.length ? givenTexts : bodies.map((body) => () => filed(body));
const empty = filed('<w:p/>');

/** Where a line of a text stands, and what it says. */
interface Line {
  readonly text: string;
  readonly x: number;
  readonly y: number;
}

/** Lays out the pages that nobody looks at. */
export function finishLayout(document: CDocument): void {
  while (document.FullRecalc.Continue) document.step();
  document.PauseRecalculate();
}

export function linesOf(document: CDocument): Line[] {
  finishLayout(document);
  const headers = new Set<unknown>(document.SectionsInfo.GetAllHdrFtrs().map(({ Content }) => Content));
  return document.getAllTexts().flatMap((content) => {
    const paragraphs = content.GetAllParagraphs({ All: true }, []);
    // Headers lie on many pages, or on none.
    if (headers.has(content)) {
      const words = paragraphs.map((one) => one.GetText().replace(/[\d\s]/g, '')).filter(Boolean);
      return words.map((text) => ({ text, x: 0, y: 0 }));
    }
    // Empty lines can belong to cells that nobody sees.
    return paragraphs.flatMap((paragraph) =>
      paragraph.Pages.flatMap(({ StartLine, EndLine, X, Y }, page) =>
        paragraph.Lines.slice(StartLine, EndLine + 1).flatMap((line, index) => {
          const text = paragraph.GetTextOnLine(StartLine + index);
          const { XVisible = 0, WEnd = 0 } = line.Ranges[0] ?? {};
          // Right to left, the sign of the end stands at the left of the text, and nobody sees it.
          const x = X + XVisible + (paragraph.isRtlDirection() ? WEnd : 0);
          const place = `page ${paragraph.GetAbsolutePage(page)} of ${document.Pages.length}`;
          return text ? { text: `${place}: ${text}`, x, y: Y + line.Y } : [];
        }),
      ),
    );
  });
}

/** Files hold lengths in twips, and page numbers as fields. */
const nearly = 0.1;
const withoutNumbers = ({ text }: Line): string => text.replace(/(?<=:.*)\d/g, '');
export const isSameLine = (one: Line, other: Line): boolean =>
  withoutNumbers(one) === withoutNumbers(other) &&
  Math.abs(one.x - other.x) < nearly &&
  Math.abs(one.y - other.y) < nearly;

/** What stands from a place on, each part from where it begins to differ from the other one. */
function near(parts: readonly unknown[], others: readonly unknown[]): string {
  const shown = parts.slice(0, 3).map((part, index) => {
    const [text, other = ''] = [JSON.stringify(part), JSON.stringify(others[index])];
    const same = Array.from(text, (sign, place) => sign === other[place]).indexOf(false);
    return same > 200 ? `…${text.slice(same - 100)}` : text;
  });
  return shown.join('\n');
}

export function differenceOf<Part>(
  one: readonly Part[],
  other: readonly Part[],
  isSame: (one: Part, other: Part) => boolean,
): string | undefined {
  const count = Math.max(one.length, other.length);
  for (let at = 0; at < count; at++) {
    if (at < one.length && at < other.length && isSame(one[at]!, other[at]!)) continue;
    const [left, right] = [one.slice(at), other.slice(at)];
    return `${at} of ${one.length}, ${other.length}\n${near(left, right)}\n---\n${near(right, left)}`;
  }
  return undefined;
}

/** Some things can be written in more than one way. Changes of the same second are one when a file is opened. */
const plainXml = (xml: string): string =>
  xml
    .replaceAll(' xml:space="preserve"', '')
    .replace(/ (?:xmlns:\w+|mc:Ignorable)="[^"]*"/g, '')
    .replace(/<w:hyperlink [^>]*\/>/g, '')
    .replace(/<w:(?:ins|del)\b[^>]*[^/]>|<\/w:(?:ins|del)>/g, '')
    .replace(/(<w:(?:ins|del|\w+Change)) [^>]*/g, '$1')
    .replace(/(<wp:docPr) id="\d+"/g, '$1')
    .replace(/<w:temporary w:val="0"\/>|<w15:appearance w15:val="boundingBox"\/>| w:storeItemID="[^"]*"/g, '')
    .replaceAll('<w:p></w:p>', '<w:p/>')
    .replace(/(?<=<[\w:]+)(?: [\w:]+="[^"]*"){2,}/g, (attributes) =>
      attributes
        .match(/ [\w:]+="[^"]*"/g)!
        .sort()
        .join(''),
    );

function partsOf(file: Uint8Array): string[] {
  const archive = ZipArchive.open(file)!;
  const own = archive.files.filter((name) => !/glossary|core\.xml|people\.xml|_rels|Types/.test(name)).sort();
  return own.flatMap((name) => {
    // What a part refers to is numbered anew, and may stand in another order.
    const links = textOf(archive, name.replace(/([^/]*)$/, '_rels/$1.rels')).matchAll(/<Relationship [^>]*>/g);
    const targets = new Map(
      Array.from(links, ([link]) => [link.match(/ Id="(.*?)"/)![1]!, link.match(/Target="(.*?)"/)![1]!]),
    );
    const xml = plainXml(textOf(archive, name)).replace(/(?<= r:\w+=")\w+/g, (id) => targets.get(id) ?? id);
    return [name, ...xml.split(/(?=<w:(?:p|r|tc|tr|sectPr|style)\b)/)];
  });
}
const differenceOfFiles = (one: Uint8Array, other: Uint8Array): string | undefined =>
  differenceOf(partsOf(one), partsOf(other), (a, b) => a === b);

/** Says of two binaries that differ what is another in their files. */
export const differenceOfBytes = (one: Uint8Array, other: Uint8Array): string | undefined =>
  Buffer.compare(one, other) === 0 ? undefined : differenceOfFiles(fileOf(one), fileOf(other));

type Texts = ReturnType<CDocument['getAllTexts']>;

/** What tracked changes can tell of: not the texts of shapes, the marks of lists and the signs that typing turns into fractions. */
const trackedTexts = (texts: Texts): string[] =>
  texts
    .flatMap((text) => text.GetAllParagraphs({ All: true }, []))
    .filter(({ bFromDocument }) => bFromDocument)
    .map((paragraph) => paragraph.GetText({ Numbering: false }).replace(/[\u2061^/]/g, ''));

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  const fileFor = (step: string): Uint8Array | undefined => {
    const [, number] = given.find(([name]) => name === step) ?? [];
    return number === undefined ? undefined : starts[number % starts.length]!();
  };
  const brought = fileFor(bringing);
  const begin = (): CDocument => {
    forgetCopy();
    if (brought) {
      editor.openText(brought).SelectAll();
      copy(editor);
    }
    return editor.openText(file);
  };
  const file = fileFor(opening) ?? empty;
  const document = begin();
  const history = History as CHistory;
  const before = binaryOf(document);
  for (const [name, ...choices] of given) {
    const fault = steps[name]!(editor, ...choices);
    if (typeof fault === 'string') return `${name}: ${fault}`;
  }
  const laid = linesOf(document);
  document.RecalculateAllAtOnce(true);
  const layout = differenceOf(laid, linesOf(document), isSameLine);
  if (layout) return `layout: ${layout}`;
  const after = binaryOf(document);
  let undone = 0;
  for (; history.Can_Undo(); undone++) document.Document_Undo();
  finishLayout(document);
  const atStart = differenceOfBytes(before, binaryOf(document));
  if (atStart) return `undo: ${atStart}`;
  for (; undone > 0; undone--) document.Document_Redo();
  finishLayout(document);
  const atEnd = differenceOfBytes(after, binaryOf(document));
  if (atEnd) return `redo: ${atEnd}`;
  const again = differenceOf(laid, linesOf(document), isSameLine);
  if (again) return `layout after redo: ${again}`;
  const saved = fileOf(after);
  const invalid = newFault(file, saved);
  if (invalid) return `invalid: ${invalid}`;
  const opened = editor.openText(saved);
  const reopened = differenceOf(laid, linesOf(opened), isSameLine);
  if (reopened) return `saved: ${reopened}`;
  const kept = differenceOfFiles(saved, fileOf(binaryOf(opened)));
  if (kept) return `kept: ${kept}`;

  // The same once more, as suggestions that nobody wants.
  const reviewed = begin();
  // Nobody may reject changes there.
  if (reviewed.getRestriction() !== ProtectionEdit.none) return undefined;
  editor.kwe_AcceptAllChanges();
  // Pasted sections may have brought headers, which stay.
  const known = reviewed.getAllTexts();
  const unchanged = trackedTexts(known);
  editor.kwe_SetLocalTrackRevisions(true);
  for (const [name, ...choices] of given) if (suggested.includes(name)) steps[name]!(editor, ...choices);
  editor.kwe_SetLocalTrackRevisions(false);
  editor.kwe_RejectAllChanges();
  // Fields that are drawn have their text from then on.
  reviewed.RecalculateAllAtOnce(true);
  const rejected = differenceOf(unchanged, trackedTexts(known), (a, b) => a === b);
  return rejected && `rejected: ${rejected}`;
}
