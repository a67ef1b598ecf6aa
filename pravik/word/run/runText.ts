/*
 * Reads a run's elements as text for several purposes: plain text, statistics, parting into table
 * cells, drop caps, leading tabs and fonts. The callers hand in a collector or counter that keeps
 * its state from run to run, so the runs have to be passed in document order. Field characters go
 * through the shared fields tracker, which decides whether the text around them is hidden. Removed
 * text is left out of plain text unless asked for, and out of statistics and table parting. The
 * drop cap and tab removal methods also change the content.
 */
import {
  historyitem_ParaRun_AddItem,
  historyitem_ParaRun_RemoveItem,
  historyitem_ParaRun_ReviewType,
} from '../../common/base/codes/historyItems.ts';
import {
  para_Drawing,
  para_End,
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteReference,
  para_InstrText,
  para_Kept,
  para_NewLine,
  para_PageCount,
  para_PageNum,
  para_Tab,
} from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isSignCode, usualSign } from '../../common/fonts/selection/replacements.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { GetFontSlotByTextPr } from '../../common/formatting/text/GetFontSlotByTextPr.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { isCountedAlone } from '../../common/text/scripts.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import { endOfJoined } from '../paragraph/joinedParagraphs.ts';
import type {
  CParagraphGetDropCapText,
  CParagraphGetText,
  CParagraphStatistics,
  TabsCounter,
} from '../paragraph/textRecords.ts';
import type { CTextToTableEngine } from '../table/CTextToTableEngine.ts';
import type { CRunKept } from './elements/CRunKept.ts';
import type { CRunFootnoteReference } from './elements/noteReferences.ts';
import type { ParaRun } from './ParaRun.ts';

/** An element that has fonts of its own, such as a picture with text or a note. */
interface FontUser extends CRunElementBase {
  CreateDocumentFontMap?(fonts: object): void;
  GetAllFontNames?(names: object): void;
}

const semicolon = 59;
/**
 * Adding or removing one of these affects more than the lines of the paragraph, so such a change
 * is not simple.
 */
const notSimple: readonly number[] = [
  para_Drawing,
  para_FootnoteReference,
  para_FieldChar,
  para_InstrText,
  para_EndnoteReference,
];

const fontUsers: readonly number[] = [para_Drawing, para_FootnoteReference, para_EndnoteReference];

