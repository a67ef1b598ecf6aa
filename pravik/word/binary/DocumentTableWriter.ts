/*
 * Turns paragraphs, tables, controls, links, equations and runs into nested records in the memory
 * of one ItemOutput. Control goes down from blocks to paragraphs, their items and the elements of
 * runs, and starts again at blocks or items wherever a control, a table or a link holds some.
 * Tracked changes add a layer between items and runs. Sections and note references append headers,
 * footers and notes to the shared params and write only their places or ids, so the tables with
 * those texts have to come later and use the same params.
 */
import {
  c_oSerNotes,
  c_oSerRevision,
  c_oSer_FldSimpleType as Field,
  c_oSerHdrFtrTypes as Kind,
  c_oSer_HyperlinkType as Link,
  c_oSerParType as P,
  c_oSerRunType as R,
} from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerSdt } from '../../common/base/codes/binary/documentControls.ts';
import {
  c_oSerProp_secPrType as Section,
  c_oSerProp_pPrType as T,
} from '../../common/base/codes/binary/documentProperties.ts';
import {
  para_ContinuationSeparator,
  para_Drawing,
  para_EndnoteRef,
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteRef,
  para_FootnoteReference,
  para_InstrText,
  para_Kept,
  para_NewLine,
  para_PageNum,
  para_RevisionMove,
  para_Separator,
  para_Space,
  para_Tab,
  para_Text,
} from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keptOf, keptText } from '../../common/base/records/keptItems.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { softHyphen } from '../../common/text/lineBreaks.ts';
import { ParaComment } from '../annotations/ParaComment.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRunRevisionMove } from '../review/moveMarks.ts';
import type { CRunBreak } from '../run/elements/CRunBreak.ts';
import { type CRunKept, KeptPlace } from '../run/elements/CRunKept.ts';
import type { CRunTab } from '../run/elements/CRunTab.ts';
import { noBreakHyphen } from '../run/elements/CRunText.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CTable } from '../table/CTable.ts';
import { controlItems } from './controlItems.ts';
import { besideSettings } from './documentTable.ts';
import { writeDrawing } from './drawingItems.ts';
import { writeEquation } from './equationItems.ts';
import { alignedTab, breakItems, fieldCharItems, linkItems } from './fieldItems.ts';
import { firstNoteId } from './furnitureTables.ts';
import { type ItemOutput, withinUnlessEmpty } from './ItemList.ts';
import { isMark, writeMark, writeMove } from './markItems.ts';
import { paragraphItems } from './paragraphItems.ts';
import { reviewLevels, writeReview } from './reviewItems.ts';
import { sectionItems } from './sectionItems.ts';
import { partsOf, writeSurrounded } from './surroundings.ts';
import { markReviews, textItems } from './textItems.ts';
import { writeTable } from './textTables.ts';

/**
 * These hyphens are text elements in a run but records of their own in the file. The key is the
 * code point, and undefined means ordinary text.
 */
const hyphens: Readonly<Record<number, number | undefined>> = {
  [noBreakHyphen]: R.NoBreakHyphen,
  [softHyphen]: R.SoftHyphen,
};

/** Elements of a run that are a number and nothing else. */
const plainElements: Readonly<Record<number, number | undefined>> = {
  [para_PageNum]: R.PageNum,
  [para_Separator]: R.Separator,
  [para_ContinuationSeparator]: R.ContinuationSeparator,
  [para_FootnoteRef]: R.FootnoteRef,
  [para_EndnoteRef]: R.EndnoteRef,
};

/**
 * A row holds the kind that is written, then isFirst and isEven as GetHdrFtr takes them. The order
 * of the rows is the order in which the entries of a section join the shared lists.
 */
const slots = [
  [Kind.HdrFtr_Odd, false, false],
  [Kind.HdrFtr_Even, false, true],
  [Kind.HdrFtr_First, true, false],
] as const;

