import { para_InlineLevelSdt } from '../../../common/base/codes/paraItems.ts';
import { c_oKweRevisionsChangeType as kinds } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import { BlocksControl } from '../../controls/BlocksControl.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CellControl } from '../../controls/CellControl.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import { controlsOf } from '../../controls/ControlAround.ts';
import { isTrackedWhole } from '../../forms/trackedText.ts';
import type { CParagraphContentBase } from '../../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../../review/CRevisionsChange.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import type { BlockContainer } from '../documentServices.ts';
import type { ParagraphPoint } from '../elementCursor.ts';

/** What of a control lies under a point: what it holds, or a part of the frame around it. */
export type ControlPart = 'content' | 'arrow' | 'button' | 'header' | 'handle';

export interface ControlPlace {
  readonly control: ContentControl;
  readonly part: ControlPart;
  /** Which of the buttons in the header it is. */
  readonly button?: number;
}

/**
 * So many pixels beside a control a finger still means it: with the sign of a box, that is a square of 40. Text in its
 * line keeps half of the way for itself, that of other lines all of it.
 */
export const fingerReach = 16;

/** The controls within a paragraph, each before those inside it. Their drawings have texts of their own. */
export function* controlsIn(items: readonly CParagraphContentBase[]): Generator<CInlineLevelSdt> {
  for (const item of allItems(items)) if (item.Type === para_InlineLevelSdt) yield item as CInlineLevelSdt;
}

/** The controls around a text, from the innermost on; a table may stand between them. */
function* controlsAroundText(text: BlockContainer): Generator<ContentControl> {
  const owner: object | null = text.GetParent?.() ?? null;
  if (text.IsBlockLevelSdtContent?.()) {
    yield owner as CBlockLevelSdt;
    yield* controlsAround(owner as CBlockLevelSdt);
  } else if (text.IsTableCellContent()) {
    const cell = owner as CTableCell;
    yield* cell.getControls().toReversed();
    const table = cell.GetTable();
    if (table) yield* controlsAround(table);
  }
}

/** The controls around an element, from the innermost on. */
export function* controlsAround(element: CDocumentContentElementBase): Generator<ContentControl> {
  if (!element.Parent) return;
  yield* controlsOf(element).toReversed();
  yield* controlsAroundText(element.Parent);
}

/** Whether a control around an element is locked, and its text with it. */
export const isLookKept = (element: CDocumentContentElementBase): boolean =>
  [...controlsAround(element)].some((control, depth) => control.isLookKept(depth > 0));

/** The same for what stands in a run; a control in its line counts, too. */
export const isRunKept = (run: ParaRun): boolean =>
  [...controlsAroundItem(run)].some((control, depth) => control.isLookKept(depth > 0));

/** The same for a run or a block. */
export const isElementKept = (element: object): boolean =>
  'IsParaEndRun' in element
    ? isRunKept(element as ParaRun)
    : 'IsBlockLevelSdt' in element && isLookKept(element as CDocumentContentElementBase);

/**
 * Whether a lock keeps a tracked change open. One of a whole control does not concern what that holds: it is settled like
 * the control is deleted.
 */
export function isChangeKept(change: CRevisionsChange): boolean {
  const [element, start, end] = [change.GetElement(), change.GetStartPos(), change.GetEndPos()];
  if (!element) return false;
  const isOfText = change.IsTextChange() || change.IsParagraphContentChange();
  if (!isOfText || !start || !end || typeof start === 'number' || typeof end === 'number') return isLookKept(element);
  const isOfWhole = (control: ContentControl, run: ParaRun): boolean =>
    change.GetType() !== kinds.TextPr && control.CanBeDeleted() && isTrackedWhole(control, run.GetReviewType());
  return (element as Paragraph)
    .partsBetween(start, end)
    .some(({ run }) =>
      [...controlsAroundItem(run)].some((control, depth) => control.isLookKept(depth > 0) && !isOfWhole(control, run)),
    );
}

/** The controls around a control, from the innermost on. */
export function* outerControls(control: ContentControl): Generator<ContentControl> {
  if (control instanceof BlocksControl) {
    const all = [...controlsAround(control.first)];
    yield* all.slice(all.indexOf(control) + 1);
    return;
  }
  if (control.IsBlockLevel()) {
    if (!('cells' in control)) {
      yield* controlsAround(control as CBlockLevelSdt);
      return;
    }
    const { cell } = control as CellControl;
    const all = cell.getControls();
    yield* all.slice(0, all.indexOf(control as CellControl)).toReversed();
    const table = cell.GetTable();
    if (table) yield* controlsAround(table);
    return;
  }
  yield* controlsAroundItem(control as CInlineLevelSdt);
}

function* controlsAroundItem({ Parent, Paragraph: paragraph }: CParagraphContentBase): Generator<ContentControl> {
  for (let item: object | null = Parent; item && 'GetPosInParent' in item; item = (item as CInlineLevelSdt).Parent)
    if ((item as CInlineLevelSdt).Type === para_InlineLevelSdt) yield item as CInlineLevelSdt;
  if (paragraph) yield* controlsAround(paragraph);
}

