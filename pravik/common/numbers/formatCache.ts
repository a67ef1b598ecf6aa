import type { CellFormat } from './CellFormat.ts';
import { NumFormatType } from './constants.ts';

type CellFormatClass = new (code: string, formatType: NumFormatType) => CellFormat;

/** Hands out one shared format for each code and dialect, for as long as the engine runs. */
class NumFormatCache {
  #formats = new Map<string, CellFormat>();
  #CellFormat: CellFormatClass | null = null;

  /** Sections ask the cache for other formats, so the class that is made of sections comes to it from above. */
  setFormatClass(Class: CellFormatClass): void {
    this.#CellFormat = Class;
  }

  get(code: string, formatType: NumFormatType = NumFormatType.Excel): CellFormat {
    const key = formatType === NumFormatType.Excel ? code : `${formatType}\0${code}`;
    let format = this.#formats.get(key);
    if (!format) {
      format = new this.#CellFormat!(code, formatType);
      this.#formats.set(key, format);
    }
    return format;
  }
}

export const oNumFormatCache = new NumFormatCache();
