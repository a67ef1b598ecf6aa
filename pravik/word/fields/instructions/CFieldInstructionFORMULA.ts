/*
 * Works out a formula field's result and turns it into the text to show. Calculate parses the
 * formula, hands the resulting queue its culture and number format, runs it, and leaves either an
 * error text or a raw result behind. GetResultString and isShownAs build on that raw result and on
 * the decimal sign Calculate stored, so they need a calculation first. A look taken over by
 * isShownAs outlasts later calculations and shapes what GetResultString returns.
 */
import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import type { CellFormat } from '../../../common/numbers/index.ts';
import type { BlockContainer, LogicDocument } from '../../document/documentServices.ts';
import { hasHundredths, IntToNumberFormat } from '../../numbering/formats/IntToNumberFormat.ts';
import type { CComplexField } from '../CComplexField.ts';
import { CFormulaParser, type FormulaError, type ParseQueue } from '../formulas/CFormulaParser.ts';
import { formulaErrorText } from '../formulas/formulaErrors.ts';
import { cultureWith, formatOfPicture } from '../formulas/numberPicture.ts';
import { numberIn, withNumberOf } from '../formulas/tableNumbers.ts';
import { FieldInstructionBase } from './FieldInstructionBase.ts';

/** Programs fill up their numbers with blanks of different kinds. */
const plain = (value: string): string => value.replace(/\s/g, '');

/** A calculation with the numbers of a table. */
export class CFieldInstructionFORMULA extends FieldInstructionBase {
  readonly Type = fieldtype_FORMULA;
  Formula = '';
  /**
   * Calculate uses this only while FormatCode is null; otherwise the format is built anew from the
   * code.
   */
  Format: CellFormat | null = null;
  /** The code of the format, as it was written. */
  FormatCode: string | null = null;
  ParentContent: BlockContainer | null = null;
  ParseQueue: ParseQueue | null = null;
  Error: FormulaError | null = null;
  /**
   * After Calculate exactly one of ErrStr and ResultStr is set, and the other is null.
   */
  ErrStr: string | null = null;
  ResultStr: string | null = null;
  /** What the last calculation has read. */
  sources: Pick<CFormulaParser, 'cells' | 'hasNames'> = { cells: new Set(), hasNames: false };
  /** The sign before fractions in its result. */
  private decimal = '.';
  /** A result that another program has written in its own way: later ones look like that. */
  private look: string | null = null;

  SetFormula(formula: string): void {
    this.Formula = formula;
  }
  SetFormat(format: CellFormat | null, code: string | null = null): void {
    this.Format = format;
    this.FormatCode = code;
  }
  SetParseQueue(queue: ParseQueue | null): void {
    this.ParseQueue = queue;
  }
  SetError(error: FormulaError | null): void {
    this.Error = error;
  }

  override get numberPicture(): string | undefined {
    return this.FormatCode ?? undefined;
  }

  /**
   * ParentContent is what the parser gets as the formula's surroundings, so the field has to be
   * set before Calculate. A null field clears it.
   */
  override SetComplexField(field: CComplexField | null): void {
    super.SetComplexField(field);
    this.ParentContent = field?.GetBeginChar()?.GetParagraph()?.Parent ?? null;
  }

  Calculate(document: LogicDocument | null): void {
    this.ErrStr = null;
    this.ResultStr = null;
    const own = [document?.GetListSeparator?.(), document?.GetDecimalSymbol?.()] as const;
    // The document's signs are used as a pair or not at all: both must be known and differ, or
    // arguments and fractions could not be told apart. With ";" and "," they are taken; with ","
    // for both, the pair "," and "." steps in.
    const isOwn = own[0] !== undefined && own[1] !== undefined && own[0] !== own[1];
    const [list, decimal] = isOwn ? [own[0]!, own[1]!] : [',', '.'];
    this.decimal = decimal;
    const parser = new CFormulaParser(list, decimal);
    parser.parse(this.Formula, this.ParentContent);
    this.SetParseQueue(parser.parseQueue);
    if (this.ParseQueue) {
      const run = this.ComplexField?.GetBeginChar()?.GetRun();
      const culture = cultureWith(decimal, run?.Get_CompiledPr(false).Lang.Val);
      this.ParseQueue.culture = culture;
      // The picture is read here, not in SetFormat, because it depends on the culture, which is
      // known only now.
      this.ParseQueue.format = this.FormatCode === null ? this.Format : formatOfPicture(this.FormatCode, culture);
    }
    this.SetError(parser.error);
    // A parse error keeps the queue from running. With neither an error nor a queue, the result
    // becomes an empty string.
    const error = this.Error ?? this.ParseQueue?.calculate();
    this.sources = { cells: parser.cells, hasNames: parser.hasNames };
    if (error) this.ErrStr = this.GetErrorStr(error);
    else this.ResultStr = this.ParseQueue?.resultS ?? '';
  }

  GetErrorStr(error: FormulaError): string {
    return formulaErrorText(error);
  }

  GetResultString(): string {
    // The numeric format comes first because it needs a readable number; letter changes then work
    // on its output, and the borrowed look goes on last.
    const result = this.inLetters(this.applyNumericFormat(this.ResultStr ?? ''));
    return this.look === null ? result : withNumberOf(this.look, result, this.decimal);
  }

  /** Whether a text says what the last calculation came to, if in another look: that is kept then. */
  isShownAs(text: string): boolean {
    const result = this.ErrStr ?? this.GetResultString();
    // Blanks don't count, so "1 234" equals "1234" and no look needs to be stored.
    if (plain(result) === plain(text)) return true;
    // An error text has to match as it stands. Otherwise, if putting the result into the shown
    // text changes nothing, that text already holds the same number.
    if (this.ErrStr !== null || withNumberOf(text, result, this.decimal) !== text) return false;
    this.look = text;
    return true;
  }

  /** Writes a number in words, in roman digits and the like. */
  applyNumericFormat(text: string): string {
    // Text that doesn't start with a number, such as an empty result, gives null here and is
    // returned unchanged below.
    const number = Number.isNaN(Number.parseFloat(text)) ? null : numberIn(text, this.decimal);
    if (!this.haveNumericFormat() || number === null) return text;
    const run = this.ComplexField?.GetBeginChar()?.GetRun();
    const format = this.getNumericFormat();
    // Formats with hundredths get the number with its fraction. Others get a whole one: 2.5
    // becomes 3, 2.4 becomes 2.
    return IntToNumberFormat(hasHundredths(format) ? number : Math.trunc(number + 0.5), format, {
      lang: run?.Get_CompiledPr(false).Lang,
      isFromField: true,
      isSkipFractPart: true,
    });
  }

  ToString(): string {
    // Quotes inside the code are escaped so they don't end the quoted switch early. SUM(ABOVE)
    // with code 0.00 is written as =SUM(ABOVE) \# "0.00", before the general switches.
    const format = this.FormatCode === null ? '' : ` \\# "${this.FormatCode.replaceAll('"', '\\"')}"`;
    return ` =${this.Formula}${format}${this.writeGeneralSwitches()} `;
  }
}
