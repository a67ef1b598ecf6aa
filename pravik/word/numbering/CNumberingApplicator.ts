/*
 * Carries out list commands on the selected paragraphs. Apply stores the description, the
 * paragraphs and their present list in fields, and the other methods work on these, so the fields
 * must be filled before a command runs. A list that may be changed as a whole gets new levels
 * while its paragraphs keep pointing at it. Otherwise the bullet and number commands join a list
 * beside the selection or make a new one, take formatting over from the old list, and only then
 * point the paragraphs at the result. The last bulleted and the last numbered list are remembered
 * as patterns for the next command of their kind.
 */
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingLevel as kinds,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { sameLength } from '../../common/formatting/length.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CNum } from './CNum.ts';
import type { CNumbering } from './CNumbering.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';
import { levelCount } from './LevelEditor.ts';
import type { ListDescription } from './listDescriptions.ts';

/**
 * The Symbol font draws this character as a round bullet, so the sign and the font below belong
 * together.
 */
const bullet = '\u00b7';
const bulletFont = 'Symbol';

type Kind = 'bullet' | 'number' | 'single';
/**
 * Unlike a NumPr, this has both an id and a level, so callers need no fallback.
 */
interface ListOfUse {
  numId: string;
  level: number;
}

/**
 * Levels count from 0, so these run from 0 to levelCount - 1, as GetLvl takes them.
 */
const indexes = Array.from({ length: levelCount }, (_, index) => index);

/** Turns the selected paragraphs into a list, or back. Paragraphs join the lists around them before a new list is made. */
export class CNumberingApplicator {
  NumInfo: ListDescription = { Type: 'remove' };
  /** The list that the selection is now. */
  NumPr: NumPr | null = null;
  /**
   * Must be in document order: neighbours are looked for before the first and behind the last.
   */
  Paragraphs: Paragraph[] = [];
  /** The lists that were applied last. */
  private readonly last: Partial<Record<Kind, NumPr>> = {};

  constructor(readonly Document: CDocument) {}

  get Numbering(): CNumbering {
    return this.Document.GetNumbering();
  }

  /** Answers whether the document was changed. */
  Apply(description?: ListDescription | null): boolean {
    if (!description) return false;
    this.NumInfo = description;
    // Comes before GetCurrentNumPr, which compares the list's paragraphs with these.
    this.Paragraphs = this.GetParagraphs();
    if (!this.Paragraphs.length) return false;
    this.NumPr = this.GetCurrentNumPr();
    const isApplied = this.run(description);
    if (isApplied) for (const paragraph of this.Paragraphs) paragraph.UpdateDocumentOutline();
    return isApplied;
  }

  /**
   * Removal wins even if levels are given. One level leads to ApplySingleLevel, two or more to
   * ApplyMultilevel; a missing or empty Lvl leaves the choice to Type.
   */
  private run({ Type, Lvl }: ListDescription): boolean {
    if (Type === 'remove') return this.RemoveNumbering();
    if (Lvl?.length) return Lvl.length === 1 ? this.ApplySingleLevel() : this.ApplyMultilevel();
    return Type === 'bullet' ? this.ApplyBulleted() : this.ApplyNumbered();
  }

  /**
   * Afterwards the next bullet or number command has no pattern and falls back to the ready-made
   * look.
   */
  ResetLast(): void {
    for (const kind of Object.keys(this.last) as Kind[]) delete this.last[kind];
  }
  GetLastBulleted(): NumPr | null {
    return this.last.bullet ?? null;
  }
  /**
   * Only the id and the level number are kept, not the look. levelOf reads the level at the next
   * use, so changes made to that list in between count too.
   */
  SetLastBulleted(numId: string, level: number): void {
    this.last.bullet = new NumPr(numId, level);
  }
  GetLastNumbered(): NumPr | null {
    return this.last.number ?? null;
  }
  SetLastNumbered(numId: string, level: number): void {
    this.last.number = new NumPr(numId, level);
  }
  SetLastSingleLevel(numId: string, level: number): void {
    this.last.single = new NumPr(numId, level);
  }

  GetParagraphs(): Paragraph[] {
    const labels = this.Document.getTargetContent().getSelectedLabels();
    if (labels) return [...labels.Paragraphs];
    return this.Document.getFormattedParagraphs();
  }

