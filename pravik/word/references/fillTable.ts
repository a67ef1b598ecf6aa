import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweTabLeader, tab_Left, tab_Right } from '../../common/base/codes/textFormatting.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { removeParts, textBetween } from '../annotations/textPlaces.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import type { CFieldInstructionTOC } from '../fields/instructions/CFieldInstructionTOC.ts';
import type { CFieldInstructionPAGEREF } from '../fields/instructions/referenceInstructions.ts';
import { makeField } from '../fields/newField.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { widthOfLetters } from '../run/elements/numberWidth.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CompareDocumentPositions } from '../sections/CompareDocumentPositions.ts';
import { type EntryPart, type TableEntry, tableEntries, textsOf } from './tableEntries.ts';

const nothingFound = 'No table of contents entries found.';
/** Where the text behind the number of a heading begins, for each level once more. Longer numbers push it on by half of that. */
const numberWidth = 7.76;
/** What keeps a number and its text apart. */
const leastGap = 1;
/** Page numbers can take room away from the text that they count, but not for long. */
const mostRounds = 3;

type Item = ParaRun | ParaHyperlink | ParaMath;

/** The text of a heading keeps what belongs to its words, and nothing of its size and colour. */
function textRun(paragraph: Paragraph, text: string, { Italic, VertAlign }: Partial<CTextPr> = {}): ParaRun {
  const run = paragraph.createRun();
  const textPr = new CTextPr();
  Object.assign(textPr, Italic && { Italic, ItalicCS: Italic }, VertAlign !== undefined && { VertAlign });
  run.Set_Pr(textPr);
  run.AddText(text);
  return run;
}

/**
 * What marks single words out, as the label of a caption or the name of a case. From end to end, it is a matter of the
 * heading.
 */
const emphases: readonly { has(part: EntryPart): boolean | undefined; mark(run: ParaRun): void }[] = [
  { has: ({ isBold }) => isBold, mark: (run) => run.SetBold(true) },
  { has: ({ textPr }) => textPr?.Underline, mark: (run) => run.SetUnderline(true) },
  { has: ({ textPr }) => textPr?.Strikeout, mark: (run) => run.SetStrikeout(true) },
  { has: ({ textPr }) => textPr?.SmallCaps, mark: (run) => run.Set_SmallCaps(true) },
  { has: ({ textPr }) => textPr?.Caps, mark: (run) => run.Set_Caps(true) },
];

/** The number of a heading, with what stands between it and the text. */
const numberBefore = ({ paragraph, isNamed }: TableEntry): string =>
  paragraph.HaveNumbering() && !isNamed ? paragraph.GetNumberingTextWithSuffix() : '';

class TableMaker {
  private readonly instruction: CFieldInstructionTOC;
  readonly pageFields: CComplexField[] = [];
  private readonly separate: Paragraph;

  constructor(
    private readonly document: CDocument,
    private readonly field: CComplexField,
  ) {
    this.instruction = field.GetInstruction() as CFieldInstructionTOC;
    this.separate = field.SeparateChar!.GetParagraph()!;
  }

  /** Puts the entries between the middle and the end of the field. */
  make(entries: readonly TableEntry[]): void {
    const names = this.namesOf(entries.map(({ paragraph }) => paragraph));
    const tab = this.pageTab();
    const textTabs = this.textTabs(entries);
    // A heading may stand before the field, in the same paragraph.
    const behind = this.isBehindText() ? 1 : 0;
    const places = this.makeRoom(entries.length + behind).slice(behind);
    for (const [index, entry] of entries.entries()) {
      const paragraph = places[index]!;
      this.format(paragraph, entry, [textTabs.get(entry.level), tab]);
      this.insert(paragraph, this.itemsOf(paragraph, entry, names[index]!));
    }
    if (entries.length === 0) {
      const place = places[0] ?? this.separate;
      const message = textRun(place, translateManager.getValue(nothingFound));
      message.SetBold(true);
      this.insert(place, [message]);
    }
  }

  /** Headings that a table has led to before keep their bookmarks. */
  private namesOf(headings: readonly Paragraph[]): string[] {
    const { BookmarksManager: manager } = this.document;
    const known = headings.map((heading) => heading.getBookmarkAround('_Toc')?.GetBookmarkName());
    const marks = known.map((name) => (name === undefined ? manager.getNewMarkForTOC() : undefined));
    return headings.map((heading, index) => known[index] ?? heading.AddBookmarkForTOC(marks[index]) ?? '');
  }

