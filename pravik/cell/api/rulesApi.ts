import { ECfType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { g_R1C1Mode } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { kindOfFormat, type NumberKind } from '../../common/textImport/readEntry.ts';
import { cornerOf, type Range } from '../base/Range.ts';
import { getSqRefString } from '../base/rangeCache.ts';
import { keptFor, shownFor, toKeptReferences, toShownReferences } from '../base/referenceStyle.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import type { CConditionalFormattingRule } from '../rules/CConditionalFormattingRule.ts';
import {
  addRule,
  changeRule,
  chooseRuleRanges,
  clearRules,
  removeRule,
  setStop,
  swapRules,
} from '../rules/editRules.ts';
import { type RuleRequest, requestOfRule, ruleOfRequest, ruleValue } from '../rules/ruleRequest.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** A rule in the list of them all. */
export interface ListedRule {
  /** No other rule of the sheet has the same. */
  readonly priority: number;
  /** A member of `ECfType`. */
  readonly type: number | null;
  readonly cells: string;
  readonly values: readonly string[];
  readonly isStopping: boolean;
  /** How people would choose it; null where they can't. */
  readonly request: RuleRequest | null;
}

/** What cells hold, as their first number says: a heading may stand above it. */
function kindOfNumbers(sheet: Worksheet, ranges: readonly Range[]): NumberKind {
  for (const { r1, c1, r2, c2 } of ranges) {
    const kind = sheet
      .getRange3(r1, c1, r2, c2)
      ._foreachNoEmpty((cell) => (cell.getNumberValue() === null ? null : kindOfFormat(cell.getNumFormatStr())));
    if (kind) return kind;
  }
  const { row, col } = cornerOf(ranges);
  return kindOfFormat(sheet.getCell3(row, col).getNumFormatStr());
}

/** Rules that format cells by what they hold. */
export const rulesApi = methodsOf<kwe_spreadsheet_api>()({
  /** The rules of the sheet, the strongest first. */
  kwe_getRules(): ListedRule[] {
    const { sheet } = this.view;
    if (!sheet) return [];
    return readConditionalFormats(sheet).map((rule) => {
      const { priority, type, ranges, text, formulas, stopIfTrue } = rule;
      const first = cornerOf(ranges);
      const inWords = (formula: string): string => formulaEngine.show?.(formula) ?? formula;
      return {
        priority,
        type,
        cells: g_R1C1Mode
          ? toShownReferences(ranges.map((range) => range.getAbsName()).join(' '), first)
          : getSqRefString(ranges),
        values: text ? [text] : formulas.map((formula) => toShownReferences(inWords(formula), first)),
        isStopping: stopIfTrue === true,
        request: requestOfRule(
          rule,
          (formula) => shownFor(inWords(formula), first, this.activePlace),
          type === ECfType.cellIs ? kindOfNumbers(sheet, ranges) : 'number',
        ),
      };
    });
  },
  /** Whether a rule can compare with a typed value. */
  kwe_isRuleValue(typed: string): boolean {
    return ruleValue(typed, (formula) => toKeptReferences(formula, this.activePlace)) !== null;
  },
  /** Whether a typed formula is one that never holds, as it names what there isn't: a rule would not say so. */
  kwe_isMeaningless(typed: string): boolean {
    const { workbook } = this;
    const text = typed.trim();
    if (!workbook || !text.startsWith('=')) return false;
    const formula = ruleValue(text, (words) => toKeptReferences(words, this.activePlace));
    return formula !== null && formulaEngine.isMeaningless?.(formula, workbook) === true;
  },
  /** Lets a rule hold for the selected cells. */
  kwe_addRule(request: RuleRequest): void {
    this.changeSheet((sheet) => {
      const { ranges } = sheet.selectionRange;
      addRule(sheet, ranges, this.ruleFor(sheet, ranges, request));
    });
  },
  ruleFor(
    sheet: Worksheet,
    ranges: readonly Range[],
    request: RuleRequest,
    known: CConditionalFormattingRule | null = null,
  ): CConditionalFormattingRule {
    const first = cornerOf(ranges);
    const name = sheet.getCell3(first.row, first.col).bbox.getName();
    const keep = (formula: string): string => keptFor(formula, first, this.activePlace);
    return ruleOfRequest(sheet.workbook, request, name, keep, known, kindOfNumbers(sheet, ranges));
  },
  /** Gives a rule of the list other settings. Others may have changed the order meanwhile, or removed it. */
  kwe_changeRule(listed: ListedRule, request: RuleRequest): void {
    const isSame = ({ type, values }: ListedRule): boolean =>
      type === listed.type && values.join() === listed.values.join();
    const alike = this.kwe_getRules().filter(isSame);
    const now = alike.find(({ priority }) => priority === listed.priority) ?? alike[0];
    this.changeSheet((sheet) => {
      const known = readConditionalFormats(sheet).find(({ priority }) => priority === now?.priority);
      if (known) changeRule(sheet, known, this.ruleFor(sheet, known.ranges, request, known));
    });
  },
  kwe_removeRule(priority: number): void {
    this.changeSheet((sheet) => removeRule(sheet, priority));
  },
  kwe_swapRules(first: number, second: number): void {
    this.changeSheet((sheet) => swapRules(sheet, first, second));
  },
  /** Lets a rule hold for other cells; false where the text names none. */
  kwe_setRuleCells(priority: number, text: string): boolean {
    const parts = text.split(/[,;\s]+/).filter(Boolean);
    const ranges = parts.flatMap((part) => this.ownRange(part) ?? []);
    if (ranges.length === 0 || ranges.length < parts.length) return false;
    this.changeSheet((sheet) => chooseRuleRanges(sheet, priority, ranges));
    return true;
  },
  kwe_setRuleStop(priority: number, isStopping: boolean): void {
    this.changeSheet((sheet) => setStop(sheet, priority, isStopping));
  },
  /** Takes the rules of the selected cells away, or of the whole sheet. */
  kwe_clearRules(isWholeSheet: boolean): void {
    this.changeSheet((sheet) =>
      clearRules(sheet, isWholeSheet ? [sheet.getWholeRange().bbox] : sheet.selectionRange.ranges),
    );
  },
});