  /** The list to change as a whole: that of the cursor, or the one that the selection holds all paragraphs of. */
  GetCurrentNumPr(): NumPr | null {
    // Without the bullet check a numbered list is found for a bullet command too, and can be
    // turned into bullets in place.
    const common = this.GetCommonNumPr(true);
    // With a mere cursor the list is taken even though it has paragraphs elsewhere, which then
    // change along. A result without an id is passed on for its level.
    if (!common?.NumId || !this.Document.IsSelectionUse()) return common;
    // If the list has five paragraphs and three are selected, the answer is null and the three
    // move to another list; with all five selected the list itself is changed.
    const all = this.Document.GetAllParagraphsByNumbering(common);
    return all.every((paragraph) => this.Paragraphs.includes(paragraph)) ? common : null;
  }

  // The commands

  private RemoveNumbering(): boolean {
    for (const paragraph of this.Paragraphs) paragraph.leaveNumbering();
    return true;
  }

  private ApplyBulleted(): boolean {
    if (this.ApplyBulletedToCurrent()) return true;
    const target = this.findListBeside(formats.Bullet) ?? this.createLike(this.GetLastBulleted(), lists.Bullet);
    // Must run before ApplyNumPr: the old formatting may be looked up through the paragraphs'
    // numbering, which ApplyNumPr replaces.
    this.MergeTextPrFromCommonNum(target.numId, target.level);
    this.SetLastBulleted(target.numId, target.level);
    this.ApplyNumPr(target.numId, target.level);
    return true;
  }

  private ApplyNumbered(): boolean {
    if (this.ApplyNumberedToCurrent()) return true;
    // With null a neighbour in any number format is joined, so Roman numerals go on as they are.
    const target = this.findListBeside(null) ?? this.createLike(this.GetLastNumbered(), lists.Numbered);
    this.MergeTextPrFromCommonNum(target.numId, target.level);
    this.SetLastNumbered(target.numId, target.level);
    this.ApplyNumPr(target.numId, target.level);
    return true;
  }

  /** A list next to the selection that goes on: bullets, or for null any numbers. */
  private findListBeside(format: number | null): ListOfUse | null {
    // The list before the selection wins over the one behind it.
    for (const numPr of [this.GetPrevNumPr(), this.GetNextNumPr()]) {
      const level = this.levelOf(numPr);
      // The format is compared exactly: a level of format None counts as bulleted, yet neither
      // command joins it.
      if (numPr?.NumId && (format === null ? level?.IsNumbered() : level?.Format === format))
        return { numId: numPr.NumId, level: numPr.Lvl ?? 0 };
    }
    return null;
  }

  /** A new list that looks as the one that was used last. */
  private createLike(last: NumPr | null, template: number): ListOfUse {
    const num = this.Numbering.CreateNum();
    num.CreateDefault(template);
    const level = this.levelOf(last);
    const isBullet = template === lists.Bullet;
    // With nothing remembered, undefined equals neither true nor false and the ready-made levels
    // stay. For numbers, copyRelatedLevels is tried first; if it has copied the whole list, the
    // single level is not put on top.
    if (level?.IsBulleted() === isBullet && (isBullet || !this.copyRelatedLevels(last, num))) {
      const own = level.Copy();
      // The pattern may come from a deeper level: a label [2, '.'] becomes [0, '.'] here, so that
      // it shows the number of level 0.
      own.ResetNumberedText(0);
      this.putLevel(num, 0, own);
    }
    // Comes last because it compares the finished level 0 with the list before the paragraph.
    return this.listOf(this.CheckPrevNumPr(num.Id, 0));
  }

  /** A level that comes from another list leaves the style there that it numbers, and numbers that of this one. */
  private putLevel(num: CNum, index: number, level: CNumberingLvl): void {
    // This changes the level that was passed in, so callers hand over a copy and not one that a
    // list holds.
    level.SetPStyle(num.GetLvl(index)?.GetPStyle());
    num.ChangeLook(index, () => level.Copy());
  }