/** The controls around something that was changed, from the innermost on; a control counts itself. */
function* controlsOver(changed: object): Generator<ContentControl> {
  if ('getDataBinding' in changed) {
    const control = changed as ContentControl;
    yield control;
    if (control.IsInDocument()) yield* outerControls(control);
  } else if ('GetPosInParent' in changed) yield* controlsAroundItem(changed as CParagraphContentBase);
  else if ('IsBlockLevelSdt' in changed) yield* controlsAround(changed as CDocumentContentElementBase);
  else if ('IsTableCellContent' in changed) yield* controlsAroundText(changed as BlockContainer);
}

/** The controls in which changes were made, the innermost first. */
export const controlsChangedBy = (changes: readonly CChangesBase[]): Set<ContentControl> =>
  new Set(Array.from(new Set(changes.map(({ Class }) => Class as object)), (one) => [...controlsOver(one)]).flat());

/** Controls that a press does something with, rather than setting the cursor. */
export const isPressed = (control: ContentControl): boolean =>
  control.IsCheckBox() ||
  // The text beside a box belongs to that; where forms are made, it is a text.
  (control.IsLabeledCheckBox() && control.GetLogicDocument()?.IsFillingFormMode?.() === true) ||
  control.IsPicture() ||
  control.IsComboBox() ||
  control.IsDropDownList() ||
  control.IsDatePicker();

export const findControl = methodsOf<CDocument>()({
  /** The innermost control under a point of a page, and what of it lies there. All that is done to controls asks here. */
  findControlAt(x: number, y: number, page: number): ControlPlace | null {
    const hit = this.DrawingDocument?.findFrame(x, y, page);
    if (hit) return { control: hit.frame.base as ContentControl, part: hit.part, button: hit.index };
    const place = this.paragraphUnder(x, y, page);
    const control =
      (place && this.inlineControlUnder(place)) ??
      (global_mouseEvent.isFinger ? this.findNearControl(x, y, page, place) : null) ??
      (place && this.blockControlUnder(place, x, y, page));
    return control ? { control, part: 'content' } : null;
  },

  inlineControlUnder({ Paragraph: paragraph, x, y, page }: ParagraphPoint): ContentControl | null {
    let found: ContentControl | null = null;
    for (const control of controlsIn(paragraph.Content)) if (control.distanceFrom(x, y, page) === 0) found = control;
    return found;
  },

  blockControlUnder(place: ParagraphPoint, x: number, y: number, page: number): ContentControl | null {
    for (const control of controlsAround(place.Paragraph))
      if (control.CheckHitInContentControlByXY(x, y, page)) return control;
    return null;
  },

  /** The text under a point, and those so near that a finger may mean them; each with the point as it has it. */
  *paragraphsNear(x: number, y: number, page: number, reach: number): Generator<ParagraphPoint> {
    const asked = new Set<Paragraph>();
    for (const dy of [0, -reach, reach, -reach / 2, reach / 2])
      for (const dx of [0, -reach, reach]) {
        const place = this.paragraphUnder(x + dx, y + dy, page);
        if (!place || asked.has(place.Paragraph)) continue;
        asked.add(place.Paragraph);
        yield { ...place, x: place.x - dx, y: place.y - dy };
      }
  },

  /**
   * What a finger means that is too small to be hit: the nearest of what answers a tap. On other text, only what stands in
   * the same line counts.
   */
  findNearest<Found>(
    x: number,
    y: number,
    page: number,
    under: ParagraphPoint | null,
    candidates: (place: ParagraphPoint, isInLine: boolean) => Iterable<readonly [found: Found, distance: number]>,
  ): Found | null {
    const reach = this.DrawingDocument?.GetMMPerDot(fingerReach) ?? 0;
    const isOnText = under?.Paragraph.getSearchPosByXY(under.x, under.y, under.page).isInText() === true;
    let nearest = isOnText ? reach / 2 : reach;
    let result: Found | null = null;
    for (const place of this.paragraphsNear(x, y, page, reach))
      for (const [found, distance] of candidates(place, isOnText)) {
        if (distance > nearest || (distance === nearest && result)) continue;
        result = found;
        nearest = distance;
      }
    return result;
  },

  findNearControl(x: number, y: number, page: number, under: ParagraphPoint | null): ContentControl | null {
    return this.findNearest(x, y, page, under, function* (place, isInLine) {
      for (const control of controlsIn(place.Paragraph.Content))
        if (isPressed(control)) yield [control, control.distanceFrom(place.x, place.y, place.page, isInLine)];
    });
  },

  IsInContentControl(x: number, y: number, page: number): boolean {
    return this.findControlAt(x, y, page) !== null;
  },

  IsInForm(x: number, y: number, page: number): boolean {
    return this.findControlAt(x, y, page)?.control.IsForm() === true;
  },
});
