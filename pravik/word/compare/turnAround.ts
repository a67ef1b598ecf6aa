/*
 * Turns tracked changes around in place: what counts as added becomes removed and the other way
 * round, and a tracked format trades places with the one that it replaced. `turnAround` collects
 * the paragraphs and tables of the texts, turns the paragraphs first and then the tables, and
 * hands `author` down, who is copied into each record. Within a paragraph the controls come last,
 * because they judge by the review types that the runs have after the turn.
 */
import { para_InlineLevelSdt, para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { tablesOf } from '../content/walk.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import { reviewOfEquation } from './markText.ts';

/**
 * Knows two answers only: `reviewtype_Common` would come out as an addition, so callers sort it
 * out first.
 */
const opposite = (type: number): number => (type === reviewtype_Add ? reviewtype_Remove : reviewtype_Add);

/** What was before the change, with what is now as the state before that. */
function turned<Pr extends TrackedRecord>(pr: Pr, author: ReviewInfo): Pr | null {
  // With null the callers leave the format alone, since nothing about it is tracked.
  if (!pr.PrChange) return null;
  const next = pr.PrChange.Copy();
  // Text that is bold now and was plain before comes out as plain, with bold as its earlier state.
  next.SetPrChange(pr.Copy(), author.Copy());
  return next;
}

function turnParagraph(paragraph: Paragraph, author: ReviewInfo): void {
  const items = [...allItems(paragraph.Content)];
  for (const item of items) {
    if (item.Type !== para_Math) continue;
    const review = reviewOfEquation(item as ParaMath);
    if (review !== reviewtype_Common) (item as ParaMath).Root.SetReviewTypeWithInfo(opposite(review), author.Copy());
  }
  paragraph.CheckRunContent((run) => {
    const review = run.GetReviewType();
    // The runs of an equation are left out here because its root has been turned above. Their
    // formats are still turned below.
    if (!run.IsMathRun() && review !== reviewtype_Common)
      run.SetReviewTypeWithInfo(opposite(review), author.Copy(), false);
    const look = turned(run.Pr, author);
    if (look) {
      // Both are taken out first, since the next line strips them from `look`; they go back on the
      // run by a call of their own.
      const { PrChange, ReviewInfo: info } = look;
      look.RemovePrChange();
      run.SetPr(look);
      run.SetPrChange(PrChange, info);
    }
    return false;
  });
  const format = turned(paragraph.Pr, author);
  if (format) {
    const { PrChange, ReviewInfo: info } = format;
    format.RemovePrChange();
    paragraph.SetDirectParaPr(format);
    paragraph.SetPrChange(PrChange!, info!);
  }
  for (const item of items) if (item.Type === para_InlineLevelSdt) turnControl(item as unknown as CInlineLevelSdt);
}

/** A control that came goes with its text now, and one that was to go stays. */
function turnControl(control: CInlineLevelSdt): void {
  // Runs without elements have no say. One filled run of unchanged text makes both false, and then
  // neither call below is made.
  let [isNew, isGoing] = [true, true];
  control.CheckRunContent((run) => {
    if (!run.Content.length) return false;
    if (run.GetReviewType() !== reviewtype_Add) isNew = false;
    if (run.GetReviewType() !== reviewtype_Remove) isGoing = false;
    return false;
  });
  if (isNew) control.onTextKept();
  else if (isGoing && control.Pr.Id === undefined) control.leaveWithText();
  control.followSign();
  control.followWrittenDay();
}

function turnTable(table: CTable, author: ReviewInfo): void {
  // Read before `SetPr` below, because it has to go into the record as the state before.
  const own = table.getOwnPr();
  const look = turned(table.Pr, author);
  if (look) {
    const { Own: before } = look;
    look.PrChange!.Own = own;
    look.Own = undefined;
    table.SetPr(look);
    if (before) table.setOwnPr(before);
  }
  for (const row of table.Content) {
    const review = row.GetReviewType();
    if (review !== reviewtype_Common) row.SetReviewTypeWithInfo(opposite(review), author.Copy());
    const format = turned(row.Pr, author);
    if (format) row.SetPr(format);
    for (const cell of row.Content) {
      const pr = turned(cell.Pr, author);
      if (pr) cell.Set_Pr(pr);
    }
  }
  const { TableGridChange: grid } = table;
  if (!grid) return;
  // The present grid is recorded before the former one replaces it; in the other order the record
  // would hold the former grid too.
  table.SetTableGridChange([...table.TableGrid]);
  table.SetTableGrid(grid);
}

/**
 * Makes of changes that lead from the first text to the second one those that lead from the second one to the first: to
 * accept them gives what there was before, for which `author` stands.
 */
export function turnAround(texts: readonly CDocumentContentBase[], author: ReviewInfo): void {
  // A set, because turning a paragraph twice would bring back its first direction.
  const paragraphs = new Set(texts.flatMap((text) => text.GetAllParagraphs({ All: true })));
  for (const paragraph of paragraphs) turnParagraph(paragraph, author);
  const blocks = texts.flatMap(({ Content }) => Content as BlockElement[]);
  for (const table of new Set(tablesOf(blocks))) turnTable(table, author);
}
