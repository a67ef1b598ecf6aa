import { TextFormFormatType } from '../../common/base/codes/binary/documentControls.ts';
import { given, long, text } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { layIntoMask, type MaskedText } from './masks.ts';
import { matchesPattern } from './patterns.ts';

const digit = /^\p{Nd}$/u;
/** The marks of a letter stand behind it. */
const letter = /^[\p{L}\p{M}]$/u;

/** What may be written into a form: digits, letters, what fits a mask, or what a regular expression takes. */
export class CTextFormFormat extends wordRecord(
  {
    type: given(long, () => TextFormFormatType.None as number),
    /** The mask or the regular expression. */
    val: text,
    /** Signs that may stand in the text besides. */
    symbols: text,
  },
  ValueRecord,
) {
  GetType(): number {
    return this.type;
  }
  GetMask(): string {
    return this.type === TextFormFormatType.Mask ? (this.val ?? '') : '';
  }
  GetRegExp(): string {
    return this.type === TextFormFormatType.RegExp ? (this.val ?? '') : '';
  }
  GetSymbols(): string {
    return this.symbols ?? '';
  }
  SetSymbols(symbols: string | undefined): void {
    this.symbols = symbols || undefined;
  }
  IsEmpty(): boolean {
    return this.type === TextFormFormatType.None && !this.symbols;
  }

  SetNone(): void {
    Object.assign(this, { type: TextFormFormatType.None, val: undefined });
  }
  SetDigit(): void {
    Object.assign(this, { type: TextFormFormatType.Digit, val: undefined });
  }
  SetLetter(): void {
    Object.assign(this, { type: TextFormFormatType.Letter, val: undefined });
  }
  SetMask(mask: string): void {
    Object.assign(this, { type: TextFormFormatType.Mask, val: mask });
  }
  SetRegExp(pattern: string): void {
    Object.assign(this, { type: TextFormFormatType.RegExp, val: pattern });
  }
  SetType(type: number, value = ''): void {
    if (type === TextFormFormatType.Digit) this.SetDigit();
    else if (type === TextFormFormatType.Letter) this.SetLetter();
    else if (type === TextFormFormatType.Mask) this.SetMask(value);
    else if (type === TextFormFormatType.RegExp) this.SetRegExp(value);
    else this.SetNone();
  }

  /** Whether a text is as it must be when the form is left. */
  Check(text: string): boolean {
    if (this.type === TextFormFormatType.Mask) return this.laid(text)?.text === text && this.laid(text)!.isWhole;
    if (this.type === TextFormFormatType.RegExp) return matchesPattern(this.GetRegExp(), text);
    return this.keepAllowed(text) === text;
  }

  /** Whether more letters can still make the text what it must be. */
  CheckOnFly(text: string): boolean {
    if (this.type === TextFormFormatType.Mask) return this.laid(text) !== null;
    return this.keepAllowed(text) === text;
  }

  /** The text as it must be, as far as it can be made so. */
  Correct(text: string): string {
    const trimmed = text.trim();
    const laid = this.type === TextFormFormatType.Mask ? this.laid(trimmed) : null;
    if (laid?.isWhole) return laid.text;
    return this.Check(trimmed) ? trimmed : text;
  }

  private laid(text: string): MaskedText | null {
    return layIntoMask(this.GetMask(), text);
  }

  /** What is left of a text without the signs that may not be in it. */
  keepAllowed(text: string): string {
    const { type, symbols } = this;
    const kind = type === TextFormFormatType.Digit ? digit : type === TextFormFormatType.Letter ? letter : null;
    if (type > TextFormFormatType.Letter || (!kind && !symbols)) return text;
    return [...text].filter((sign) => kind?.test(sign) || symbols?.includes(sign)).join('');
  }
}