  /** Labels that show numbers of other levels come with all of these; false for a list that has none. */
  private copyRelatedLevels(from: NumPr | null, num: CNum): boolean {
    const source = from?.NumId ? this.Numbering.GetNum(from.NumId) : null;
    if (!source?.IsHaveRelatedLvlText()) return false;
    // Each level goes to the index it came from, so the numbers in the labels still fit without a
    // reset.
    for (const index of indexes) {
      const level = source.GetLvl(index);
      if (level) this.putLevel(num, index, level.Copy());
    }
    return true;
  }

  private ApplyBulletedToCurrent(): boolean {
    const current = this.currentLevel();
    if (!current) return false;
    const { num, index, level } = current;
    const last = this.levelOf(this.GetLastBulleted());
    const next = last?.IsBulleted() ? last.Copy() : level.Copy();
    if (!last?.IsBulleted()) {
      // Size, colour and the like stay as in the old level; only the fonts change. The copy keeps
      // the level that the list holds untouched.
      const textPr = level.GetTextPr().Copy();
      textPr.RFonts.SetAll(bulletFont, -1);
      next.SetByType(kinds.Bullet, index, bullet, textPr);
    }
    // Must follow SetByType, which sets indents of its own; this way the paragraphs stay where
    // they were.
    next.SetParaPr(level.GetParaPr().Copy());
    this.putLevel(num, index, next);
    this.SetLastBulleted(num.Id, index);
    return true;
  }

  private ApplyNumberedToCurrent(): boolean {
    const current = this.currentLevel();
    if (!current) return false;
    const { num, index, level } = current;
    const remembered = this.GetLastNumbered();
    const last = this.levelOf(remembered);
    // The call copies as well as answers: when it is true, all levels with their indents are
    // already in place. Otherwise only the current level is replaced.
    if (!last?.IsNumbered() || !this.copyRelatedLevels(remembered, num)) {
      const next = last?.IsNumbered() ? last.Copy() : level.Copy();
      // A remembered [0, '.'] used at level 2 becomes [2, '.'].
      if (last?.IsNumbered()) next.ResetNumberedText(index);
      else next.SetByType(kinds.DecimalDot_Right, index);
      next.SetParaPr(level.GetParaPr().Copy());
      this.putLevel(num, index, next);
    }
    this.SetLastNumbered(num.Id, index);
    return true;
  }

  private ApplySingleLevel(): boolean {
    const level = this.CreateSingleNumberingLvl(0);
    if (!level) return false;
    const index = this.NumPr?.Lvl ?? 0;
    if (this.NumPr?.NumId) {
      const num = this.Numbering.GetNum(this.NumPr.NumId);
      if (!num) return true;
      // Fills the gaps of the new level from the one it replaces, so it has to run before
      // putLevel.
      this.putInPlace(level, num.GetLvl(index));
      // The description is read as level 0. Its deepest number is moved to the real level; a label
      // without numbers stays as it is.
      level.ResetNumberedText(index);
      this.putLevel(num, index, level);
      this.SetLastSingleLevel(num.Id, index);
      return true;
    }
    const num = this.CreateBaseNum();
    // The ready-made level only supplies what the description leaves open.
    this.MergePrToLvl(num.GetLvl(index), level);
    level.ResetNumberedText(index);
    num.SetLvl(level, index);
    const target = this.listOf(this.CheckPrevNumPr(num.Id, index));
    this.ApplyNumPr(target.numId, index);
    this.SetLastSingleLevel(target.numId, target.level);
    return true;
  }

  private ApplyMultilevel(): boolean {
    const own = this.NumPr?.NumId;
    const num = own ? this.Numbering.GetNum(own) : this.CreateBaseNum();
    if (!num) return false;
    for (const index of indexes) {
      const level = this.CreateSingleNumberingLvl(index);
      // Levels that the description lacks give null and keep their look: with three given, only 0
      // to 2 change.
      if (level) this.putLevel(num, index, level);
    }
    if (own) this.LinkNumWithHeadings(num);
    else {
      // Goes before ApplyToHeadings, which picks each heading by the level that the paragraph has
      // in its list.
      this.ApplyNumPr(num.Id, 0);
      this.ApplyToHeadings(num.Id);
    }
    return true;
  }

  // Lists around the selection

