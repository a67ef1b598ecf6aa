import { EDataValidationType as Type } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { kindOfFormat, type NumberKind, readEntry } from '../../common/textImport/readEntry.ts';
import { cornerOf } from '../base/Range.ts';
import { keptFor, shownFor, toKeptReferences } from '../base/referenceStyle.ts';
import { hasAddresses } from '../external/linkTexts.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { writtenAs } from '../tables/columnFilters.ts';
import { listFor } from '../validation/checkEntry.ts';
import { CDataValidation, setValidation, validationAt } from '../validation/DataValidation.ts';
import { argumentSeparator } from '../view/formulaHelp/formulaParts.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What cells allow, as people see it. */
export interface ValidationSettings {
  /** Members of `EDataValidationType` and `EDataValidationOperator`. */
  readonly type: number;
  readonly operator: number;
  /** Values, or formulas behind "=". Of a list, all its values with commas between them. */
  readonly first: string;
  readonly second: string;
  readonly allowBlank: boolean;
  readonly hasListButton: boolean;
  readonly promptTitle: string;
  readonly prompt: string;
  /** A member of `EDataValidationErrorStyle`; null where any entry is accepted. */
  readonly errorStyle: number | null;
  readonly errorTitle: string;
  readonly error: string;
}

const literal = /^"((?:[^"]|"")*)"$/s;

/** Puts a formula into the words of another cell. */
type Translate = (formula: string) => string;

function shownLimit(type: number, formula: string | null, kind: NumberKind, show: Translate): string {
  if (!formula) return '';
  const text = literal.exec(formula)?.[1];
  if (text !== undefined && type === Type.List) return text.replaceAll('""', '"');
  const number = Number(formula);
  if (!Number.isFinite(number)) return `=${show(formulaEngine.show?.(formula) ?? formula)}`;
  return writtenAs(kind, number);
}

/** A typed limit as it is stored; null for what can't be read. */
function storedLimit(type: number, typed: string, kind: NumberKind, keep: Translate): string | null {
  const text = typed.trim();
  if (text.startsWith('=')) {
    const kept = keep(text.slice(1));
    const formula = formulaEngine.read?.(kept) ?? kept;
    return typeof formula === 'string' && !hasAddresses(formula) ? formula : null;
  }
  if (type === Type.List) {
    // Where numbers have a comma, many put semicolons between the values.
    const hasCommas = text.includes(',') || argumentSeparator() === ',';
    const values = hasCommas ? text : text.replaceAll(';', ',');
    return values ? `"${values.replaceAll('"', '""')}"` : null;
  }
  const number = readEntry(text, kind)?.value;
  return number === undefined ? null : String(number);
}

/** What may be typed into cells. */
export const validationApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_getValidation(): ValidationSettings {
    const { sheet, activeCell } = this.view;
    const known = sheet && validationAt(sheet, activeCell.r1, activeCell.c1);
    const { type, operator, errorStyle, ...own } = known ?? new CDataValidation();
    const kind = this.kindOfLimits(type);
    const show: Translate = (formula) => shownFor(formula, cornerOf(own.ranges), this.activePlace);
    return {
      type,
      operator,
      errorStyle: !known || known.showErrorMessage ? errorStyle : null,
      first: shownLimit(type, own.formula1, kind, show),
      second: shownLimit(type, own.formula2, kind, show),
      allowBlank: own.allowBlank !== false,
      hasListButton: !own.showDropDown,
      promptTitle: own.promptTitle ?? '',
      prompt: own.prompt ?? '',
      errorTitle: own.errorTitle ?? '',
      error: own.error ?? '',
    };
  },
  /** What limits are written as. Times are those of the cell: among those of a race, "1:30" are no hours. */
  kindOfLimits(type: number): NumberKind {
    if (type !== Type.Time) return type === Type.Date ? 'date' : 'number';
    const { sheet, activeCell } = this.view;
    const format = sheet?.getCell3(activeCell.r1, activeCell.c1).getNumFormatStr();
    return format && kindOfFormat(format) === 'race' ? 'race' : 'time';
  },
  /** Whether a limit can be read: a value that fits the type, or a formula. */
  kwe_isValidationLimit(type: number, typed: string): boolean {
    const keep: Translate = (formula) => toKeptReferences(formula, this.activePlace);
    return storedLimit(type, typed, this.kindOfLimits(type), keep) !== null;
  },
  /** Whether values with semicolons between them have commas, as in "0,2 l;0,4 l": files know only commas between values. */
  kwe_hasCommasInValues(typed: string): boolean {
    const isList = argumentSeparator() === ';' && !typed.trim().startsWith('=');
    return isList && typed.includes(';') && typed.includes(',');
  },
  /** Lets the selected cells allow something, or all cells with the settings that the active one has. */
  kwe_setValidation(settings: ValidationSettings, isForAllAlike: boolean): void {
    this.changeSheet((sheet) => {
      const { type, operator, errorStyle, allowBlank } = settings;
      const { r1, c1 } = this.view.activeCell;
      const known = validationAt(sheet, r1, c1) ?? new CDataValidation();
      const ranges = isForAllAlike && known.ranges.length ? known.ranges : sheet.selectionRange.ranges;
      const kind = this.kindOfLimits(type);
      const keep: Translate = (formula) => keptFor(formula, cornerOf(ranges), this.activePlace);
      const hasMessage = settings.prompt !== '' || settings.promptTitle !== '';
      const next = Object.assign(known.withRanges([]), {
        type,
        operator,
        errorStyle: errorStyle ?? known.errorStyle,
        allowBlank,
        formula1: type === Type.None ? null : storedLimit(type, settings.first, kind, keep),
        formula2: settings.second ? storedLimit(type, settings.second, kind, keep) : null,
        showDropDown: settings.hasListButton ? null : true,
        showInputMessage: hasMessage,
        promptTitle: settings.promptTitle || null,
        prompt: settings.prompt || null,
        showErrorMessage: errorStyle !== null,
        errorTitle: settings.errorTitle || null,
        error: settings.error || null,
      });
      const isNothing = type === Type.None && !hasMessage;
      setValidation(sheet, ranges, isNothing ? null : next);
    });
  },
  /** The values that the active cell can be chosen from. */
  kwe_getList(): string[] {
    const { sheet, activeCell } = this.view;
    const { r1, c1 } = activeCell;
    const validation = sheet && validationAt(sheet, r1, c1);
    return validation ? listFor(sheet, r1, c1, validation) : [];
  },
  kwe_chooseFromList(value: string): void {
    this.view.type(this.view.activeCell, value);
  },
  onInvalidEntry({ errorStyle, errorTitle, error }: CDataValidation, proceed: (() => void) | null): void {
    this.sendEvent('kwe_onInvalidEntry', { errorStyle, title: errorTitle ?? '', text: error ?? '' }, proceed);
  },
  onListMenu(x: number, y: number): void {
    this.sendEvent('kwe_onShowList', x, y);
  },
});