export const runText = methodsOf<ParaRun>()({
  Get_Text(collector: CParagraphGetText): void {
    this.addTextOf(this.Content, collector);
  },

  addTextOf(elements: readonly CRunElementBase[], collector: CParagraphGetText): void {
    // The run has one review type and one hidden state, so both are worked out once for all its
    // elements.
    const isRemoved = !collector.WithRemoved && this.GetReviewType() === reviewtype_Remove;
    const isHidden = collector.SkipHidden && this.isHidden();
    for (const element of elements) {
      // Null means that the text was broken off by an element that is not text. It stays null, and
      // later elements add nothing.
      if (collector.Text === null) return;
      const { fields } = collector;
      // The tracker has to see each field character, even in hidden or removed text, so this comes
      // before the checks that skip elements. Otherwise it would lose its place in the field.
      const ownText = fields && element.IsFieldChar() ? fields.pass(element as ParaFieldChar) : null;
      // A field character that brings its own text gets through, and so does a paragraph end, even
      // where the field hides its surroundings.
      if (ownText === null && fields?.hidesText() && !element.IsParaEnd()) continue;
      if (isHidden) continue;
      // In a removed run only the paragraph end can still add something, and only where endsText
      // says that it has to stay.
      if (isRemoved && !(element.IsParaEnd() && this.endsText(collector.Text))) continue;
      switch (element.Type) {
        case para_NewLine:
          collector.Text += collector.NewLineSeparator ?? '\r';
          break;
        case para_Tab:
          collector.Text += collector.TabSymbol ?? ' ';
          break;
        case para_Drawing:
          // A drawing breaks the text off if that is asked for. Otherwise an inline one adds its
          // sign, if the collector has a way to give one, and a floating one adds nothing.
          if (collector.BreakOnNonText) collector.Text = null;
          else if ((element as ParaDrawing).Is_Inline())
            collector.Text += collector.signOf?.(element as ParaDrawing) ?? '';
          break;
        case para_FootnoteReference:
        case para_EndnoteReference:
          collector.Text += collector.signOf?.(element as CRunFootnoteReference) ?? '';
          break;
        case para_PageNum:
        case para_PageCount:
          // Page numbers add nothing to the text, as their value depends on the layout.
          if (collector.BreakOnNonText) collector.Text = null;
          break;
        case para_Kept:
          collector.Text += (element as CRunKept).GetText();
          break;
        case para_FieldChar:
          // Without a tracker the character gives what is drawn for it; with one, only the text
          // that the tracker returned.
          collector.Text += fields ? (ownText ?? '') : (element as ParaFieldChar).getDrawnText();
          break;
        case para_End:
          if (collector.BreakOnNonText) collector.Text = null;
          else collector.Text += this.endSeparator(collector);
          break;
        default:
          if (element.IsText() || element.IsSpace() || element.IsMathText()) {
            const code = element.GetCodePoint();
            collector.Text += String.fromCodePoint(collector.KeepsFonts ? code : this.usualCode(code));
          }
      }
    }
  },

  /** A letter as texts without fonts have it: the codes of symbol fonts say nothing without theirs. */
  usualCode(code: number): number {
    // Ordinary letters return here, which spares them the compiled formatting.
    if (!isSignCode(code)) return code;
    const formatting = this.Get_CompiledPr(false);
    // The font depends on the slot that this code falls into, as one formatting can name different
    // fonts for different scripts.
    return usualSign(code, formatting.GetFontInfo(GetFontSlotByTextPr(code, formatting)).Name);
  },

  /** What was removed is the end of a paragraph, which may have to stay: no other text follows, or a cell ends. */
  endsText(text: string): boolean {
    const { Paragraph: paragraph } = this;
    // At the very start of the text, outside a cell's last paragraph, a removed end adds no
    // separator, because there is nothing yet to close.
    return !paragraph || paragraph.IsLastParagraphInCell() || (text !== '' && endOfJoined(paragraph) === paragraph);
  },

  endSeparator({ ParaSeparator, TableCellSeparator, TableRowSeparator }: CParagraphGetText): string {
    const paragraph = this.Paragraph;
    // The word that begins with large letters goes on in the next paragraph.
    if (paragraph?.Get_FramePr()?.DropCap && paragraph.Next?.IsParagraph()) return '';
    // With the default separators, a cell with paragraphs a and b, followed by a last cell c,
    // gives a, line break, b, tab, c, line break.
    if (!paragraph?.IsLastParagraphInCell()) return ParaSeparator ?? '\r\n';
    return paragraph.Parent!.IsLastTableCellInRow(false) ? (TableRowSeparator ?? '\r\n') : (TableCellSeparator ?? '\t');
  },

  /** The letters that it holds, whatever becomes of them. */
  GetText(): string {
    return this.Content.map((element) =>
      element.IsText() || element.IsSpace() ? String.fromCodePoint(element.GetCodePoint()) : '',
    ).join('');
  },

  textOfPart(from: number, to: number, WithRemoved = false): string {
    // These differ from the defaults, which turn a tab into a space and a new line into a carriage
    // return. Symbol codes are kept unchanged.
    const signs = { TabSymbol: '\t', NewLineSeparator: '\n', KeepsFonts: true };
    const collector: CParagraphGetText = { Text: '', BreakOnNonText: false, WithRemoved, ...signs };
    // The element at "to" is not included. No fields tracker is passed, so nothing is hidden as
    // field code.
    this.addTextOf(this.Content.slice(from, to), collector);
    return collector.Text ?? '';
  },

  /** What is struck out doesn't count: who cuts a text to length sees how much stays. */
  CollectDocumentStatistics(statistics: CParagraphStatistics): void {
    const { fields } = statistics;
    const isRemoved = this.GetReviewType() === reviewtype_Remove;
    for (const element of this.Content) {
      // Passed on even for a removed run, so that the tracker stays in step for the runs that
      // follow.
      const ownText = element.IsFieldChar() ? fields.pass(element as ParaFieldChar) : null;
      if (isRemoved || (ownText === null && fields.hidesText())) continue;
      // A non-breaking space may count as text too, so it is kept out here and falls to the blanks
      // below.
      if (element.IsText() && !element.IsNBSP()) statistics.addLetter(isCountedAlone(element.GetCodePoint()));
      else if (element.Type === para_PageNum || element.Type === para_PageCount) statistics.addLetter();
      else if (element.IsNBSP() || element.IsSpace() || element.IsTab()) statistics.addBlank();
      else if (element.Type === para_NewLine) statistics.Word = false;
      else
        for (const sign of element.Type === para_Kept ? (element as CRunKept).GetText() : (ownText ?? ''))
          if (/\s/.test(sign)) statistics.addBlank();
          else statistics.addLetter(isCountedAlone(sign.codePointAt(0)!));
    }
  },

  /** Tells where the text would be parted if it became a table. In an equation only its outermost text counts. */
  CalculateTextToTable(engine: CTextToTableEngine): void {
    if (this.GetReviewType() === reviewtype_Remove) return;
    if (this.IsMathRun() && (!this.ParaMath || this.Parent !== this.ParaMath.Root)) return;
    // The run's position is needed only when converting. Without a paragraph it stays empty, and
    // separators are then passed over.
    const start = engine.IsConvertMode() ? this.Paragraph?.GetPosByElement(this) : null;
    for (const [at, element] of this.Content.entries()) {
      // The engine works in modes: the first only notes which separators occur, the second counts
      // items, and the third records where to part the text.
      if (engine.IsCheckSeparatorMode()) {
        if (element.IsTab()) engine.AddTab();
        else if ((element.IsText() || element.IsMathText()) && element.GetCodePoint() === semicolon)
          engine.AddSemicolon();
      } else if (engine.CheckSeparator(element)) {
        if (engine.IsCalculateTableSizeMode()) engine.AddItem();
        else if (start) {
          // Add changes the position, so each separator gets a copy and the run's own position can
          // be used again.
          const position = start.Copy();
          position.Add(at);
          engine.AddParaPosition(position);
        }
      }
    }
  },

  Get_TextForDropCap(
    collector: CParagraphGetDropCapText,
    isFrom: boolean,
    position: CParagraphContentPos,
    depth: number,
  ): void {
    // With isFrom, only the elements ahead of the given position are taken; otherwise the whole
    // run.
    let end = isFrom ? position.Get(depth) : this.Content.length;
    for (let at = 0; at < end; at++) {
      const element = this.Content[at]!;
      // A check changes nothing: it only sets Mixed at the first element that is not text.
      if (collector.Check) {
        if (element.IsText()) continue;
        collector.Mixed = true;
        return;
      }
      if (!element.IsText()) continue;
      collector.Runs.push(this);
      collector.Text.push(element);
      this.Remove_FromContent(at, 1, true);
      // The next element has slid into the freed place. With two letters and end at 2, taking the
      // first leaves at -1 and end 1, so the loop goes on at 0 with the second.
      at--;
      end--;
      // A letter takes its marks along.
      if (collector.Mixed && !this.Content[at + 1]?.IsCombiningMark()) return;
    }
  },

  /** Whether nothing but the lines of the paragraph has to follow changes of the run. */
  IsParagraphSimpleChanges(changes: CChangesBase | readonly CChangesBase[]): boolean {
    // One change and a list are handled alike, and an empty list counts as simple.
    return [changes].flat().every((change) => {
      // The review type of the paragraph's end decides whether paragraphs join, so it is not
      // simple there.
      if (change.Type === historyitem_ParaRun_ReviewType) return !this.IsParaEndRun();
      const isContent = change.Type === historyitem_ParaRun_AddItem || change.Type === historyitem_ParaRun_RemoveItem;
      const { Items = [] } = change as { Items?: readonly CRunElementBase[] };
      // Changes of other types pass as simple here; only added or removed elements are looked
      // into.
      return !isContent || !Items.some(({ Type }) => notSimple.includes(Type));
    });
  },

  /** Counts the tabs before the first content; false when content was met. */
  Get_StartTabsCount(counter: TabsCounter): boolean {
    for (const [at, element] of this.Content.entries()) {
      if (element.IsTab()) {
        counter.Count++;
        // The position counts within this run, while Count goes on over all runs that share the
        // counter.
        counter.Pos.push(at);
      } else if (isContent(element)) return false;
    }
    // No content was met, so the tabs of a following run can still be leading ones.
    return true;
  },

  Remove_StartTabs(counter: TabsCounter): boolean {
    // The position moves on only past elements that stay, since a removal brings the next one to
    // the same place.
    for (let at = 0; at < this.Content.length; ) {
      const element = this.Content[at]!;
      if (element.IsTab()) {
        this.Remove_FromContent(at, 1, true);
        counter.Count--;
      } else if (isContent(element)) return false;
      else at++;
    }
    return true;
  },

  Create_FontMap(fonts: Record<string, { Name: string; Style: number; Size: number }>): void {
    // Fonts may be named through the theme's font scheme, so nothing is gathered without a theme.
    const theme = this.Paragraph?.Get_Theme();
    if (!theme) return;
    this.Get_CompiledPr(false).Document_CreateFontMap(fonts, theme.themeElements.fontScheme);
    for (const element of this.elementsBesideText())
      if (fontUsers.includes(element.Type)) (element as FontUser).CreateDocumentFontMap?.(fonts);
  },

  Get_AllFontNames(names: Record<string, unknown>): void {
    // This takes the run's direct formatting, while Create_FontMap takes the compiled one, with
    // styles included.
    this.Pr.Document_Get_AllFontNames(names);
    for (const element of this.elementsBesideText())
      if (fontUsers.includes(element.Type)) (element as FontUser).GetAllFontNames?.(names);
  },
});

/**
 * What ends the leading tabs. Floating drawings, line breaks, note references and the paragraph
 * end do not count, so tabs behind them are still leading.
 */
const isContent = (element: CRunElementBase): boolean =>
  element.IsText() ||
  element.IsSpace() ||
  (element.IsDrawing() && element.IsInline()) ||
  element.Type === para_PageNum ||
  element.Type === para_PageCount;