  private levelOf(numPr: NumPr | null | undefined): CNumberingLvl | null {
    // A missing level number counts as 0; a missing id, list or level all end as null.
    return (numPr?.NumId && this.Numbering.GetNum(numPr.NumId)?.GetLvl(numPr.Lvl ?? 0)) || null;
  }

  private currentLevel(): { num: CNum; index: number; level: CNumberingLvl } | null {
    const num = this.NumPr?.NumId ? this.Numbering.GetNum(this.NumPr.NumId) : null;
    const index = this.NumPr?.Lvl ?? 0;
    const level = num?.GetLvl(index);
    return num && level ? { num, index, level } : null;
  }

  private listOf({ NumId, Lvl }: NumPr): ListOfUse {
    // The id is there: CheckPrevNumPr returns either the given list or one whose level was found
    // by its id.
    return { numId: NumId!, level: Lvl ?? 0 };
  }

  /** The list of the nearest paragraph beside the selection; empty ones without a list are passed over. */
  private numPrBeside(start: Paragraph | undefined, isNext: boolean): NumPr | null {
    // Anything but a paragraph, such as a table, ends the search.
    const beside = (paragraph: Paragraph): Paragraph | null => {
      const element = isNext ? paragraph.Get_DocumentNext() : paragraph.Get_DocumentPrev();
      return element && 'IsParagraph' in element && (element as Paragraph).IsParagraph()
        ? (element as Paragraph)
        : null;
    };
    let paragraph = start ? beside(start) : null;
    // An empty paragraph that has a list stops the search and counts; so does one with text, even
    // if it has no list.
    while (paragraph && !paragraph.GetNumPr() && paragraph.IsEmpty()) paragraph = beside(paragraph);
    return paragraph && start!.canJoinListOf(paragraph) ? paragraph.GetNumPr() : null;
  }
  GetNextNumPr(): NumPr | null {
    return this.numPrBeside(this.Paragraphs.at(-1), true);
  }
  GetPrevNumPr(): NumPr | null {
    return this.numPrBeside(this.Paragraphs[0], false);
  }

  /** A single paragraph goes on with the list before it, when that looks the same. */
  CheckPrevNumPr(numId: string, level: number): NumPr {
    const given = new NumPr(numId, level);
    // Only for a cursor in one paragraph; several paragraphs or a selection keep the list they
    // were given.
    if (this.Paragraphs.length !== 1 || this.Document.IsSelectionUse()) return given;
    const previous = this.GetPrevNumPr();
    const [own, other] = [this.levelOf(given), this.levelOf(previous)];
    // Format and label must match, so "2)" does not go on after "1.". The level of the previous
    // paragraph is taken over with its id.
    return previous && own && other?.IsSimilar(own) ? previous : given;
  }

  /** The list that all selected paragraphs share; without an id where they share only the level. */
  GetCommonNumPr(isSkipBulletCheck = false): NumPr | null {
    let common: NumPr | null = null;
    for (const paragraph of this.Paragraphs) {
      const numPr = paragraph.GetNumPr();
      const level = numPr?.Lvl ?? 0;
      // One paragraph without a list, or on another level, settles it: no id and level 0. Two
      // lists on level 1 instead give an undefined id with level 1.
      if (!numPr || (common && common.Lvl !== level)) return new NumPr(null, 0);
      if (!common) common = new NumPr(numPr.NumId, level);
      else if (common.NumId !== numPr.NumId) common.NumId = undefined;
    }
    const isOtherKind = !isSkipBulletCheck && this.NumInfo.Type === 'bullet' && common?.NumId;
    if (common?.NumId && isOtherKind && !this.Numbering.CheckFormat(common.NumId, common.Lvl!, formats.Bullet))
      common.NumId = undefined;
    return common;
  }

  // What the new list takes from the old one

  MergeTextPrFromCommonNum(numId: string, level: number): void {
    // NumPr is null when only part of a list is selected; the shared list then still supplies the
    // formatting.
    const old = this.levelOf(this.NumPr ?? this.GetCommonNumPr(true));
    const num = this.Numbering.GetNum(numId);
    const next = num?.GetLvl(level)?.Copy();
    if (!old || !num || !next) return;
    this.MergePrToLvl(old, next);
    // The merge gave the level the old list's style; putLevel sets back the one that belongs to
    // this list.
    this.putLevel(num, level, next);
  }