  private isBehindText(): boolean {
    const { separate: paragraph } = this;
    const begin = placeOfChar(this.field.BeginChar, false);
    return (
      begin?.paragraph === paragraph && /\S/.test(textBetween({ paragraph, path: paragraph.Get_StartPos() }, begin))
    );
  }

  /** Takes the old entries away; gives the paragraphs for the new ones. The end of the field may have one of its own. */
  private makeRoom(count: number): Paragraph[] {
    const { field, separate: first } = this;
    const container = first.Parent as unknown as CDocumentContentBase;
    const old = field.valueParts();
    const isAlone = old.length > 1 && old.at(-1)!.parts.every(({ run, from, to }) => !run.textOfPart(from, to).trim());
    removeParts(old);
    for (const { paragraph } of old) paragraph.Correct_Content();
    let last = field.EndChar!.GetParagraph()!;
    if (last !== first) container.RemoveFromContent(first.Index + 1, last.Index - first.Index - 1, false);
    else if (count > 1) {
      last = first.Split(null, placeOfChar(field.EndChar, false)!.path);
      container.AddToContent(first.Index + 1, last, false);
    }
    const own = last === first || isAlone ? 0 : 1;
    const added = Array.from({ length: Math.max(0, count - 1 - own) }, () => new Paragraph(this.document));
    for (const [index, paragraph] of added.entries()) container.AddToContent(first.Index + 1 + index, paragraph, false);
    return [first, ...added, ...(own ? [last] : [])];
  }

  /** Page numbers stand at the edge of the text, also where that has moved. What leads to them stays. */
  private pageTab(): CParaTab | null {
    const { instruction, separate } = this;
    if (instruction.Separator) return null;
    const known = separate.Pr.Tabs?.Tabs.find(({ Value }) => Value === tab_Right);
    const { X, XLimit } = separate.GetPageContentFrame(0);
    const section = this.document.SectionsInfo.GetSectPrByElement(separate);
    const width = XLimit - X > 1 && XLimit - X < section.GetPageWidth() ? XLimit - X : section.GetColumnWidth(0);
    return new CParaTab(tab_Right, width, instruction.ForceTabLeader ?? known?.Leader ?? c_oKweTabLeader.Dot);
  }

  private styleOf(level: number): string | null | undefined {
    const { Styles } = this.document;
    return this.instruction.IsTableOfContents() ? Styles?.GetDefaultTOC(level) : Styles?.GetDefaultTOF();
  }

  /**
   * Where the texts of each level begin that have a tab behind their numbers: behind the longest of these. None is needed where
   * the style has a place behind all of them.
   */
  private textTabs(entries: readonly TableEntry[]): ReadonlyMap<number, CParaTab> {
    const tabs = new Map<number, CParaTab>();
    for (const entry of entries) {
      const number = numberBefore(entry);
      if (!number.endsWith('\t')) continue;
      const { TextPr, ParaPr } = this.document.Styles!.Get_Pr(this.styleOf(entry.level), styletype_Paragraph);
      const { Left = 0, FirstLine = 0 } = ParaPr.Ind;
      const shown = TextPr.Caps || TextPr.SmallCaps ? number.toUpperCase() : number;
      const end = Left + FirstLine + widthOfLetters(shown.slice(0, -1), TextPr) + leastGap;
      const places = ParaPr.Tabs?.Tabs.filter(({ Value }) => Value === tab_Left).map(({ Pos }) => Pos ?? 0) ?? [];
      if (Math.max(FirstLine < 0 ? Left : 0, ...places) >= end) continue;
      const usual = numberWidth * (entry.level + 1);
      const place = usual + Math.max(0, Math.ceil((end - usual) / (numberWidth / 2))) * (numberWidth / 2);
      if (place > (tabs.get(entry.level)?.Pos ?? 0)) tabs.set(entry.level, new CParaTab(tab_Left, place));
    }
    return tabs;
  }

  private format(
    paragraph: Paragraph,
    entry: TableEntry,
    [textTab, pageTab]: readonly [CParaTab | undefined, CParaTab | null],
  ): void {
    const { Styles } = this.document;
    const heading = entry.paragraph;
    const style = this.styleOf(entry.level);
    const paraPr = new CParaPr();
    paraPr.PStyle = style ?? undefined;
    const tabs = new CParaTabs();
    if (textTab && numberBefore(entry).endsWith('\t')) tabs.Add(textTab.Copy());
    const hasOwn =
      style && Styles!.Get_Pr(style, styletype_Paragraph).ParaPr.Tabs?.Tabs.some(({ Value }) => Value === tab_Right);
    if (pageTab && !hasOwn) tabs.Add(pageTab.Copy());
    if (tabs.Tabs.length) paraPr.Tabs = tabs;
    paragraph.SetDirectParaPr(paraPr);
    const isRtl = heading.isRtlDirection();
    if (paragraph.isRtlDirection() !== isRtl) paragraph.SetParagraphBidi(isRtl);
  }

