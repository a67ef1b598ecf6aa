/*
 * Reads a paragraph, its selection or a range as plain text, and feeds its runs to the document's
 * statistics. Each reader walks the runs and lets them add to a collector; equations go through a
 * shared reader, since one equation can span several runs. A list label is put in front only after
 * the text is known, because an empty or joined paragraph may have none. Reading a range borrows
 * the selection and then restores it.
 */
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import { endOfJoined, withJoined } from './joinedParagraphs.ts';
import type { Paragraph } from './Paragraph.ts';
import { CParagraphGetText, CParagraphStatistics, type StatisticsCounter, type TextOptions } from './textRecords.ts';

const defaults: TextOptions = {
  ParaSeparator: '\r\n',
  TabSymbol: ' ',
  NewLineSeparator: '\r',
  TableCellSeparator: '\t',
  TableRowSeparator: '\r\n',
};

/**
 * Drops options that are present but undefined: spread over the defaults, `{ TabSymbol: undefined
 * }` would otherwise replace the space. Null and empty strings stay.
 */
const given = (options: TextOptions): TextOptions =>
  Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined));

/** The label before a text that has been read. Of joined paragraphs, the last one tells the label, and the first text has it. */
function labelOf(paragraph: Paragraph, text: string | null, options: TextOptions): string {
  if (options.WithRemoved) return paragraph.GetNumberingTextWithSuffix(options);
  if (!text && paragraph.GetReviewType() === reviewtype_Remove) return '';
  const before = withJoined(paragraph).slice(0, -1);
  // Numbering is off here so that a label does not count as text and this function is not entered
  // again. If an earlier paragraph reads "Ab", the label belongs there and this one gets none.
  if (before.some((one) => one.GetText({ ...options, Numbering: false }))) return '';
  return endOfJoined(paragraph).GetNumberingTextWithSuffix(options);
}

/** Adds the equations whose runs it meets, each once and as it can be typed: its letters alone would make another of it. */
function equationReader(
  collector: CParagraphGetText,
  { WithRemoved, SkipHidden }: TextOptions,
): (run: ParaRun, read: (equation: ParaMath) => string | null) => void {
  // Only the latest equation is remembered, so its runs must come one after another, and every
  // reading needs a reader of its own.
  let last: ParaMath | null = null;
  return (run, read) => {
    const equation = run.ParaMath;
    if (!equation || equation === last || (SkipHidden && run.isHidden())) return;
    // A skipped run leaves `last` alone, so a later run of the same equation that is not removed
    // still adds it.
    if (!WithRemoved && run.GetReviewType() === reviewtype_Remove) return;
    last = equation;
    const text = read(equation);
    collector.Text = text === null ? null : collector.Text + text;
  };
}

/** The paragraph as plain text. */
export const paragraphText = methodsOf<Paragraph>()({
  GetText(options: TextOptions = {}): string {
    const { Numbering = true, Math: isMath = true, ...separators } = { ...defaults, ...given(options) };
    if (options.SkipHidden && this.isHidden()) return '';
    const collector = new CParagraphGetText({ ...separators, BreakOnNonText: false });
    const addEquation = equationReader(collector, options);
    this.CheckRunContent((run) => {
      if (run.ParaMath) addEquation(run, (equation) => equation.GetSelectedText(true, false, { Math: isMath }));
      else run.Get_Text(collector);
      return false;
    });
    const text = collector.Text ?? '';
    return Numbering ? labelOf(this, text, options) + text : text;
  },

  /** Null when only plain text is asked for and something else is selected. */
  GetSelectedText(isClearText = false, options: TextOptions = {}): string | null {
    const [start, end] = this.getSelectedRange();
    // Nothing selected gives an empty string; null is kept for a selection that holds more than
    // plain text.
    if ((!this.ApplyToAll && !this.Selection.Use) || (options.SkipHidden && this.isHidden())) return '';
    const settings = { ...defaults, ...given(options) };
    const { Numbering = true, Math: isMath = true, MathLetters, ...separators } = settings;
    const collector = new CParagraphGetText({ ...separators, BreakOnNonText: isClearText });
    const addEquation = equationReader(collector, options);
    this.CheckRunContent(
      (run, from, to) => {
        // With `MathLetters` an equation is read run by run like other text, so only its selected
        // part is taken.
        if (run.ParaMath && !MathLetters)
          addEquation(run, (one) => one.GetSelectedText(this.ApplyToAll, isClearText, { Math: isMath }));
        else run.addTextOf(run.Content.slice(from, to), collector);
        return collector.Text === null;
      },
      start,
      end,
    );
    const { Text: text } = collector;
    // A selection that only comes to the start of an item has nothing of it.
    const isMeant = text || this.ApplyToAll || this.Selection_CheckParaEnd();
    const isLabelled = text !== null && Numbering && isMeant && this.IsSelectionFromStart();
    return isLabelled ? labelOf(this, text, options) + text : text;
  },

  CollectDocumentStatistics(counter: StatisticsCounter): void {
    const statistics = new CParagraphStatistics(counter);
    // The counter carries this from paragraph to paragraph, so they must be counted in document
    // order. After a drop cap "O", the following "nce" starts inside a word already begun.
    statistics.Word = counter.isBehindDropCap ?? false;
    this.CheckRunContent((run) => {
      run.CollectDocumentStatistics(statistics);
      return false;
    });
    const isStruckOut = statistics.EmptyParagraph && this.GetReviewType() === reviewtype_Remove;
    const numPr = isStruckOut ? null : this.GetNumPr();
    // A label makes even an empty paragraph count, unless its mark is struck out.
    if (numPr) {
      statistics.EmptyParagraph = false;
      this.getNumberingLevel(numPr)?.CollectDocumentStatistics(counter);
    }
    const isDropCap = Boolean(this.Get_FramePr()?.DropCap);
    counter.isBehindDropCap = isDropCap && statistics.Word;
    if (!statistics.EmptyParagraph && !isDropCap) counter.Add_Paragraph?.();
  },

  /** The character behind a place. */
  getNextCharacter(position?: CParagraphContentPos | null): string {
    const start = position ?? this.Get_ParaContentPos();
    const end = this.findNextPlace(start, 1, false);
    return end ? this.textOfRange(start, end, false) : '';
  },

  textOfRange(
    start: CParagraphContentPos,
    end: CParagraphContentPos,
    isClearText = true,
    options: TextOptions = {},
  ): string {
    // GetSelectedText reads only what is selected, so the user's selection is saved first and put
    // back afterwards.
    const state = this.SaveSelectionState();
    this.selectRange(start, end);
    const text = this.GetSelectedText(isClearText, { ...options, Numbering: false });
    this.LoadSelectionState(state);
    return text ?? '';
  },
});
