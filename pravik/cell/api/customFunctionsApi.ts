import { methodsOf } from '../../common/base/methods.ts';
import { type FunctionList, fileFunctions, readFunctions, setFileFunctions } from '../customFunctions/fileFunctions.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Functions of one's own, which come with a workbook or from the program around. */
export const customFunctionsApi = methodsOf<kwe_spreadsheet_api>()({
  /** The names of the scripts that came with the workbook. None of them runs before somebody allows it. */
  kwe_getFileFunctions(): string[] {
    const scripts = (this.workbook && fileFunctions(this.workbook))?.macrosArray ?? [];
    return scripts.flatMap(({ name, value }) => (value ? (name ?? '') : []));
  },
  /** The scripts of the workbook's functions, as text. */
  kwe_getCustomFunctions(): string {
    return JSON.stringify((this.workbook && fileFunctions(this.workbook)) ?? { macrosArray: [] });
  },
  /** Lets formulas call the functions that came with the workbook. */
  async kwe_allowFileFunctions(): Promise<void> {
    const { workbook } = this;
    const list = workbook && fileFunctions(workbook);
    if (list) await this.runFunctions(list);
  },
  /** Keeps functions with the workbook, in the place of those that it has, and lets formulas call them. */
  async SetCustomFunctions(functions: string | object): Promise<void> {
    const { workbook } = this;
    const list = readFunctions(functions);
    if (!workbook || !list || !this.canEdit()) return;
    if (JSON.stringify(list) !== this.kwe_getCustomFunctions()) this.edit(() => setFileFunctions(workbook, list));
    await this.runFunctions(list);
  },
  async runFunctions(list: FunctionList): Promise<void> {
    const { workbook } = this;
    const { CCustomFunctionEngine } = await import('../customFunctions/CCustomFunctionEngine.ts');
    if (!workbook || workbook !== this.workbook) return;
    workbook.customFunctions ??= new CCustomFunctionEngine(
      workbook,
      () => this.view.refresh(),
      (name) => this.sendEvent('kwe_onRemoveCustomFunction', name),
    );
    await workbook.customFunctions.set(list);
  },
});