const isKeptBeside = (element: CRunElementBase): element is CRunKept =>
  element.Type === para_Kept && (element as CRunKept).Place !== KeptPlace.run;

/**
 * Looks only at runs that stand directly in the paragraph, not into links or controls, and keeps
 * the order of the text.
 */
function keptBlocks({ Content }: Paragraph): CRunKept[] {
  const found: CRunKept[] = [];
  for (const item of Content) {
    if (!item.IsRun()) continue;
    for (const element of (item as ParaRun).Content)
      if (isKeptBeside(element) && element.Place === KeptPlace.block) found.push(element);
  }
  return found;
}

/**
 * True for a paragraph without content as well, so writeParagraphItem asks first whether anything
 * was kept. One letter or one link makes it false.
 */
const isAllKept = ({ Content }: Paragraph): boolean =>
  Content.every(
    (item) => item.IsRun() && (item as ParaRun).Content.every((one) => isKeptBeside(one) || one.IsParaEnd()),
  );

/** The change of a run at a depth: text that was added may have been removed since. */
const levelOf = (item: CParagraphContentBase, depth: number): ReturnType<typeof reviewLevels>[number] | undefined => {
  // The end run is left out, because writeMarkProperties writes its changes. Past the last level
  // the lookup gives undefined, which ends the recursion of writeItems.
  const info = item.IsRun() && !item.IsParaEndRun() ? (item as ParaRun).GetReviewInfo() : undefined;
  return info && reviewLevels(info, P)[depth];
};

/** A comment goes with its text: the sign that refers to it is removed where all of that is. */
function isCommentRemoved(end: CParagraphContentBase): boolean {
  // Goes back from the end mark to the item with the same CommentId. Start, removed run, end gives
  // true; a run with text that is not removed between them gives false. Empty runs and other marks
  // do not count. Where the start is not in the same parent the loop runs out, and the answer is
  // false.
  const { Content } = end.Parent!;
  for (let index = end.GetPosInParent() - 1; index >= 0; index--) {
    const item = Content[index]!;
    if (item instanceof ParaComment && item.CommentId === (end as ParaComment).CommentId) return true;
    const isGone = item.IsRun() && (item.IsEmpty() || (item as ParaRun).GetReviewType() === reviewtype_Remove);
    if (!isGone && !isMark(item)) return false;
  }
  return false;
}

/** Runs of one tracked change stand together, with the marks between them. */
function endOfChange(content: readonly CParagraphContentBase[], start: number, depth: number): number {
  // The item at start must have a change at this depth. The result is exclusive: with runs of one
  // change at 0 and 2, a mark at 1 and untracked text at 3, end goes from 1 to 3, and the mark
  // lies inside.
  const { info } = levelOf(content[start]!, depth)!;
  let end = start + 1;
  for (let index = end; index < content.length; index++) {
    const item = content[index]!;
    if (isMark(item)) {
      // Other marks come in only when a run of the same change follows them. The end of a removed
      // comment directly behind the change is taken in at once.
      if (index === end && item instanceof ParaComment && !item.Start && isCommentRemoved(item)) end = index + 1;
      continue;
    }
    if (!info.Is_Equal(levelOf(item, depth)?.info)) break;
    end = index + 1;
  }
  return end;
}

/** Writes paragraphs and what stands in them. */
export class DocumentTableWriter {
  constructor(private readonly out: ItemOutput) {
    const { params } = out;
    // Text of shapes goes into the memory that the caller gives, but with the same params, so
    // notes and ids go on counting through it. Every new writer sets this again, to a function
    // that does the same.
    params.writeText = (content, memory) => new DocumentTableWriter({ memory, params }).writeBlocks(content);
  }

  private within(item: number, write: () => void): void {
    const { memory } = this.out;
    const mark = items.open(memory, item);
    write();
    closeItem(memory, mark);
  }

  writeBlocks(content: Pick<CDocumentContentBase, 'Content'>): void {
    writeSurrounded(this.out, P.Sdt, content.Content, (element) => this.writeBlock(element));
  }

