import { newGuid } from '../../common/base/ids/newGuid.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CTextBody } from '../../common/shapes/objects/text/CTextBody.ts';
import { CPresentationField, cellTextField } from '../../word/fields/CPresentationField.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { listed, renewList } from '../binary/drawingItems.ts';
import { changeReferences } from '../calculation/rewriteFormula.ts';
import { rangesOf } from '../charts/chartCells.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { lastWrite } from '../memory/SheetMemory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { DrawingBase } from './DrawingBase.ts';

// Shapes can show the text of a cell. It follows from the cell, so that there is nothing to undo: steps of the history are about
// texts that stay as they were then. What a cell holds later is shown by another text, which takes the place of the one before.

export function* shapesIn(drawings: Iterable<CGraphicObjectBase>): Generator<CShape> {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) yield* shapesIn(drawing.spTree);
    else if (drawing instanceof CShape) yield drawing;
  }
}

const linesOf = (body: CTextBody | null): string =>
  (body?.content.GetAllParagraphs({ All: true }) ?? [])
    .map((one) => one.GetText({ Numbering: false, ParaSeparator: '', NewLineSeparator: '\n', TabSymbol: '\t' }))
    .join('\n');

/** What a shape has shown last. */
interface Shown {
  /** The last change of cells at that time. */
  readonly write: number;
  readonly cell: string;
  readonly body: CTextBody | null;
  readonly text: string;
  /** What the cell said. */
  readonly value: string;
  readonly source: Source | null;
}
/** The text that the file has for a shape, or that somebody has formatted: it comes back with the value that it was for. */
interface Source {
  readonly body: CTextBody | null;
  readonly value: string;
  readonly isStored: boolean;
}
const shown = new WeakMap<CShape, Shown>();
/** Texts that were made for cells, and that no step is about: they can show the next value, too. */
const free = new WeakMap<CTextBody, CPresentationField>();
/** Shapes that show other texts than the file had. */
const changed = new WeakSet<CShape>();

/** Texts that the file has for shapes, each with what the cell says then. */
const storedPairs = new WeakMap<Workbook, Set<string>>();

type Linked = readonly [drawing: DrawingBase, shape: CShape];
const linkedIn = new WeakMap<readonly DrawingBase[], readonly Linked[]>();
function linkedOf({ Drawings }: Worksheet): readonly Linked[] {
  const known = linkedIn.get(Drawings);
  if (known) return known;
  const linked = Drawings.flatMap((drawing) =>
    [...shapesIn(drawing.graphicObject ? [drawing.graphicObject] : [])].flatMap((shape): Linked[] =>
      shape.textLink ? [[drawing, shape]] : [],
    ),
  );
  linkedIn.set(Drawings, linked);
  return linked;
}

/** The first run that has a look of its own for text. */
function firstRun(body: CTextBody | null): ParaRun | null {
  let first: ParaRun | null = null;
  body?.content.CheckRunContent((run) => {
    if (!run.IsParaEndRun()) first = run;
    return first !== null;
  });
  return first;
}

/** Another text for a shape, which looks as the first run of the one before. */
function bodyWith(text: string, shape: CShape): CTextBody {
  const { txBody: before } = shape;
  const body = before?.createDuplicate2() ?? shape.createTextBody();
  const paragraph = body.content.GetFirstParagraph() as Paragraph;
  const run = firstRun(before);
  const field = new CPresentationField(paragraph);
  field.Set_Pr((run?.Pr ?? paragraph.TextPr.Value).Copy());
  field.SetGuid((run instanceof CPresentationField && run.Guid) || newGuid());
  field.SetFieldType(cellTextField);
  if (run instanceof CPresentationField) field.SetPPr(run.PPr?.Copy() ?? null);
  field.setStoredText(text);
  while (paragraph.Content.length > 1) paragraph.RemoveFromContent(0, 1);
  paragraph.AddToContent(0, field);
  body.content.TakeContent([paragraph]);
  free.set(body, field);
  return body;
}