  private itemsOf(paragraph: Paragraph, entry: TableEntry, name: string): Item[] {
    const { instruction } = this;
    const { level, parts } = entry;
    const number = numberBefore(entry);
    const runs: (ParaRun | ParaMath)[] = number ? [textRun(paragraph, number)] : [];
    const words = parts.map(({ text }) => text.replaceAll(instruction.PreserveTabs ? /[\n\v]/g : /[\t\n\v]/g, ' '));
    const [first, last] = [words.findIndex((text) => text.trim()), words.findLastIndex((text) => text.trim())];
    const marks = emphases.filter(({ has }) => parts.some((part) => !has(part) && !part.equation && part.text.trim()));
    for (const [index, word] of words.entries()) {
      if (index < first || index > last) continue;
      const part = parts[index]!;
      const { textPr, equation } = part;
      if (equation) {
        runs.push(equation.Copy());
        continue;
      }
      const behind = index === first ? word.trimStart() : word;
      const run = textRun(paragraph, index === last ? behind.trimEnd() : behind, textPr);
      for (const { has, mark } of marks) if (has(part)) mark(run);
      runs.push(run);
    }
    if (this.hasPageNumber(level) && !entry.isWithoutPage) {
      runs.push(textRun(paragraph, instruction.Separator || '\t'));
      const { run, field } = makeField(paragraph, ` PAGEREF ${name} \\h `);
      runs.push(run);
      this.pageFields.push(field);
    }
    if (!instruction.Hyperlinks) return runs;
    const link = new ParaHyperlink();
    link.Anchor = name;
    for (const [index, run] of runs.entries()) link.AddToContent(index, run);
    return [link];
  }

  private hasPageNumber(level: number): boolean {
    const { SkipPageRef, SkipPageRefStart: start, SkipPageRefEnd: end } = this.instruction;
    return !SkipPageRef || (start > 0 && (level + 1 < start || level + 1 > end));
  }

  private insert(paragraph: Paragraph, items: readonly CParagraphContentBase[]): void {
    const { field } = this;
    const isBehind = paragraph === this.separate;
    const char = isBehind ? field.SeparateChar! : field.EndChar!;
    let index = 0;
    if (isBehind || paragraph === char.GetParagraph()) {
      const run = char.GetRun()!;
      const at = char.GetInRunPos() + (isBehind ? 1 : 0);
      if (at > 0 && at < run.Content.length) run.Split2(at, run.Parent!);
      index = run.GetPosInParent() + (at > 0 ? 1 : 0);
    }
    for (const [offset, item] of items.entries()) paragraph.AddToContent(index + offset, item, true);
    paragraph.makeRoomForText();
    paragraph.markDirections();
    paragraph.Correct_Content();
  }
}

/** Numbers the pages once they are there, until the numbers stay. */
function numberPages(document: CDocument, fields: readonly CComplexField[]): void {
  document.RecalculateAllAtOnce();
  for (let round = 0; round < mostRounds; round++) {
    const old = fields.filter((field) => field.GetFieldValueText() !== field.CalculateValue());
    if (old.length === 0) return;
    // The numbers seldom move anything: where they do not, what follows the table stays as it was laid out just now.
    document.layAfter(() => {
      for (const field of old) field.Update(false, false);
    });
  }
}

/**
 * Makes the entries of tables anew. Their pages are numbered together, once all of them are there: each moves what the others
 * name. A table whose end lies in another text stays as it is.
 */
export function fillTables(document: CDocument, tables: readonly CComplexField[]): void {
  numberPages(
    document,
    tables.flatMap((field) => field.asValue(() => fillTable(document, field))),
  );
}

/** The fields that number its pages. */
function fillTable(document: CDocument, field: CComplexField): readonly CComplexField[] {
  const [first, last] = [field.SeparateChar, field.EndChar].map((char) => char?.GetParagraph());
  if (!first?.Parent || first.Parent !== last?.Parent) return [];
  const instruction = field.GetInstruction() as CFieldInstructionTOC;
  const entries = tableEntries(document, instruction);
  // What other programs have listed by names that are gone is kept: only its pages can have changed.
  if (entries.length === 0 && instruction.hasNamedEntriesOnly()) return pageFieldsOf(field);
  const maker = new TableMaker(document, field);
  maker.make(entries);
  return maker.pageFields;
}