  /** The same by and by: some texts are one long table. */
  *steps(blocks: readonly CDocumentContentElementBase[]): Steps {
    for (const part of partsOf(blocks)) {
      const [block] = part;
      // A table without controls can pause inside, too; other parts are written in one go. This
      // path writes only the first block of the part, so it relies on partsOf to give such a table
      // a part of its own.
      if (block!.IsTable() && block!.controls.length === 0) yield* this.tableSteps(block as CTable);
      else this.writeBlocks({ Content: part });
      yield;
    }
  }

  private *tableSteps(table: CTable): Steps {
    const { memory } = this.out;
    // The record stays open over the pauses: until closeItem has run, nothing else may write to
    // this memory.
    const mark = items.open(memory, P.Table);
    yield* writeTable(this.out, table, (flow) => this.writeBlocks(flow));
    closeItem(memory, mark);
  }

  private writeBlock(element: CDocumentContentElementBase): void {
    // finish drives a table to its end here, so tables within other content do not pause. An
    // element of none of the three kinds writes nothing.
    if (element.IsParagraph()) this.writeParagraphItem(element as Paragraph);
    else if (element.IsTable()) finish(this.tableSteps(element as CTable));
    else if (element.IsBlockLevelSdt()) {
      const control = element as CBlockLevelSdt;
      this.writeControl(control, () => this.writeBlocks(control.Content));
    }
  }

  /** A text in another format that stood between paragraphs does so again. */
  private writeParagraphItem(paragraph: Paragraph): void {
    const kept = keptBlocks(paragraph);
    for (const { Source } of kept) items.text(this.out.memory, keptText, Source);
    // A paragraph that held nothing but kept texts gets no record, or an empty paragraph would
    // appear behind them.
    if (kept.length === 0 || !isAllKept(paragraph)) this.within(P.Par, () => this.writeParagraph(paragraph));
    // writeItems passes over the end run, so the moves that hang on it are written here, behind
    // the paragraph.
    for (const element of paragraph.GetParaEndRun()?.Content ?? [])
      if (element.Type === para_RevisionMove) writeMove(this.out, element as CRunRevisionMove);
  }

  writeParagraph(paragraph: Paragraph): void {
    const { out } = this;
    const { memory } = out;
    withinUnlessEmpty(out, items, P.pPr, () => {
      paragraphItems.write(out, paragraph.Pr);
      withinUnlessEmpty(out, properties, T.pPr_rPr, () => this.writeMarkProperties(paragraph));
      // A section that a paragraph carries is part of its settings. Writing it at this point puts
      // its headers into the shared lists in the order of the text.
      const sectPr = paragraph.Get_SectionPr();
      if (!sectPr) return;
      const section = properties.open(memory, T.SectPr);
      this.writeSection(sectPr);
      closeItem(memory, section);
    });
    this.within(P.Content, () => this.writeItems(paragraph.Content));
    // An id of 0 counts as none and is not written.
    if (paragraph.ParaId) items.long(memory, P.ParaID, paragraph.ParaId);
    if (paragraph.TextId) items.long(memory, P.TextID, paragraph.TextId);
    for (const { item, bytes } of keptOf(paragraph)) items.bytes(memory, item, bytes);
  }

  private writeMarkProperties(paragraph: Paragraph): void {
    const { out } = this;
    const run = paragraph.GetParaEndRun();
    for (const { item, info } of reviewLevels(run?.GetReviewInfo(), markReviews)) {
      const level = properties.open(out.memory, item);
      writeReview(out, info);
      closeItem(out.memory, level);
    }
    const { Value: textPr } = paragraph.TextPr;
    const { PrChange, ReviewInfo: info } = run?.Pr ?? textPr;
    if (!PrChange) {
      textItems.write(out, textPr);
      return;
    }
    // The settings come from paragraph.TextPr, but their change from the end run if there is one.
    // Both are joined in a copy, so that saving does not alter the document.
    const changed = textPr.Copy();
    changed.SetPrChange(PrChange, info);
    textItems.write(out, changed);
  }