function show(text: string, shape: CShape): void {
  changed.add(shape);
  const field = shape.txBody && free.get(shape.txBody);
  // The text is known by its id from now on: whoever changes it records that.
  if (!field) ExecuteNoHistory(() => shape.setTxBody(bodyWith(text, shape)), null, [], true);
  else {
    field.setStoredText(text);
    shape.handleUpdateText();
  }
}

function textOf({ ws, range: { r1, c1 } }: Reading): string {
  let text = '';
  ws._getCellNoEmpty(r1, c1, (cell) => {
    text = cell?.getValue() ?? '';
  });
  return text;
}

/** Lets a shape show what its cell does now. Answers whether there was something to look at. */
function follow(shape: CShape, ws: Worksheet): boolean {
  const [cell] = rangesOf(shape.textLink!, ws);
  if (!cell) return false;
  const { ws: sheet, range } = cell;
  // Of other workbooks, files may hold a part.
  if (sheet.workbook.linkOwner?.reference.isWhole(sheet.getName(), range) === false) return false;
  const name = `${sheet.getId()} ${range.r1} ${range.c1}`;
  const before = shown.get(shape);
  const { write, cell: place, body } = before ?? { write: ws.workbook.lastRead, cell: name, body: shape.txBody };
  const isSame = place === name && body === shape.txBody && (sheet.getColDataNoEmpty(range.c1)?.written ?? 0) <= write;
  if (before && isSame) return false;
  const value = textOf(cell);
  // Until something has been worked out, the file knows best what its cell shows. Drawings are read anew when these cells move.
  const pair = JSON.stringify([linesOf(body), value]);
  const pairs = storedPairs.get(ws.workbook) ?? new Set();
  if (!before && isSame) storedPairs.set(ws.workbook, pairs.add(pair));
  const source = before ? before.source : pairs.has(pair) ? { body, value, isStored: true } : null;
  if (source?.value !== value) {
    if (linesOf(shape.txBody) !== value) show(value, shape);
  } else {
    if (source.body !== shape.txBody) ExecuteNoHistory(() => shape.setTxBody(source.body), null, [], true);
    if (source.isStored) changed.delete(shape);
  }
  const text = linesOf(shape.txBody);
  shown.set(shape, { write: lastWrite(), cell: name, body: shape.txBody, text, value, source });
  return true;
}

/** Lets the shapes of a workbook show what their cells do now. */
export function refreshLinkedTexts({ workbook }: Worksheet): void {
  for (const ws of workbook.aWorksheets)
    for (const [drawing, shape] of linkedOf(ws)) {
      if (!shape.textLink || !follow(shape, ws) || !drawing.list) continue;
      const isChanged = [...shapesIn([drawing.graphicObject!])].some((one) => changed.has(one));
      renewList(drawing.list, isChanged ? () => listed(drawing.written(true)) : null);
    }
}

/**
 * Some drawings were changed by the step that is under way. The link of a shape ends when somebody writes another text into it;
 * and undo and redo find the text that the step is about.
 */
export function keepLinkedTexts(drawings: Iterable<CGraphicObjectBase>): void {
  for (const shape of shapesIn(drawings)) {
    const before = shape.textLink ? shown.get(shape) : null;
    if (!before) continue;
    if (linesOf(shape.txBody) !== before.text) shape.setTextLink(null);
    const { txBody: body } = shape;
    shape.setTxBody(body);
    if (body) free.delete(body);
    if (body !== before.source?.body)
      shown.set(shape, { ...before, body, source: { body, value: before.value, isStored: false } });
  }
}

/** Copies of shapes show the cells that there were. In another workbook they are texts like others. */
export function carryLinks(drawings: Iterable<CGraphicObjectBase>, from: Worksheet | null, to: Worksheet | null): void {
  const isHome = from !== null && from.workbook === to?.workbook;
  const linkOf = (link: string): string | null =>
    isHome ? changeReferences(link, from.getName(), to.getName(), () => undefined) : null;
  const run = (): void => {
    for (const shape of shapesIn(drawings)) if (shape.textLink) shape.setTextLink(linkOf(shape.textLink));
  };
  ExecuteNoHistory(run, null, []);
}
