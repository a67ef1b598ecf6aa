import { para_Math } from '../../common/base/codes/paraItems.ts';
import { KweMath } from '../../common/base/namespaces.ts';
import { keepTornMarks } from '../annotations/tornMarks.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { takeNotes } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CellPos } from '../table/tableRecords.ts';
import type { CSelectedContent } from './CSelectedContent.ts';

// Places where content does not simply go into the text.

const isText = (run: ParaRun): boolean =>
  run.Content.every((element) => element.IsText() || element.IsSpace() || element.IsParaEnd());

const paragraphsIn = ({ Elements }: CSelectedContent): Paragraph[] =>
  Elements.flatMap(({ Element }) => (Element.IsParagraph() ? [Element as Paragraph] : []));

/** Whether all of the content is text and equations. */
export const canBecomeEquation = (selected: CSelectedContent): boolean =>
  selected.Elements.length > 0 &&
  selected.Elements.every(({ Element }) => Element.IsParagraph()) &&
  paragraphsIn(selected).every(({ Content }) =>
    Content.every((item) => item.Type === para_Math || (item.IsRun() && isText(item as ParaRun))),
  );

/** One equation of the text and the equations of the content. */
export function asEquation(selected: CSelectedContent): ParaMath {
  const equation = new KweMath.ParaMath();
  const { Root } = equation;
  Root.Remove_FromContent(0, Root.Content.length);
  for (const { Content } of paragraphsIn(selected))
    for (const item of Content) {
      // What was copied may be pasted once more.
      if (item.Type === para_Math) equation.Concat(item.Copy(false) as ParaMath);
      else if (item.IsRun()) {
        const text = (item as ParaRun).Content.map((element) =>
          element.IsSpace() ? ' ' : element.IsText() ? String.fromCodePoint(element.GetCodePoint()) : '',
        ).join('');
        if (text) Root.Add_Text(text);
      }
    }
  Root.Correct_Content(true);
  return equation;
}

/**
 * A control within a paragraph makes room where it shows its placeholder; gives the place that the content has then. Behind
 * one for an equation stands what no equation can hold.
 */
