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
}
const shown = new WeakMap<CShape, Shown>();
/** Texts that were made for cells, and that no step is about: they can show the next value, too. */
const free = new WeakMap<CTextBody, CPresentationField>();
/** Shapes that show other texts than the file had. */
const changed = new WeakSet<CShape>();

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
  const known = linesOf(shape.txBody);
  // Until something has been worked out, the file knows best what its cell shows.
  const text = isSame ? known : textOf(cell);
  if (text !== known) show(text, shape);
  shown.set(shape, { write: lastWrite(), cell: name, body: shape.txBody, text });
  return changed.has(shape);
}

/** Lets the shapes of a workbook show what their cells do now. */
export function refreshLinkedTexts({ workbook }: Worksheet): void {
  for (const ws of workbook.aWorksheets)
    for (const [drawing, shape] of linkedOf(ws))
      if (shape.textLink && follow(shape, ws) && drawing.list)
        renewList(drawing.list, () => listed(drawing.written(true)));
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
    shape.setTxBody(shape.txBody);
    if (shape.txBody) free.delete(shape.txBody);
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
