import { para_Math } from '../../common/base/codes/paraItems.ts';
import { KweMath } from '../../common/base/namespaces.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CSelectedContent } from './CSelectedContent.ts';

// Places where content does not simply go into the text.

const isText = (run: ParaRun): boolean =>
  run.Content.every((element) => element.IsText() || element.IsSpace() || element.IsParaEnd());

export function isInEquation({ Paragraph: paragraph, ContentPos }: NearPosition): boolean {
  const run = paragraph.GetClassByPos(ContentPos);
  return run?.IsRun() === true && run.IsMathRun();
}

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

/** The cell whose text holds the block itself. */
export function cellAround(block: CDocumentContentElementBase): CTableCell | null {
  const content = block.Parent as CDocumentContent | null;
  return content?.IsTableCellContent() ? ((content.GetParent() as CTableCell | null) ?? null) : null;
}

/** Cells are selected with all of their text, and nothing in that says so. */
export function isInSelectedCell(block: CDocumentContentElementBase): boolean {
  const holder = block.getSurroundingControl() ?? cellAround(block)?.GetTable();
  if (!holder) return false;
  return (holder.IsTable() && (holder as CTable).IsCellSelection()) || isInSelectedCell(holder);
}

/** Whether a place belongs to the text of the pages, rather than to that of a header, a note or a shape. */
export function isInText(block: CDocumentContentElementBase): boolean {
  const content = block.Parent as CDocumentContent | null;
  const holder = block.getSurroundingControl() ?? cellAround(block)?.GetTable();
  return holder ? isInText(holder) : !content || block.isInDocumentFlow();
}

/** The block control that holds the paragraph itself. */
export function controlAround(paragraph: Paragraph): CBlockLevelSdt | null {
  const content = paragraph.Parent as CDocumentContent | null;
  return content?.IsBlockLevelSdtContent() ? ((content.GetParent() as CBlockLevelSdt | null) ?? null) : null;
}

/** Those that hold a paragraph directly or one within the other; the innermost comes first. */
export function controlsAround(paragraph: Paragraph): CBlockLevelSdt[] {
  const controls: CBlockLevelSdt[] = [];
  let control = controlAround(paragraph);
  for (; control; control = control.getSurroundingControl() as CBlockLevelSdt | null) controls.push(control);
  return controls;
}
