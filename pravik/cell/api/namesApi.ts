import { methodsOf } from '../../common/base/methods.ts';
import { toKeptReferences, toShownReferences } from '../base/referenceStyle.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import {
  checkDefName,
  editDefinesNames,
  getDefinedNamesWB,
  type kwe_CCheckDefName,
  removeDefName,
} from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Names for cells and values. Formulas are given and taken as people type them. */
export const namesApi = methodsOf<kwe_spreadsheet_api>()({
  /** The names of `c_oKweGetDefinedNamesList`, sorted. */
  kwe_getDefinedNames(type: number): kwe_CDefName[] {
    const names = this.workbook ? getDefinedNamesWB(this.workbook, type) : [];
    return names.map(({ Name, Ref, LocalSheetId }) => {
      const formula = this.countFromActiveCell(Ref, 1);
      const shown = formulaEngine.show?.(formula, this.workbook!) ?? formula;
      return new kwe_CDefName(Name, toShownReferences(shown, this.activePlace), LocalSheetId);
    });
  },
  /** References without a "$" are kept as the first cell of a sheet sees them, and shown and typed as the active one does. */
  countFromActiveCell(formula: string, direction: 1 | -1): string {
    const { row, col } = this.activePlace;
    return shiftReferences(formula, row * direction, col * direction, true);
  },
  /** Whether a new name can be given for a sheet, or for the workbook. */
  kwe_checkDefinedName(name: string, scope: number | null): kwe_CCheckDefName {
    return checkDefName(this.workbook!, name, scope);
  },
  /** The formula that a new name has at first: the selected cells. */
  kwe_getSelectedReference(): string {
    const { sheet, namedRange } = this.view;
    if (!sheet) return '';
    return toShownReferences(`${quoted(sheet.getName())}!${namedRange.getAbsName()}`, this.activePlace);
  },
  /** Whether a name can stand for a typed text. */
  kwe_isNameFormula(text: string): boolean {
    const typed = toKeptReferences(text.replace(/^=/, '').trim(), this.activePlace);
    return typed !== '' && typeof (formulaEngine.read?.(typed) ?? typed) === 'string';
  },
  /** Makes a name, or changes one. False where its formula can't be read, or the name can't be given. */
  kwe_editDefinedName(old: kwe_CDefName | null, next: kwe_CDefName): boolean {
    const { workbook } = this;
    if (!workbook || !this.canEdit()) return false;
    const typed = toKeptReferences(next.Ref.replace(/^=/, '').trim(), this.activePlace);
    const formula = formulaEngine.read?.(typed) ?? typed;
    if (typeof formula !== 'string') return false;
    const kept = this.countFromActiveCell(formula, -1);
    let isDone = false;
    this.view.edit(() => {
      const linked = new kwe_CDefName(next.Name, workbook.takeLinks(kept), next.LocalSheetId);
      isDone = editDefinesNames(workbook, old, linked) !== null;
    });
    return isDone;
  },
  kwe_removeDefinedName(name: kwe_CDefName): void {
    const { workbook } = this;
    if (workbook && this.canEdit()) this.view.edit(() => void removeDefName(workbook, name));
  },
});
