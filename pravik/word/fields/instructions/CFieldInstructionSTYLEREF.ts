import { fieldtype_STYLEREF } from '../../../common/base/codes/fieldTypes.ts';
import { translateManager } from '../../../common/base/translateManager.ts';
import type { BlockContainer } from '../../document/documentServices.ts';
import { endOfJoined, isInRowToGo, withJoined } from '../../paragraph/joinedParagraphs.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { FieldSources } from '../FieldSources.ts';
import { numberForCaptions, numberInContext } from '../numberInContext.ts';
import { codeWord, FieldInstructionBase } from './FieldInstructionBase.ts';

const flags = ['S', 'L', 'N', 'P', 'R', 'T', 'W'] as const;

const pageOf = (paragraph: Paragraph): number => paragraph.GetAbsolutePage(paragraph.getFirstTextPage());

const ownText = (paragraph: Paragraph): string =>
  withJoined(paragraph)
    .map((one) => one.GetText({ Numbering: false, ParaSeparator: '' }))
    .join('');

/** The text of the nearest paragraph in a style. */
export class CFieldInstructionSTYLEREF extends FieldInstructionBase {
  readonly Type = fieldtype_STYLEREF;
  StyleName: string | null = null;
  /** From 1 to 9: the style of headings of that level. */
  OutlineLvl: number | null = null;
  /** Searches from the end of the page. */
  L = false;
  /** Show the paragraph's number, as it stands, in reference to this place, or in full. */
  N = false;
  R = false;
  W = false;
  /** Says whether the text stands above or below. */
  P = false;
  /** Shows the numbers of the paragraph's label alone: captions have them from their chapter. */
  S = false;
  /** Leaves the words of the label out. */
  T = false;

  /** Where the field stands now: lines are joined and parted around it. */
  get ParentParagraph(): Paragraph | null {
    return this.ComplexField?.GetBeginChar()?.GetParagraph() ?? null;
  }
  get ParentContent(): BlockContainer | null {
    return this.ParentParagraph?.Parent ?? null;
  }

  SetStyleName(name: string): void {
    this.StyleName = name;
  }
  override renameStyle(known: string, name: string): boolean {
    const isNamed = this.StyleName?.toLowerCase() === known.toLowerCase();
    if (isNamed) this.StyleName = name;
    return isNamed;
  }
  SetOutlineLvl(level: number): void {
    this.OutlineLvl = level;
  }
  SetL(isOn: boolean): void {
    this.L = isOn;
  }
  SetN(isOn: boolean): void {
    this.N = isOn;
  }
  SetP(isOn: boolean): void {
    this.P = isOn;
  }
  SetR(isOn: boolean): void {
    this.R = isOn;
  }
  SetS(isOn: boolean): void {
    this.S = isOn;
  }
  SetT(isOn: boolean): void {
    this.T = isOn;
  }
  SetW(isOn: boolean): void {
    this.W = isOn;
  }
  SetGeneralSwitches(words: readonly string[]): void {
    this.addGeneralSwitches(words);
  }

  /** The paragraphs that it asks for, as a name. */
  get target(): string {
    return this.OutlineLvl === null ? `style ${this.StyleName?.toLowerCase()}` : `level ${this.OutlineLvl}`;
  }

  /** There is such a text, or at least a style of that name. */
  canAnswer(): boolean {
    const styles = this.ParentParagraph?.LogicDocument?.GetStyles();
    return this.OutlineLvl !== null || this.find() !== null || Boolean(styles?.findNamedInCode?.(this.StyleName ?? ''));
  }

  /** The paragraphs that it asks for. */
  findMeant(all: readonly Paragraph[]): Paragraph[] {
    const { OutlineLvl } = this;
    const isStaying = (one: Paragraph): boolean => endOfJoined(one) === one && !isInRowToGo(one);
    if (OutlineLvl !== null) return all.filter((one) => one.GetOutlineLvl() === OutlineLvl - 1 && isStaying(one));
    const styles = this.ParentParagraph?.Get_Styles();
    const id = styles?.findNamedInCode?.(this.StyleName ?? '');
    const usual = styles?.GetDefaultParagraph();
    return id ? all.filter((one) => (one.Pr.PStyle ?? usual) === id && isStaying(one)) : [];
  }

  /** The nearest one above, else the nearest below. Headers ask the page that they stand on first. */
  private find(): { paragraph: Paragraph; isAbove: boolean } | null {
    const { ParentParagraph: own } = this;
    if (!own) return null;
    const sources = own.LogicDocument?.fieldSources ?? new FieldSources(own.LogicDocument);
    const titles = sources.titlesFor(this);
    const here = sources.placeOf(own);
    if (here !== undefined) {
      const above = titles.findLast((one) => sources.placeOf(one)! < here && this.hasAnswer(one));
      const found = above ?? titles.find((one) => sources.placeOf(one)! > here && this.hasAnswer(one));
      return found ? { paragraph: found, isAbove: found === above } : null;
    }
    const found = this.findOnPage(titles, own.GetAbsolutePage(0));
    return found ? { paragraph: found, isAbove: false } : null;
  }

  /** It tells the number of the paragraph, not its text. */
  isNumber(): boolean {
    return this.S || this.N || this.R || this.W;
  }
  hasNumber(): boolean {
    const found = this.find();
    return found !== null && numberInContext(found.paragraph, 'own') !== '';
  }

  /** Empty lines above a heading often have its style, and pictures stand in some. */
  private hasAnswer(paragraph: Paragraph): boolean {
    return this.P || this.isNumber() || ownText(paragraph) !== '';
  }

  private findOnPage(meant: readonly Paragraph[], page: number): Paragraph | undefined {
    const onPage = meant.filter((one) => pageOf(one) === page && this.hasAnswer(one));
    return (
      (this.L ? onPage.at(-1) : onPage[0]) ??
      meant.findLast((one) => pageOf(one) < page && this.hasAnswer(one)) ??
      meant.find((one) => this.hasAnswer(one))
    );
  }

  /** What the field says in the header or footer of a page. */
  textOnPage(page: number): string {
    const titles = this.ParentParagraph?.LogicDocument?.runningTitles?.get(this) ?? [];
    const paragraph = this.findOnPage(titles, page);
    return paragraph ? this.textOf({ paragraph, isAbove: false }) : '';
  }

  GetText(): string {
    const found = this.find();
    return found ? this.textOf(found) : translateManager.getValue('Error! No text of specified style in document.');
  }

  private textOf(found: { paragraph: Paragraph; isAbove: boolean }): string {
    return this.inLetters(this.plainTextOf(found));
  }

  private plainTextOf({ paragraph, isAbove }: { paragraph: Paragraph; isAbove: boolean }): string {
    if (this.P) return translateManager.getValue(isAbove ? 'above' : 'below');
    if (this.S) return numberForCaptions(paragraph);
    if (this.N || this.R || this.W)
      return numberInContext(
        paragraph,
        this.W ? 'full' : this.N ? 'own' : 'relative',
        this.ParentParagraph,
        '',
        this.T,
      );
    return ownText(paragraph);
  }

  ToString(): string {
    const target = this.StyleName !== null ? codeWord(this.StyleName) : (this.OutlineLvl ?? '');
    const switches = flags.map((name) => (this[name] ? ` \\${name.toLowerCase()}` : '')).join('');
    return ` STYLEREF ${target}${switches}${this.writeFurtherSwitches()}${this.writeGeneralSwitches()}`;
  }
}
