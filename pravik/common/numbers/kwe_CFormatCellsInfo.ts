import { c_oKweNumFormatType } from './constants.ts';

/** What the interface asks of a number format: a category and the choices within it. */
export class kwe_CFormatCellsInfo {
  type: c_oKweNumFormatType = c_oKweNumFormatType.General;
  decimalPlaces = 2;
  separator = false;
  /** The language (LCID) whose currency or dates are meant; null or false for none. */
  symbol: number | false | null = null;
  currencySymbol: string | null = null;

  kwe_getType(): c_oKweNumFormatType {
    return this.type;
  }
  kwe_setType(type: c_oKweNumFormatType): void {
    this.type = type;
  }
  kwe_getDecimalPlaces(): number {
    return this.decimalPlaces;
  }
  kwe_setDecimalPlaces(count: number): void {
    this.decimalPlaces = count;
  }
  kwe_getSeparator(): boolean {
    return this.separator;
  }
  kwe_setSeparator(isOn: boolean): void {
    this.separator = isOn;
  }
  kwe_getSymbol(): number | false | null {
    return this.symbol;
  }
  kwe_setSymbol(symbol: number | false | null): void {
    this.symbol = symbol;
  }
  kwe_getCurrencySymbol(): string | null {
    return this.currencySymbol;
  }
  kwe_setCurrencySymbol(symbol: string | null): void {
    this.currencySymbol = symbol;
  }
}