  MergePrToLvl(old: CNumberingLvl | null | undefined, next: CNumberingLvl | null | undefined): void {
    if (!old || !next) return;
    // Fonts are kept out of the merge: when bullets become numbers, a new level without a font
    // would otherwise take Symbol from the old one and draw its digits with it.
    const fonts = next.GetTextPr().RFonts.Copy();
    const textPr = old.GetTextPr().Copy();
    textPr.Merge(next.GetTextPr());
    textPr.RFonts = fonts;
    next.SetTextPr(textPr);
    // The old values are the base and those of the new level go over them, so the new level wins
    // wherever it sets something.
    const paraPr = old.GetParaPr().Copy();
    paraPr.Merge(next.GetParaPr());
    next.SetParaPr(paraPr);
    next.SetPStyle(old.GetPStyle());
  }

  /** Another label hangs out from the text, which stays; without room for that, it begins where the old one did. */
  private putInPlace(next: CNumberingLvl, old: CNumberingLvl | undefined): void {
    // Has to be read before the merge, which fills Left from the old level.
    const isPlaced = next.GetParaPr().Ind.Left !== undefined;
    this.MergePrToLvl(old, next);
    const { Ind } = next.GetParaPr();
    // Left plus FirstLine is where the label begins. Left 5 with FirstLine -9 gives -4, beyond the
    // edge, so the old FirstLine and alignment return; Left 10 gives 1 and stays.
    if (!old || isPlaced || (Ind.Left ?? 0) + (Ind.FirstLine ?? 0) > -sameLength) return;
    Ind.FirstLine = old.GetParaPr().Ind.FirstLine;
    next.Jc = old.Jc;
  }

  private CreateSingleNumberingLvl(index: number): CNumberingLvl | null {
    return CNumberingLvl.FromJson(this.NumInfo.Lvl?.[index]);
  }

  CreateBaseNum(): CNum {
    const num = this.Numbering.CreateNum();
    num.CreateDefault(this.NumInfo.Type === 'bullet' ? lists.Bullet : lists.Numbered);
    return num;
  }

  // Applying

  ApplyNumPr(numId: string, level: number): void {
    // Worked out before the loop, because the first ApplyNumPr may already alter the indents that
    // are compared.
    const isCheckingIndents = this.IsCheckIndents();
    // Paragraphs that are in a list keep their level; the given one is only for those without.
    for (const paragraph of this.Paragraphs)
      paragraph.ApplyNumPr(numId, paragraph.GetNumPr()?.Lvl ?? level, isCheckingIndents);
  }

  IsCheckIndents(): boolean {
    const [first, ...others] = this.Paragraphs.map((paragraph) => paragraph.Get_CompiledPr2(false).ParaPr.Ind);
    // A single paragraph has nothing to differ from and is always checked.
    if (!first || !others.length) return true;
    // A missing indent counts as 0, and differences up to sameLength as none.
    const differ = (one = 0, other = 0): boolean => Math.abs(one - other) > sameLength;
    return others.some(({ Left, FirstLine }) => differ(Left, first.Left) || differ(FirstLine, first.FirstLine));
  }

  private LinkNumWithHeadings(num: CNum): void {
    const styles = this.Document.GetStyles();
    if (this.NumInfo.Headings && styles) num.LinkWithHeadings(styles);
  }

  ApplyToHeadings(numId: string): void {
    const num = this.Numbering.GetNum(numId);
    const styles = this.Document.GetStyles();
    if (!this.NumInfo.Headings || !num || !styles) return;
    num.LinkWithHeadings(styles);
    for (const paragraph of this.Paragraphs) {
      // Read before the next line takes the numbering away.
      const level = paragraph.GetNumPr()?.Lvl ?? 0;
      paragraph.SetNumPr(null);
      // -1 stands for a style that is no heading; paragraphs that are headings already keep their
      // style.
      if (styles.GetHeadingLevelById(paragraph.GetParagraphStyle()) === -1)
        paragraph.SetParagraphStyleById(styles.GetDefaultHeading(level));
    }
    this.Document.UpdateInterface();
  }
}