  /** A section names its headers and footers by their places in lists that are written later. */
  writeSection(sectPr: SectPr): void {
    const { memory, params } = this.out;
    for (const [item, isHeader, list] of [
      [Section.headers, true, params.headers],
      [Section.footers, false, params.footers],
    ] as const) {
      const own = slots.flatMap(([kind, isFirst, isEven]) => {
        const headerFooter = sectPr.GetHdrFtr(isHeader, isFirst, isEven);
        return headerFooter ? [{ kind, content: headerFooter.Content as CDocumentContentBase }] : [];
      });
      if (own.length === 0) continue;
      this.within(item, () => {
        // push returns the new length, so one less is the place of the entry. With three headers
        // in the list already, a section with an odd and a first one writes 3 and 4. Each call
        // appends again, so a section may be written only once in a save.
        for (const entry of own) items.long(memory, Section.hdrftrelem, list.push(entry) - 1);
      });
    }
    sectionItems.write(this.out, sectPr);
  }

  private writeControl({ Pr }: ContentControl, writeContent: () => void): void {
    this.within(P.Sdt, () => {
      this.within(c_oSerSdt.Pr, () => controlItems.write(this.out, Pr));
      // Only kept items with the besideSettings bits go here, next to the record of the settings.
      // The low byte alone is written as their number.
      for (const { item, bytes } of keptOf(Pr))
        if (item & besideSettings) items.bytes(this.out.memory, item & 255, bytes);
      this.within(c_oSerSdt.Content, writeContent);
    });
  }

  /** Tracked text stands within the records of its changes: as many as the depth tells are written already. */
  private writeItems(content: readonly CParagraphContentBase[], depth = 0): void {
    for (let index = 0; index < content.length; index++) {
      const item = content[index]!;
      // No change begins with nothing.
      if (item.IsRun() && (item as ParaRun).Content.length === 0) continue;
      // Each level opens one record and hands the same items to this method one level deeper. For
      // a run with two changes, depth 0 opens the first, depth 1 the second, and at depth 2 there
      // is none left, so the run itself is written.
      const change = levelOf(item, depth);
      if (change) {
        const end = endOfChange(content, index, depth);
        this.within(change.item, () => {
          writeReview(this.out, change.info);
          this.within(c_oSerRevision.Content, () => this.writeItems(content.slice(index, end), depth + 1));
        });
        // The loop adds one, so it goes on at end, the first item outside the change.
        index = end - 1;
      } else if (item.IsRun()) {
        if (!item.IsParaEndRun()) this.writeRunItems(item as ParaRun);
      } else if (item instanceof ParaHyperlink) this.writeHyperlink(item);
      else if (item instanceof CInlineLevelSdt) this.writeControl(item, () => this.writeItems(item.Content));
      else if (item instanceof ParaMath) writeEquation(this.out, item);
      else writeMark(this.out, item);
    }
  }

  /** What stood between runs parts the run that it has come into. */
  private writeRunItems(run: ParaRun): void {
    let start = 0;
    // Writes the elements from start up to end as a run with the settings of the whole one, then
    // jumps over the element at end. Of five elements with a kept one at 2, 0 and 1 form a run,
    // then 3 and 4. A kept element at the edge leaves no empty run.
    const writeUpTo = (end: number): void => {
      if (end > start) this.within(P.Run, () => this.writeRun(run, run.Content.slice(start, end)));
      start = end + 1;
    };
    for (const [at, element] of run.Content.entries()) {
      if (!isKeptBeside(element)) continue;
      writeUpTo(at);
      // Those of place block only part the run here; writeParagraphItem is where they are written.
      if (element.Place === KeptPlace.paragraph) items.text(this.out.memory, keptText, element.Source);
    }
    writeUpTo(run.Content.length);
  }