export function enterPlaceholder(place: NearPosition, selected: CSelectedContent): NearPosition {
  const { Paragraph: paragraph, ContentPos } = place;
  const isControl = (item: object): item is CInlineLevelSdt => 'GetContentControlPr' in item;
  const control = paragraph.GetClassesByPos(ContentPos).findLast(isControl);
  if (!control?.IsPlaceHolder() || control.IsSolid()) return place;
  paragraph.RemoveSelection();
  paragraph.Set_ParaContentPos(ContentPos, false, -1, -1, false);
  if (control.IsContentControlEquation() && !canBecomeEquation(selected)) control.MoveCursorOutsideElement(false);
  else paragraph.prepareForTyping();
  return { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
}

export const pictureControlAt = ({ Paragraph: paragraph, ContentPos }: NearPosition): CInlineLevelSdt | null =>
  paragraph
    .GetClassesByPos(ContentPos)
    .findLast((item): item is CInlineLevelSdt => 'IsPicture' in item && (item as CInlineLevelSdt).IsPicture()) ?? null;

/** Puts the first picture of the content in the place of the control's, as large as finds room there. */
export function replacePicture(control: CInlineLevelSdt, { DrawingObjects }: CSelectedContent): boolean {
  const source = DrawingObjects.find((drawing) => drawing.IsPicture());
  const picture = source?.GraphicObj?.copy();
  const [holder] = control.GetAllDrawingObjects();
  if (!source || !picture || !holder) return false;
  const { W, H } = holder.Extent;
  const widest = W / source.Extent.W;
  // The frame of a form stays. That of a real picture says only how wide the next one is: else they would shrink.
  const share = control.IsPlaceHolder() ? Math.min(widest, H / source.Extent.H) : widest;
  const size = control.IsPictureForm() ? { W, H } : { W: source.Extent.W * share, H: source.Extent.H * share };
  control.SetShowingPlcHdr(false);
  picture.spPr?.xfrm?.setExtX(size.W);
  picture.spPr?.xfrm?.setExtY(size.H);
  picture.setParent(holder);
  holder.Set_GraphicObject(picture);
  holder.setExtent(size.W, size.H);
  control.UpdatePictureFormLayout();
  control.GetLogicDocument()?.OnChangeForm?.(control);
  control.SelectContentControl();
  return true;
}

/** The cell whose text holds the paragraph itself. */
export function cellAround(paragraph: Paragraph): CTableCell | null {
  const content = paragraph.Parent as CDocumentContent | null;
  return content?.IsTableCellContent() ? ((content.GetParent() as CTableCell | null) ?? null) : null;
}

/** Whether a place belongs to the text of the pages, rather than to that of a header, a note or a shape. */
export function isInText(block: CDocumentContentElementBase): boolean {
  const content = block.Parent as CDocumentContent | null;
  const holder =
    block.getSurroundingControl() ??
    (content?.IsTableCellContent() ? (content.GetParent() as CTableCell | null)?.GetTable() : null);
  return holder ? isInText(holder) : !content || block.isInDocumentFlow();
}

/** A place for each time that so many find room among the selected, and once at least. */
function repeated(length: number, selected: readonly number[]): number {
  const room = selected.length ? Math.max(...selected) - Math.min(...selected) + 1 : 0;
  return length * Math.max(1, Math.floor(room / length));
}

const widthOf = ({ Content: rows }: CTable): number => Math.max(...rows.map(({ Content }) => Content.length));

/**
 * Writes the cells of a table over those from the given one on, and again until the selected ones are full. The table there
 * grows as far as it is needed. `suggest` writes the text of one where changes are tracked.
 */
export function overwriteCells(
  first: CTableCell,
  source: CTable,
  selected: readonly CellPos[],
  own: (copies: readonly BlockElement[]) => void,
  suggest: ((text: CDocumentContent, blocks: readonly BlockElement[]) => void) | null,
): void {
  const table = first.GetTable();
  const row = first.Row?.Index ?? -1;
  if (!table || row < 0) return;
  const column = first.Index;
  const sourceWidth = widthOf(source);
  const width = repeated(
    sourceWidth,
    selected.map(({ Cell }) => Cell),
  );
  const height = repeated(
    source.Content.length,
    selected.map(({ Row }) => Row),
  );
  const missing = column + width - widthOf(table);
  if (missing > 0) {
    table.RemoveSelection();
    table.CurCell = table.Content[row]!.Content.at(-1)!;
    table.AddTableColumn(false, missing);
  }
  const rowsMissing = row + height - table.Content.length;
  for (let count = 0; count < rowsMissing; count++) {
    table.RemoveSelection();
    table.CurCell = table.Content.at(-1)!.Content[0]!;
    table.AddTableRow(false);
  }
  table.RemoveSelection();
  const written = Array.from({ length: height * width }, (_, index) => {
    const [down, right] = [Math.floor(index / width), index % width];
    const text = table.Content[row + down]?.Content[column + right]?.Content;
    const cell = source.Content[down % source.Content.length]!.Content[right % sourceWidth];
    // Where cells are merged, one that wasn't selected may lie between the others.
    const isAgain = down >= source.Content.length || right >= sourceWidth;
    const isMeant = !isAgain || selected.some(({ Row, Cell }) => Row === row + down && Cell === column + right);
    if (!text || !cell || !isMeant) return [];
    const copy = (block: object): BlockElement => (block as BlockElement).Copy(text, { CopyReviewPr: true });
    return [{ text, blocks: cell.Content.Content.map(copy) }];
  }).flat();
  own(written.flatMap(({ blocks }) => blocks));
  const write = (): void => {
    for (const { text, blocks } of written) {
      if (suggest) {
        suggest(text, blocks);
        continue;
      }
      text.Internal_Content_RemoveAll();
      for (const [index, block] of blocks.entries()) text.Internal_Content_Add(index, block, false);
      text.CheckRunContent(takeNotes);
    }
    const last = table.Content[row + height - 1]?.Content[column + width - 1] ?? first;
    table.CurCell = last;
    last.Content.MoveCursorToEndPos(false);
    last.Content.SetThisElementCurrent(false);
  };
  keepTornMarks([table], write, () => table.CurCell!.Content.GetCurrentParagraph(true));
}

/** The block control that holds the paragraph itself. */
export function controlAround(paragraph: Paragraph): CBlockLevelSdt | null {
  const content = paragraph.Parent as CDocumentContent | null;
  return content?.IsBlockLevelSdtContent() ? ((content.GetParent() as CBlockLevelSdt | null) ?? null) : null;
}
