import { DocReadResult } from '../../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../../word/binary/DocSaveParams.ts';
import { readEquation, writeArgumentItems } from '../../../word/binary/equationItems.ts';
import { equationParagraph } from '../../../word/binary/equationProperties.ts';
import type { ItemInput, ItemOutput } from '../../../word/binary/ItemList.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import { CPresentationField, isBareRun } from '../../../word/fields/CPresentationField.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import {
  PARRUN_TYPE_BR,
  PARRUN_TYPE_FLD,
  PARRUN_TYPE_MATH,
  PARRUN_TYPE_RUN,
  ParagraphChild,
  RunChild,
} from '../../base/codes/binary/presentationBinary.ts';
import { break_Line } from '../../base/codes/paraItems.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { closeItem } from '../../base/memory/itemFraming.ts';
import { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { TextListStyle } from '../../format/text/TextListStyle.ts';
import type { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { CTextBody } from '../objects/text/CTextBody.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import { bodyPr } from './bodyRecords.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import {
  type AttributeField,
  type ChildField,
  child,
  DrawingRecord,
  keptChild,
  readChildRecords,
  recordEnd,
  text,
} from './DrawingRecord.ts';
import { followedTarget, hyperlink, keptLink } from './nonVisualRecords.ts';
import { GetPdfFontInfoFromRun, type PdfRunFontInfo, pdfRunFontInfo } from './pdfRunFonts.ts';
import { splitSymbols } from './symbolText.ts';
import { paraPr, textListStyle, textPr } from './textFormatRecords.ts';

/** A run, a field with the text that it showed last, or the break of a line. */
class Piece {
  letters?: string;
  /** A field: its name, and what it shows. */
  guid?: string;
  fieldType?: string;
  paragraph: CParaPr | null = null;
  pdfFont: PdfRunFontInfo | null = null;

  constructor(
    public formatting: CTextPr | null = null,
    public link: ParaHyperlink | null = null,
  ) {}
}

/** What a link says besides where it leads stays with it, as the record that it came in. */
const linkItem = keptChild(RunChild.HlinkClick);

function linkOf({ link, bytes }: NonNullable<BinaryPPTYLoader['textLink']>): ParaHyperlink {
  const result = new ParaHyperlink();
  result.Value = followedTarget(link) ?? '';
  result.ToolTip = link.tooltip ?? '';
  result.isOwnColored = link.ownColor === true;
  result.kept = [{ item: linkItem, bytes }];
  return result;
}

function writeLink(writer: CBinaryFileWriter, { Value, ToolTip, kept }: ParaHyperlink): void {
  const bytes = kept?.find(({ item }) => item === linkItem)?.bytes;
  const before = bytes && keptLink(bytes);
  if (bytes && before && (followedTarget(before) ?? '') === Value && (before.tooltip ?? '') === ToolTip) {
    writer.WriteBuffer(bytes);
    return;
  }
  // What else the file says of it stays, such as that its text has a colour of its own.
  const link = before ?? new CT_Hyperlink();
  link.leadTo(Value, ToolTip);
  hyperlink.write(writer, link);
}

/** Formatting can keep a link: one that leads nowhere, or that of a paragraph's end. Text that is a link has its own. */
function withoutLink(properties: CTextPr, isLink: boolean): CTextPr {
  const kept = properties.kept?.find(({ item }) => item === linkItem);
  if (!kept || (!isLink && !followedTarget(keptLink(kept.bytes)))) return properties;
  const copy = properties.Copy();
  copy.kept = properties.kept!.filter(({ item }) => item !== linkItem);
  return copy;
}

const pdfFontType = 111;
const piece = (
  attributes: readonly AttributeField<Piece>[],
  ...children: readonly ChildField<Piece>[]
): DrawingRecord<Piece> =>
  new DrawingRecord<Piece>(() => new Piece(), attributes, [
    {
      types: [0],
      read(reader, into) {
        reader.textLink = null;
        into.formatting = textPr.read(reader);
        into.link = reader.textLink && linkOf(reader.textLink);
        reader.textLink = undefined;
      },
      write: (writer, { formatting, link }) =>
        writer.WriteRecord2(0, formatting, (properties) => {
          textPr.write(writer, withoutLink(properties, link !== null));
          writer.WriteRecord2(RunChild.HlinkClick, link, (value) => writeLink(writer, value));
        }),
    },
    ...children,
    child(pdfFontType, 'pdfFont', pdfRunFontInfo),
  ]);
const fieldParagraph = child<Piece, CParaPr>(1, 'paragraph', paraPr);
const pieces: Readonly<Record<number, DrawingRecord<Piece>>> = {
  [PARRUN_TYPE_RUN]: piece([text(0, 'letters')]),
  [PARRUN_TYPE_FLD]: piece([text(0, 'guid'), text(1, 'fieldType'), text(2, 'letters')], fieldParagraph),
  [PARRUN_TYPE_BR]: piece([]),
};

/** An equation is one of a document, behind its length. */
export function readMath(reader: BinaryPPTYLoader): ParaMath {
  const { stream } = reader;
  const end = recordEnd(stream);
  const length = stream.GetULong();
  const equationStream = new FT_Stream2(stream.data, end);
  equationStream.Seek2(stream.cur);
  const input: ItemInput = {
    stream: equationStream,
    result: new DocReadResult(),
    readDrawnText() {
      stream.Seek2(equationStream.cur + 1);
      return textPr.read(reader);
    },
  };
  const behind = Math.min(stream.cur + length, end);
  const equation = readEquation(input, behind - stream.cur);
  equationStream.Seek2(behind);
  equationParagraph.read(input, end - behind, equation);
  stream.Seek2(end);
  return equation;
}

export function writeMath(writer: CBinaryFileWriter, equation: ParaMath): void {
  writer.WriteULong(0);
  const start = writer.pos;
  const writeDrawnText = (formatting: CTextPr): void =>
    writer.WriteRecord1(0, formatting, (value) => textPr.write(writer, value));
  const out: ItemOutput = { memory: writer, params: new DocSaveParams(), writeDrawnText };
  writeArgumentItems(out, equation.Root);
  closeItem(writer, start);
  equationParagraph.write(out, equation);
}

function runsOf(piece: Piece, paragraph: Paragraph): ParaRun[] {
  const { letters, formatting, guid, fieldType = '', paragraph: properties } = piece;
  if (guid !== undefined || fieldType) {
    const field = new CPresentationField(paragraph);
    if (formatting) field.Set_Pr(formatting);
    field.SetGuid(guid ?? '');
    field.SetFieldType(fieldType);
    field.SetPPr(properties);
    field.setStoredText(letters ?? '');
    return [field];
  }
  const runWith = (own: CTextPr | null): ParaRun => {
    const run = paragraph.createRun();
    if (own) run.Pr = own;
    return run;
  };
  if (letters === undefined) {
    const run = runWith(formatting);
    run.AddToContent(0, new CRunBreak(break_Line));
    return [run];
  }
  return splitSymbols(letters, formatting).map(([some, own]) => {
    const run = runWith(own);
    run.AddText(some);
    return run;
  });
}

function linked(runs: readonly ParaRun[], link: ParaHyperlink): ParaHyperlink {
  for (const run of runs) run.SetParent(link);
  link.Content.push(...runs);
  return link;
}

/** A run as pieces: a break ends the text before it. */
function piecesOfRun(run: ParaRun, link: ParaHyperlink | null): [type: number, value: Piece][] {
  if (run instanceof CPresentationField && !run.isWrittenOver) {
    const field = new Piece(run.Pr, link);
    field.paragraph = run.PPr;
    Object.assign(field, { guid: run.Guid, letters: run.getStoredText() });
    if (run.FieldType) field.fieldType = run.FieldType;
    return [[PARRUN_TYPE_FLD, field]];
  }
  const { Pr, Content } = run;
  const found: [number, Piece][] = [];
  let last: Piece | null = null;
  for (const element of Content) {
    const isBreak = element.IsBreak();
    const code = element.IsTab() ? 9 : element.GetCodePoint();
    if (isBreak || (code && !last)) {
      last = new Piece(Pr, link);
      found.push([isBreak ? PARRUN_TYPE_BR : PARRUN_TYPE_RUN, last]);
    }
    if (isBreak) last = null;
    else if (code) last!.letters = (last!.letters ?? '') + String.fromCodePoint(code);
  }
  if (found[0]) found[0][1].pdfFont = GetPdfFontInfoFromRun(run);
  return found;
}

const piecesOf = (
  items: readonly CParagraphContentBase[],
  link: ParaHyperlink | null = null,
): [number, Piece | ParaMath][] =>
  items.flatMap((item) => {
    if (item instanceof ParaMath) return [[PARRUN_TYPE_MATH, item]];
    if (item instanceof ParaHyperlink) return piecesOf(item.Content, item);
    return item.IsRun() && !(item as ParaRun).IsParaEndRun() ? piecesOfRun(item as ParaRun, link) : [];
  });

/** A paragraph of drawing text. It is read into one that its content has made. */
export const paragraph = new DrawingRecord<Paragraph>(
  () => {
    throw new Error('a paragraph is made by its content');
  },
  null,
  [
    child(ParagraphChild.Properties, 'Pr', paraPr),
    {
      types: [ParagraphChild.Runs],
      read(reader, into) {
        const { stream } = reader;
        const end = recordEnd(stream);
        stream.Skip2(4);
        const items: CParagraphContentBase[] = [];
        readChildRecords(reader, end, (type) => {
          if (type === PARRUN_TYPE_MATH) {
            items.push(readMath(reader));
            return true;
          }
          const found = pieces[type]?.read(reader);
          if (!found) return false;
          const runs = runsOf(found, into);
          items.push(...(found.link ? [linked(runs, found.link)] : runs));
          return true;
        });
        for (const [index, item] of items.entries()) into.AddToContent(index, item);
        // Dates have asked for their language, before anybody knew what is said of the text where it stands.
        if (!items.some((item) => item instanceof CPresentationField)) return;
        into.Recalc_CompiledPr();
        into.Recalc_RunsCompiledPr();
      },
      write(writer, { Content }) {
        const found = piecesOf(Content);
        writer.StartRecord(ParagraphChild.Runs);
        writer.WriteULong(found.length);
        for (const [type, value] of found)
          writer.WriteRecord1(type, value, () =>
            value instanceof ParaMath ? writeMath(writer, value) : pieces[type]!.write(writer, value),
          );
        writer.EndRecord();
      },
    },
    {
      types: [ParagraphChild.EndProperties],
      read(reader, into) {
        into.TextPr.Value = textPr.read(reader);
        into.GetParaEndRun()!.Pr = into.TextPr.Value.Copy();
        if (into.TextPr.Value.Is_Empty()) plainEnds.add(into);
      },
      write(writer, own) {
        const look = own.getEndLook();
        if (!look.Is_Empty() || lookOfLineBefore(own, own.Get_DocumentPrev()))
          writer.WriteRecord1(ParagraphChild.EndProperties, look, () => textPr.write(writer, look));
      },
    },
  ],
);

/** Runs without letters go: what is typed there looks as the end of the paragraph says, or else as they did. */
function dropEmptyRuns(own: Paragraph): void {
  const last = own.Content.findLast(isBareRun) as ParaRun | undefined;
  if (!last) return;
  for (let index = own.Content.length - 1; index >= 0; index--)
    if (isBareRun(own.Content[index]!)) own.RemoveFromContent(index, 1);
  if (own.Content.length > 1 || !own.TextPr.Value.Is_Empty()) return;
  own.TextPr.Value = last.Pr.Copy();
  own.GetParaEndRun()!.Pr = last.Pr.Copy();
}

/** Paragraphs whose end says that letters there have no look of their own. */
const plainEnds = new WeakSet<Paragraph>();

/** The formatting that an empty paragraph without any takes over from the text before it, where its end says nothing. */
function lookOfLineBefore(own: Paragraph, before: CDocumentContentElementBase | null | undefined): CTextPr | null {
  if (!before?.IsParagraph() || !own.TextPr.Value.Is_Empty() || !own.Content.slice(0, -1).every(isBareRun)) return null;
  const { Content } = before as Paragraph;
  const last = Content.findLast((item) => item.IsRun() && !(item as ParaRun).IsParaEndRun() && !isBareRun(item));
  const look = (last as ParaRun | undefined)?.Pr;
  return look && !look.Is_Empty() ? look : null;
}

/** An empty paragraph that says nothing of its text looks like the text before it. */
export function fixEmptyParagraphsTextPr(paragraphs: readonly Paragraph[]): void {
  for (const [index, own] of paragraphs.entries()) {
    const look = plainEnds.has(own) ? null : lookOfLineBefore(own, paragraphs[index - 1]);
    if (!look) continue;
    own.TextPr.Value = look.Copy();
    own.GetParaEndRun()!.Pr = look.Copy();
  }
}

/** The paragraphs of a content: a record that has none leaves it as it is. */
export function readParagraphs(reader: BinaryPPTYLoader, content: CDocumentContentBase): void {
  const { stream } = reader;
  const end = recordEnd(stream);
  const paragraphs: Paragraph[] = [];
  for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
    stream.Skip2(1);
    paragraphs.push(paragraph.readInto(reader, content.createParagraph()));
  }
  stream.Seek2(end);
  for (const one of paragraphs) {
    dropEmptyRuns(one);
    one.makeRoomForText();
  }
  fixEmptyParagraphsTextPr(paragraphs);
  if (paragraphs.length) content.TakeContent(paragraphs);
}

const paragraphsType = 2;

function writeParagraphs(writer: CBinaryFileWriter, { Content }: CDocumentContentBase): void {
  const paragraphs = Content.filter((element): element is Paragraph => element.IsParagraph());
  writer.WriteRecordArray(paragraphsType, 0, paragraphs, (value) => paragraph.write(writer, value));
}

/** The text of a shape, a cell or a part of a chart. */
export const textBody = new DrawingRecord<CTextBody>(() => new CTextBody(), null, [
  {
    ...child<CTextBody, CBodyPr>(0, 'bodyPr', bodyPr),
    // Files have it even where it says nothing.
    write: (writer, body) =>
      writer.WriteRecord1(0, body.bodyPr ?? new CBodyPr(), (value) => bodyPr.write(writer, value)),
  },
  child(1, 'lstStyle', textListStyle),
  {
    types: [paragraphsType],
    read: (reader, { content }) => readParagraphs(reader, content),
    write: (writer, { content }) => writeParagraphs(writer, content),
  },
]);

/** A title, a legend or a label: it says itself how its text stands. */
export interface TextElement {
  txPr: CTextBody | null;
  setBodyPr(properties: CBodyPr | null): void;
}

export function readElementText(reader: BinaryPPTYLoader, owner: TextElement): CTextBody {
  const body = owner.txPr ?? new CTextBody();
  if (!owner.txPr) {
    owner.txPr = body;
    body.setParent(owner);
  }
  textBody.readInto(reader, body);
  owner.setBodyPr(body.bodyPr);
  body.setBodyPr(null);
  return body;
}

const boxType = 0;
const listType = 1;

/** What a cell says of its text. */
interface TextOfCell {
  lstStyle: TextListStyle | null;
}
const emptyBox = 2;

/**
 * The paragraphs, and the styles of their levels: the cell that takes them says the rest itself. What a file says of the box
 * is given back.
 */
export function readCellText(
  reader: BinaryPPTYLoader,
  content: CDocumentContentBase,
  cell?: TextOfCell,
): Uint8Array | undefined {
  const { stream } = reader;
  let box: Uint8Array | undefined;
  readChildRecords(reader, recordEnd(stream), (type) => {
    if (type === paragraphsType) readParagraphs(reader, content);
    else if (type === listType && cell) cell.lstStyle = textListStyle.read(reader);
    else if (type === boxType) {
      const end = recordEnd(stream);
      if (end - stream.cur > emptyBox) box = stream.data.slice(stream.cur, end);
      stream.Seek2(end);
    } else return false;
    return true;
  });
  return box;
}

/** The text of a cell as that of a shape. */
export function writeCellText(
  writer: CBinaryFileWriter,
  content: CDocumentContentBase,
  { lstStyle }: TextOfCell,
  box?: Uint8Array,
): void {
  writer.WriteRecord1(boxType, box, (bytes) => {
    if (bytes) writer.WriteBuffer(bytes);
    else bodyPr.write(writer, new CBodyPr());
  });
  writer.WriteRecord2(listType, lstStyle, (value) => textListStyle.write(writer, value));
  writeParagraphs(writer, content);
}
