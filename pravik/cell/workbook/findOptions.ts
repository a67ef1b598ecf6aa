import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { SoughtPattern, SoughtText } from '../../common/text/SoughtText.ts';
import { WordPattern, wholeNumbersIn, wholeWordsIn } from '../../common/text/wholeWords.ts';
import type { CellBase } from '../base/CellBase.ts';

/** Whether a search looks at formulas or at what cells show. */
export const c_oKweFindLookIn = { Formulas: 1, Value: 2, Annotations: 3 } as const;

/** Where a search goes on when the sheet has nothing more. */
export const c_oKweSearchBy = { Sheet: 0, Workbook: 1, Range: 2 } as const;

/** What is searched for in cells. */
export class kwe_CFindOptions {
  findWhat = '';
  lookIn: number = c_oKweFindLookIn.Formulas;
  scanOnOnlySheet: number = c_oKweSearchBy.Sheet;
  scanByRows = true;
  scanForward = true;
  isMatchCase = false;
  isWholeCell = false;
  isWholeWord = false;
  areNumbersWhole = false;
  /** The cell to go on from; without one, the sheet's active cell. */
  activeCell: CellBase | null = null;

  clone(): kwe_CFindOptions {
    return Object.assign(new kwe_CFindOptions(), this);
  }

  isEqual(other: kwe_CFindOptions | null): boolean {
    return (
      other !== null &&
      this.findWhat === other.findWhat &&
      this.lookIn === other.lookIn &&
      this.scanOnOnlySheet === other.scanOnOnlySheet &&
      this.scanByRows === other.scanByRows &&
      this.scanForward === other.scanForward &&
      this.isMatchCase === other.isMatchCase &&
      this.isWholeCell === other.isWholeCell &&
      this.isWholeWord === other.isWholeWord &&
      this.areNumbersWhole === other.areNumbersWhole
    );
  }
}

/** Tells whether a cell's text has what is searched for. */
export function textMatcher({
  findWhat,
  isMatchCase,
  isWholeCell,
  isWholeWord,
  areNumbersWhole,
}: kwe_CFindOptions): (text: string) => boolean {
  const sought = new SoughtText(findWhat);
  if ((isWholeWord || areNumbersWhole) && !isWholeCell) {
    const pattern = new WordPattern(
      sought.pattern,
      isMatchCase ? 'u' : 'iu',
      isWholeWord ? wholeWordsIn : wholeNumbersIn,
    );
    return (text) => text.search(pattern) >= 0;
  }
  const wanted = isMatchCase ? sought.text : sought.caseless(sought.text);
  return (text) => {
    const own = isMatchCase ? sought.plain(text) : sought.caseless(text);
    return isWholeCell ? own === wanted : own.includes(wanted);
  };
}

/**
 * The same for what cells show of their numbers: 1250 is found in 1,250.00 €, and 1,250 where nothing separates the thousands.
 * Null where no number is sought that could have separators.
 */
export function numberMatcher(options: kwe_CFindOptions): ((text: string) => boolean) | null {
  const { NumberGroupSeparator: group } = g_oDefaultCultureInfo;
  const sign = group.trim() ? `\\${group}` : '\\s';
  const separators = new RegExp(`(?<=\\d)${sign}(?=(?:\\d{2,3}${sign})*\\d{3}(?!\\d))`, 'g');
  const findWhat = options.findWhat.replace(separators, '');
  if (!/\d{4}/.test(findWhat)) return null;
  const isMatch = textMatcher(Object.assign(options.clone(), { findWhat }));
  return (text) => isMatch(text.replace(separators, ''));
}

/** All places in a cell's text that have what is searched for. */
export function soughtPattern(options: kwe_CFindOptions): RegExp {
  const { findWhat, isMatchCase, isWholeCell, isWholeWord, areNumbersWhole } = options;
  if (isWholeCell) return /^.*/gsu;
  const { pattern } = new SoughtText(findWhat);
  const flags = isMatchCase ? 'gu' : 'giu';
  if (!isWholeWord && !areNumbersWhole) return new SoughtPattern(pattern, flags);
  return new WordPattern(pattern, flags, isWholeWord ? wholeWordsIn : wholeNumbersIn);
}