/** Brings only the page numbers of tables up to date, and those elsewhere in the text. */
export function numberTables(
  document: CDocument,
  tables: readonly CComplexField[],
  others: readonly CComplexField[] = [],
): void {
  numberPages(document, [...new Set([...tables.flatMap(pageFieldsOf), ...others])]);
}

const pageFieldsOf = (table: CComplexField): CComplexField[] =>
  table
    .valueParts()
    .flatMap(({ paragraph }) => paragraph.GetAllFields(false))
    .filter((one) => one !== table && /^\s*PAGEREF\b/i.test(one.GetInstructionLine()));

/** Letters and figures alone: people suit the rest to the table. */
const wordsOf = (text: string): string => text.replace(/[^\p{L}\p{N}]+/gu, '').toLowerCase();

/**
 * Whether a table can be right without a heading. People take out the line of the title above the table, which keeps its mark: below,
 * a chapter of another document brings one along. Other programs leave out text boxes, and list outline levels only where they are told
 * to.
 */
function mayLack(document: CDocument, table: CComplexField, paragraph: Paragraph): boolean {
  const { UseOutlineLevels } = table.GetInstruction() as CFieldInstructionTOC;
  const isHeading = document.Styles?.GetHeadingLevelById(paragraph.Style_Get()) !== -1;
  const isOutlined = !UseOutlineLevels && !isHeading && paragraph.GetOutlineLvl() !== undefined;
  if (isOutlined || paragraph.Parent?.IsDrawingShape()) return true;
  const place = table.BeginChar!.GetRun()!.GetDocumentPositionFromObject();
  const isAbove = CompareDocumentPositions(paragraph.GetDocumentPositionFromObject(), place) < 0;
  return isAbove && paragraph.getBookmarkAround('_Toc') !== null;
}

/**
 * What a table would list now, where it surely lists something else: other words or numbers, or another order. Some tables have no
 * numbers of headings, and page numbers don't count here.
 */
export function newEntriesOf(document: CDocument, table: CComplexField): string | null {
  const instruction = table.GetInstruction() as CFieldInstructionTOC;
  const entries = tableEntries(document, instruction);
  const textOf = (parts: readonly EntryPart[]): string => parts.map(({ text }) => text).join('');
  const says = (line: string, known: ReadonlySet<string>): boolean => {
    const beforePage = line.slice(0, Math.max(0, line.lastIndexOf(instruction.Separator || '\t')));
    return [line, beforePage].some((text) => known.has(wordsOf(text)));
  };
  const wholeTexts = (heading: Paragraph): string[] =>
    [true, false].map((Numbering) => heading.GetText({ WithRemoved: true, Numbering }));
  const linked = new Set(pageFieldsOf(table).flatMap((field) => headingOf(field) ?? []));
  // Some tables list what is marked as removed, too.
  const removed = [...linked].filter((heading) => !heading.GetText({ Numbering: false }).trim()).flatMap(wholeTexts);
  const wordsRemoved = new Set(removed.map(wordsOf).filter(Boolean));
  const lines = table
    .valueParts()
    .map(({ parts }) => textOf(textsOf(parts)))
    .filter((line) => line.trim() && !says(line, wordsRemoved));
  let count = 0;
  const isRight = entries.every((entry) => {
    const text = textOf(entry.parts);
    const known = [text, numberBefore(entry) + text, ...wholeTexts(entry.paragraph)];
    const isNext = says(lines[count] ?? '', new Set(known.map(wordsOf)));
    if (isNext) count++;
    return isNext || (!linked.has(entry.paragraph) && mayLack(document, table, entry.paragraph));
  });
  if ((isRight && count === lines.length) || entries.length === 0) return null;
  return entries.map((entry) => numberBefore(entry) + textOf(entry.parts)).join('\n');
}

/** What a page number in a table leads to. */
const headingOf = (field: CComplexField): Paragraph | null | undefined =>
  field.bookmarkOf((field.GetInstruction() as CFieldInstructionPAGEREF).GetBookmarkName())?.[0].GetParagraph();

/** Whether headings stand on other pages than a table says. Those that are gone stand on none. */
export const namesOtherPages = (table: CComplexField): boolean =>
  pageFieldsOf(table).some((field) => headingOf(field) && field.GetFieldValueText().trim() !== field.CalculateValue());