  private writeHyperlink(link: ParaHyperlink): void {
    this.within(P.Hyperlink, () => {
      linkItems.write(this.out, link);
      // The depth begins at 0 again, so changes inside the link get their records within it.
      this.within(Link.Content, () => this.writeItems(link.Content));
    });
  }

  writeRun(run: ParaRun, content: readonly CRunElementBase[] = run.Content): void {
    withinUnlessEmpty(this.out, items, R.rPr, () => textItems.write(this.out, run.Pr));
    this.within(R.Content, () => this.writeElements(content));
  }

  private writeElements(content: readonly CRunElementBase[]): void {
    const { memory } = this.out;
    let text = '';
    let item: number = R.Text;
    const flush = (): void => {
      if (text) items.text(memory, item, text);
      text = '';
    };
    for (const element of content) {
      const { Type: type } = element;
      const hyphen = type === para_Text ? hyphens[element.GetCodePoint()] : undefined;
      if (hyphen !== undefined) {
        // Text gathered so far has to go out first to keep the order: "co", a soft hyphen and "op"
        // become a text record, an empty hyphen record and another text record.
        flush();
        this.within(hyphen, () => {});
      } else if (type === para_Text || type === para_Space || type === para_InstrText) {
        const next = type === para_InstrText ? R.InstrText : R.Text;
        // Has to run before item changes, or gathered text would go out as a field instruction,
        // and the other way round.
        if (next !== item) flush();
        item = next;
        text += String.fromCodePoint((element as CRunElementBase & { Value: number }).Value);
      } else {
        flush();
        this.writeElement(element);
      }
    }
    // Text behind the last special element is still waiting here.
    flush();
  }

  private writeElement(element: CRunElementBase): void {
    const { memory } = this.out;
    const plain = plainElements[element.Type];
    if (plain !== undefined) this.within(plain, () => {});
    else if (element.Type === para_NewLine)
      this.within(R.Break, () => breakItems.write(this.out, element as CRunBreak));
    else if (element.Type === para_Tab)
      this.within((element as CRunTab).kept ? R.PTab : R.Tab, () => alignedTab.write(this.out, element as CRunTab));
    else if (element.Type === para_FieldChar)
      this.within(R.FldChar, () => this.writeFieldChar(element as ParaFieldChar));
    else if (element.Type === para_FootnoteReference || element.Type === para_EndnoteReference)
      this.writeNoteReference(element as CRunFootnoteReference);
    else if (element.Type === para_Kept) items.text(memory, keptText, (element as CRunKept).getSource());
    else if (element.Type === para_Drawing) writeDrawing(this.out, element as ParaDrawing);
  }

  private writeFieldChar(char: ParaFieldChar): void {
    const { memory, params } = this.out;
    fieldCharItems.write(this.out, char);
    if (!params.hasLayout || !char.IsBegin() || !char.GetComplexField()?.hasOldNumber()) return;
    // Other programs would go on showing the stored number.
    const isMarked = keptOf(char).some(({ item }) => item === Field.Dirty);
    // A field that keeps a Dirty item already gets no second one.
    if (!isMarked) items.byte(memory, Field.Dirty, 1);
  }

  private writeNoteReference(reference: CRunFootnoteReference): void {
    const { memory, params } = this.out;
    const { Footnote: note } = reference;
    // A reference without a note writes nothing and takes no place in the list, so the ids stay
    // without gaps.
    if (!note) return;
    const isFootnote = reference.Type === para_FootnoteReference;
    const list = isFootnote ? params.footnotes : params.endnotes;
    this.within(isFootnote ? R.FootnoteReference : R.EndnoteReference, () => {
      if (reference.IsCustomMarkFollows()) items.byte(memory, c_oSerNotes.RefCustomMarkFollows, 1);
      // The id follows from the place that the note takes in its list: with two footnotes there
      // already, the next gets firstNoteId + 2. Footnotes and endnotes count apart.
      items.long(memory, c_oSerNotes.RefId, firstNoteId + list.push(note as CFootEndnote) - 1);
    });
  }
}
