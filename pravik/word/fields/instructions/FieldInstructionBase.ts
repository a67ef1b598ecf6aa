import { hasHundredths, IntToNumberFormat } from '../../numbering/formats/IntToNumberFormat.ts';
import type { CComplexField } from '../CComplexField.ts';
import { numberInPicture } from '../formulas/numberPicture.ts';
import type { LinkTarget } from '../LinkTarget.ts';
import { FLAGS_MERGEFORMAT, generalNumericToNumFormat, lettersBySwitches, NO_NUMERIC } from './generalSwitches.ts';

/** The code of a field, understood. */
export abstract class FieldInstructionBase {
  /** One of the `fieldtype_` numbers. */
  abstract readonly Type: number;
  ComplexField: CComplexField | null = null;
  generalSwitches = 0;
  generalNumeric = NO_NUMERIC;
  /** All further switches, each with its arguments. */
  Switches: string[][] = [];
  /** The words of the general switches, as they were written. */
  protected generalWords: string[] = [];
  private link: LinkTarget | null = null;

  GetType(): number {
    return this.Type;
  }
  SetComplexField(field: CComplexField | null): void {
    this.ComplexField = field;
  }
  GetComplexField(): CComplexField | null {
    return this.ComplexField;
  }

  protected findLink(): LinkTarget | null {
    return null;
  }
  /** Where a click on the result leads, for fields that lead somewhere. */
  getLink(): LinkTarget | null {
    this.link ??= this.findLink();
    return this.link;
  }

  addGeneralSwitches(words?: readonly string[] | null): void {
    for (const word of words ?? []) {
      this.generalWords.push(word);
      if (word.toUpperCase() === 'MERGEFORMAT') {
        this.generalSwitches |= FLAGS_MERGEFORMAT;
        continue;
      }
      const format = generalNumericToNumFormat(word);
      if (format !== NO_NUMERIC) this.generalNumeric = format;
    }
  }
  isMergeFormat(): boolean {
    return (this.generalSwitches & FLAGS_MERGEFORMAT) !== 0;
  }
  haveNumericFormat(): boolean {
    return this.generalNumeric !== NO_NUMERIC;
  }
  getNumericFormat(): number {
    return this.generalNumeric;
  }

  /** The words of a switch; undefined where the code has no such switch. */
  wordsOf(letter: string): string[] | undefined {
    return this.Switches.find(([name]) => name === letter)?.slice(1);
  }
  /** The picture that numbers take: "000". */
  get numberPicture(): string | undefined {
    return this.wordsOf('#')?.[0];
  }
  /** The code says how its number is written, whatever the section does. */
  hasOwnNumbers(): boolean {
    return this.haveNumericFormat() || Boolean(this.numberPicture);
  }

  /** The result looks like the first letter of the code. */
  isCharFormat(): boolean {
    return this.generalWords.some((word) => word.toUpperCase() === 'CHARFORMAT');
  }

  /** The letters of a result, one code for each, in the case that the field asks for. */
  lettersOf(codes: readonly number[]): readonly number[] {
    return lettersBySwitches(this.generalWords, codes);
  }
  inLetters(text: string): string {
    const codes = Array.from(text, (sign) => sign.codePointAt(0)!);
    const letters = this.lettersOf(codes);
    return letters === codes ? text : String.fromCodePoint(...letters);
  }
  /** A number as the field shows it, in the language of its text. */
  writeNumber(number: number, format = this.generalNumeric): string {
    const lang = this.ComplexField?.GetBeginChar()?.GetRun()?.Get_CompiledPr(false).Lang;
    const { numberPicture: picture } = this;
    if (picture) {
      const decimal = this.ComplexField?.LogicDocument?.GetDecimalSymbol?.() ?? '.';
      return numberInPicture(number, picture, decimal, lang?.Val);
    }
    const told = hasHundredths(format) ? number : Math.round(number);
    return this.inLetters(IntToNumberFormat(told, format, { lang, isFromField: true }));
  }

  /** The instruction as a field code. */
  abstract ToString(): string;
  /** A style has a new name: whether the code named it. */
  renameStyle(_known: string, _name: string): boolean {
    return false;
  }
  /** Takes settings that the interface has changed. */
  SetPr(_settings: object): void {}

  protected writeGeneralSwitches(): string {
    return this.generalWords.map((word) => ` \\* ${word}`).join('');
  }
  protected writeFurtherSwitches(): string {
    return this.Switches.map(([name, ...words]) => [` \\${name}`, ...words.map(codeWord)].join(' ')).join('');
  }
}

/** A word of a field code: one with blanks or quotes stands in quotes. */
export const codeWord = (word: string): string =>
  /^[^\s"\\]+$/.test(word) ? word : `"${word.replaceAll('"', '\\"')}"`;
