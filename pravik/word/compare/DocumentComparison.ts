/*
 * Compares two texts as trees of nodes and writes the differences into the first one. The
 * constructor builds and matches the trees; takeBreaks can change the texts and then does both
 * again, so it belongs before the other calls. markDifferences collects the operations between the
 * trees and carries them out from the last to the first. What happens inside a matched paragraph
 * is worked out once by stepsOf and kept, together with comparisons for the texts of its notes and
 * boxes, which forEachPair and markDifferences both go into.
 */
import { para_Bookmark, para_InlineLevelSdt, para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import { breakerOf, takeBreaks } from './addedBreaks.ts';
import { cutChangedWords } from './changedWords.ts';
import { clashesIn } from './clashes.ts';
import { compareTexts, type TextStep, withoutFollowing } from './compareTexts.ts';
import { type AttachedOperation, DeltaCollector, UPDATE_NODE_TYPE } from './DeltaCollector.ts';
import { DocumentMatching, type PartnerStore } from './DocumentMatching.ts';
import { type DocumentNode, type ReadingRules, treeOf } from './documentTree.ts';
import { markTable } from './markTable.ts';
import {
  formattedBy,
  isOwnChange,
  isOwnFormatting,
  type Marking,
  markAdded,
  markText,
  reviewOfEquation,
} from './markText.ts';
import { innerTextsOf, type MarkPlace } from './textSymbols.ts';

type Operation = AttachedOperation<DocumentNode>;

/**
 * Null for a missing block as well as for tables and controls, so callers can go on with optional
 * calls.
 */
const asParagraph = (block: BlockElement | undefined): Paragraph | null =>
  block?.IsParagraph() ? (block as Paragraph) : null;

/** Whether somebody has removed all of it. */
const isRemoved = (block: BlockElement): boolean =>
  block.IsTable()
    ? (block as CTable).Content.every((row) => row.GetReviewType() === reviewtype_Remove)
    : !block.CheckRunContent((run) => run.Content.length > 0 && run.GetReviewType() !== reviewtype_Remove);

/** Whether somebody has written all of its text. Its mark can be older: that of the paragraph behind which it was begun. */
function isAdded(paragraph: Paragraph): boolean {
  // Stays false if no run but the paragraph's mark has content, so an empty paragraph doesn't
  // count as added. One run with content that is not marked as added is enough to make the answer
  // false.
  let isNew = false;
  const isOld = paragraph.CheckRunContent((run) => {
    if (run.IsParaEndRun() || run.Content.length === 0) return false;
    isNew = true;
    return run.GetReviewType() !== reviewtype_Add;
  });
  return isNew && !isOld;
}

/** What becomes of a paragraph, and of the texts of its notes and boxes. */
interface ParagraphSteps {
  readonly steps: readonly TextStep[];
  /** The comments and bookmarks of the other text. */
  readonly marks: readonly MarkPlace[];
  /**
   * One comparison for each inner text of the kept symbols. They are kept with the steps, so later
   * calls work with the same objects.
   */
  readonly inner: readonly DocumentComparison[];
}

/**
 * Two versions of a text: finds which parts belong together, and writes the differences into the first one as tracked
 * changes. To accept them all gives the second version, to reject them all the first one again.
 */
export class DocumentComparison {
  private own: DocumentNode;
  private other: DocumentNode;
  private readonly content: CDocumentContentBase;
  readonly others: BlockElement[];
  private matching: PartnerStore;
  private readonly rules: ReadingRules;
  /**
   * The keys are nodes of the own tree. Once that tree is built anew, entries for the old nodes
   * are no longer found.
   */
  private readonly steps = new Map<DocumentNode, ParagraphSteps>();

  constructor(content: CDocumentContentBase, others: readonly BlockElement[], rules: ReadingRules) {
    this.content = content;
    this.rules = rules;
    // A list of its own, because takeBreaks puts paragraphs into it and the caller's list should
    // not grow with it.
    this.others = [...others];
    this.own = treeOf(content.Content, rules);
    this.other = treeOf(others, rules);
    this.matching = new DocumentMatching(this.own, this.other).match();
  }

  /** Parts paragraphs where somebody has parted them in the other text while changes were tracked. */
  takeBreaks(): void {
    // Goes by the paragraph's own parent, so it also serves paragraphs in cells and controls,
    // whose content is not the one compared here.
    const addBehind = (paragraph: Paragraph, next: Paragraph): void =>
      (paragraph.Parent as CDocumentContentBase).Internal_Content_Add(paragraph.Index + 1, next, false);
    // The matching has to be renewed before the other text is parted, since the second takeBreaks
    // reads it.
    if (takeBreaks(this.own, this.matching, addBehind)) this.matchAnew();
    const addToOthers = (paragraph: Paragraph, next: Paragraph): void => {
      // Blocks of the top level stand in the list, deeper ones in a content of their own. A
      // paragraph at 2 gets its new neighbour at 3; one that is not in the list is handled through
      // its parent.
      const at = this.others.indexOf(paragraph);
      if (at < 0) addBehind(paragraph, next);
      else this.others.splice(at + 1, 0, next);
    };
    if (ExecuteNoHistory(() => takeBreaks(this.other, this.matching, addToOthers), null, [])) this.matchAnew();
  }

  /**
   * Both trees are read again from the changed blocks, as the old nodes know nothing of paragraphs
   * that were put in.
   */
  private matchAnew(): void {
    this.own = treeOf(this.content.Content, this.rules);
    this.other = treeOf(this.others, this.rules);
    this.matching = new DocumentMatching(this.own, this.other).match();
  }

  /** The paragraphs that are versions of each other, with those in notes and boxes. */
  forEachPair(callback: (own: Paragraph, other: Paragraph) => void): void {
    this.own.forEachDescendant((node) => {
      const partner = this.matching.get(node);
      if (!partner || node.kind !== 'paragraph') return;
      callback(node.as('paragraph'), partner.as('paragraph'));
      // Asking for the steps keeps them for markDifferences. The callback for this pair has run by
      // then; text that is changed later is not compared again.
      for (const inner of this.stepsOf(node, partner).inner) inner.forEachPair(callback);
    });
  }

  private stepsOf(own: DocumentNode, other: DocumentNode): ParagraphSteps {
    // The own node is enough as a key, since the matching gives it a single partner.
    const known = this.steps.get(own);
    if (known) return known;
    const [first, { symbols: second, marks }] = cutChangedWords(own, other);
    const [symbols, others] = withoutFollowing(first.symbols, second);
    const steps = compareTexts(symbols, others);
    // Only a kept symbol has a version on both sides. Its inner texts are paired by their order,
    // so both versions must have equally many.
    const inner = steps.flatMap((step) => {
      if (step.kind !== 'keep') return [];
      const versions = innerTextsOf(step.other);
      return innerTextsOf(step.own).map(
        (text, index) => new DocumentComparison(text, versions[index]!.Content as BlockElement[], this.rules),
      );
    });
    const found = { steps, marks, inner };
    this.steps.set(own, found);
    return found;
  }

  markDifferences(marking: Marking): void {
    const operations: Operation[] = [];
    // Whether paragraphs and the formatting of tables differ turns out where they are marked.
    const equals = ({ kind }: DocumentNode): boolean => kind !== 'paragraph' && kind !== 'table';
    // Since equals is false for paragraphs and tables, each matched pair of them is told as an
    // update. Other matched nodes are told only through changes among their children.
    const collector = new DeltaCollector(this.matching, this.own, this.other, equals);
    collector.forEachChange((operation) => operations.push(operation));
    // Backwards, so that blocks put in don't move places that are still to be handled. It also
    // means that a paragraph's formatting is compared after the blocks behind it have been marked,
    // which endWith relies on.
    for (const operation of operations.reverse())
      if (operation.type === UPDATE_NODE_TYPE) this.markNode(operation.remove[0]!, operation.insert[0]!, marking);
      else if (operation.anchor.base!.kind === 'table') this.markRows(operation, marking);
      else this.markBlocks(operation, marking);
  }

  /**
   * Only paragraphs and tables come here, because the collector takes all other matched nodes as
   * equal.
   */
  private markNode(own: DocumentNode, other: DocumentNode, marking: Marking): void {
    if (own.kind === 'paragraph') this.markParagraph(own, other, marking);
    else {
      // Rows without a partner are left out here: markRows deals with them. The pair is wrapped
      // once more because flatMap would otherwise take it apart.
      const rows = own.children.flatMap((row): [CTableRow, CTableRow][] => {
        const partner = this.matching.get(row);
        return partner ? [[row.as('row'), partner.as('row')]] : [];
      });
      markTable(own.as('table'), other.as('table'), rows, marking);
    }
  }

  private markParagraph(own: DocumentNode, other: DocumentNode, marking: Marking): void {
    const [paragraph, version] = [own.as('paragraph'), other.as('paragraph')];
    const { steps, marks, inner } = this.stepsOf(own, other);
    for (const comparison of inner) comparison.markDifferences(marking);
    marking.onClashes?.(clashesIn(steps));
    // Comments always pass. A bookmark passes only if newBookmarks holds its id, so without that
    // set none is taken over.
    const isNew = ({ mark }: MarkPlace): boolean =>
      mark.Type !== para_Bookmark || marking.newBookmarks?.has(mark.BookmarkId) === true;
    markText(paragraph, steps, marking, marks.filter(isNew));
    this.markProperties(paragraph, version, marking);
    const mark = version.GetParaEndRun();
    // Somebody has joined the paragraph with the next one.
    if (marking.isCombining && mark?.GetReviewType() === reviewtype_Remove)
      paragraph.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Remove, mark.GetReviewInfo()!.Copy());
  }

  private markProperties(paragraph: Paragraph, version: Paragraph, marking: Marking): void {
    // Copied before anything is set, as this becomes the earlier formatting in the tracked change.
    const before = paragraph.Pr.Copy();
    if (before.Is_Equal(version.Pr) || isOwnFormatting(marking, paragraph.Pr, version.Pr)) return;
    // Direct formatting can differ and still come to the same look. That is no change, unless the
    // other version itself has a tracked one.
    if (!version.Pr.HavePrChange() && paragraph.isFormattedLike(version.Pr)) return;
    paragraph.SetDirectParaPr(version.Pr.Copy());
    // Has to follow the new formatting, as setting that afterwards would replace the record that
    // holds the change.
    paragraph.SetPrChange(before, formattedBy(version.Pr, marking));
  }

  private markRows({ anchor, remove, insert }: Operation, marking: Marking): void {
    const table = anchor.base!.as('table');
    // The index is where the replaced rows begin: with index 1 and two rows removed, the next one
    // is child 3. There is none at the end of the table.
    const next = anchor.base!.children[anchor.index! + remove.length]?.as('row');
    for (const node of remove) this.markRowRemoved(node.as('row'), marking);
    // Removed rows stay in the table and are only marked, so the new ones go behind them and in
    // front of the next row.
    const at = next?.Index ?? table.Content.length;
    const rows = insert.map((node) => node.as('row'));
    // When combining, a row that is already removed in the other text is not brought in.
    const added = rows.filter((row) => !(marking.isCombining && row.GetReviewType() === reviewtype_Remove));
    for (const [index, version] of added.entries()) {
      const row = version.Copy(table, this.copyOptions(marking));
      table.private_AddRow(at + index, 0, true, row);
      this.markRowAdded(row, marking);
    }
  }

  /**
   * Only when combining do copies keep the review marks of the other text. Otherwise the marks are
   * set anew after copying.
   */
  private copyOptions({ isCombining }: Marking): CopyOptions {
    return { CopyReviewPr: isCombining };
  }

  private markRowAdded(row: CTableRow, marking: Marking): void {
    // When combining, a row that brings its own mark keeps it, and with it its author.
    const isMarked = marking.isCombining && row.GetReviewType() !== reviewtype_Common;
    if (!isMarked) row.SetReviewTypeWithInfo(reviewtype_Add, marking.author.Copy());
    // Who has added a row has written what it says, also where a file marks the row alone.
    const inRow = isMarked ? { ...marking, author: row.GetReviewInfo() } : marking;
    for (const cell of row.Content)
      for (const block of cell.Content.Content) this.markBlockAdded(block as BlockElement, inRow);
  }

  private markBlockAdded(block: BlockElement, marking: Marking): void {
    const paragraph = asParagraph(block);
    if (paragraph) markAdded(paragraph.Content, marking);
    else if (block.IsTable()) for (const row of (block as CTable).Content) this.markRowAdded(row, marking);
    else if (block.IsBlockLevelSdt())
      for (const inner of (block as CBlockLevelSdt).Content.Content)
        this.markBlockAdded(inner as BlockElement, marking);
  }

  private markRowRemoved(row: CTableRow, marking: Marking): void {
    // If the row is left alone here, so is everything in its cells.
    if (isOwnChange(marking, row.GetReviewType())) return;
    row.SetReviewTypeWithInfo(reviewtype_Remove, marking.author.Copy());
    for (const cell of row.Content)
      for (const block of cell.Content.Content) this.markBlockRemoved(block as BlockElement, marking);
  }

  private markBlockRemoved(block: BlockElement, marking: Marking): void {
    const paragraph = asParagraph(block);
    if (block.IsTable()) for (const row of (block as CTable).Content) this.markRowRemoved(row, marking);
    else if (block.IsBlockLevelSdt())
      for (const inner of (block as CBlockLevelSdt).Content.Content)
        this.markBlockRemoved(inner as BlockElement, marking);
    else if (paragraph && !(marking.isCombining && isAdded(paragraph))) {
      // Equations take the mark at their root, which is why the walk over the runs below passes
      // over math runs.
      for (const item of allItems(paragraph.Content))
        if (item.Type === para_InlineLevelSdt) (item as unknown as CInlineLevelSdt).leaveWithText();
        else if (item.Type === para_Math && !isOwnChange(marking, reviewOfEquation(item as ParaMath)))
          (item as ParaMath).Root.SetReviewTypeWithInfo(reviewtype_Remove, marking.author.Copy());
      paragraph.CheckRunContent((run) => {
        // A section ends here: that can't be tracked.
        const isKept = run.IsMathRun() || (run.IsParaEndRun() && paragraph.Get_SectionPr());
        if (!isKept && !isOwnChange(marking, run.GetReviewType()))
          run.SetReviewTypeWithInfo(reviewtype_Remove, marking.author.Copy());
        // False lets the walk go on to the next run.
        return false;
      });
    }
  }

  private markBlocks({ anchor, remove, insert }: Operation, marking: Marking): void {
    const { base, index } = anchor;
    const content = this.contentOf(base!);
    const next = base!.children[index! + remove.length];
    // With index 0 this looks at -1 and finds nothing, so there is no paragraph before.
    const nodeBefore = base!.children[index! - 1];
    // A node can stand for several blocks; the last of them is the neighbour.
    const before = asParagraph(nodeBefore?.blocks.at(-1));
    for (const block of remove.flatMap(({ blocks }) => blocks)) this.markBlockRemoved(block, marking);
    // Read after the removed blocks were marked, which leaves them in place: new blocks come
    // behind them. With the next block at 5, two new ones go to 5 and 6.
    const at = next ? next.blocks[0]!.Index : content.Content.length;
    const added = insert
      .flatMap(({ blocks }) => blocks)
      .filter((block) => !(marking.isCombining && isRemoved(block)))
      .map((block) => block.Copy(content, this.copyOptions(marking)) as BlockElement);
    for (const [offset, block] of added.entries()) {
      // The copy must not bring a section of the other text along.
      asParagraph(block)?.Set_SectionPr(null, false);
      content.Internal_Content_Add(at + offset, block, false);
      this.markBlockAdded(block, marking);
    }
    // Behind a paragraph with a new mark, the one that ends the new text is older than that.
    const breaker = marking.isCombining && breakerOf(insert[0]?.par?.children[insert[0].childidx - 1]);
    if (breaker && !breakerOf(insert.at(-1)))
      asParagraph(added.at(-1))?.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Add, breaker.Copy(), false);
    // Only the end of a text needs more, and only behind a paragraph. Where blocks were both
    // removed and added there, neither branch below applies.
    if (next || !before) return;
    // The last mark of a text stays: in its place the one before it has come or goes.
    if (!remove.length) this.endWith(before, asParagraph(added.at(-1)), reviewtype_Add, before.Pr, marking);
    else if (!insert.length) {
      // The formatting of the one before is compared later: the other version of it ends the text.
      const version = asParagraph(this.matching.get(nodeBefore!)?.blocks.at(-1)) ?? before;
      this.endWith(before, asParagraph(remove.at(-1)!.blocks.at(-1)), reviewtype_Remove, version.Pr, marking);
    }
  }

  /**
   * Moves the change from the last mark to the one before. If "A" becomes "A" and "B", the mark of
   * A is added and that of B is an ordinary one: rejecting takes away B's text and A's mark, and
   * one paragraph "A" is left.
   */
  private endWith(before: Paragraph, last: Paragraph | null, type: number, pr: CParaPr, { author }: Marking): void {
    if (!last) return;
    // Has to be read before the next line resets the mark, or the author of the change would be
    // lost.
    const info = last.GetParaEndRun()?.GetReviewInfo() ?? author;
    last.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Common);
    before.GetParaEndRun()?.SetReviewTypeWithInfo(type, info.Copy());
    // The last mark survives the joining, so its paragraph must carry the formatting for both
    // outcomes. For an addition it goes from that of the paragraph before to its own, for a
    // removal the other way round.
    const [old, next] = type === reviewtype_Add ? [pr, last.Pr] : [last.Pr, pr];
    if (old.Is_Equal(next)) return;
    const previous = old.Copy();
    last.SetDirectParaPr(next.Copy());
    last.SetPrChange(previous, author.Copy());
  }

  private contentOf(node: DocumentNode): CDocumentContentBase {
    // A field has no content of its own: its blocks stand in that of its parent.
    if (node.kind === 'field') return this.contentOf(node.par!);
    if (node.kind === 'cell') return node.as('cell').Content;
    // What is left is the root, whose blocks are those of the compared content.
    return node.kind === 'control' ? node.as('control').Content : this.content;
  }
}
