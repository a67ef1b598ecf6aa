import { ControlKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ScriptLimits } from '../../common/scripts/Interpreter.ts';
import { ScriptOutput } from '../../common/scripts/ScriptOutput.ts';
import type { ScriptResult } from '../../common/scripts/scriptsApi.ts';
import { changeControl, controlsOf } from '../controls/SheetControl.ts';
import { fileFunctions } from '../customFunctions/fileFunctions.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Scripts change no workbook: nothing of theirs has to be undone. */
export const scriptsApi = methodsOf<kwe_spreadsheet_api>()({
  /** Runs a script; gives the value of its last expression. Formulas can call the functions that it adds. */
  async runScript(source: string, limits: ScriptLimits = {}): Promise<ScriptResult> {
    const { output, refusals, tell } = new ScriptOutput();
    const { interpret, loadInterpreter, ScriptError } = await import('../../common/scripts/Interpreter.ts');
    const [module, { makeApi }] = await Promise.all([loadInterpreter(), import('../builder/index.ts')]);
    const { workbook } = this;
    if (!workbook) return { error: 'No workbook is open.', output };
    const api = makeApi();
    let value: unknown;
    try {
      value = interpret(module, source, api, limits, tell);
    } catch (error) {
      const line = error instanceof ScriptError ? error.line : null;
      return { error: error instanceof Error ? error.message : String(error), line, output };
    }
    if (api.hasFunctions) {
      // Those of the file stay, once somebody has allowed them.
      const known = (workbook.customFunctions && fileFunctions(workbook)?.macrosArray) ?? [];
      await this.runFunctions({ macrosArray: [...known, { value: source }] });
    }
    return { value, output, refusals };
  },

  /** The macro of the one selected drawing or push button: its id, or null. Undefined where no single one is selected. */
  kwe_getMacroOfDrawing(): string | null | undefined {
    const { controller, selectedControl } = this.view.objectRender;
    if (selectedControl) return selectedControl.kind === ControlKind.Button ? selectedControl.values.macro : undefined;
    const [drawing, ...others] = controller.getSelectedArray();
    return drawing && !others.length ? drawing.getMacroOwnOrGroup() : undefined;
  },
  /** A click runs the macro from now on; without an id, it runs none. */
  assignMacrosToCurrentDrawing(guid: string | null): void {
    const { controller, selectedControl } = this.view.objectRender;
    if (!selectedControl) {
      controller.assignMacrosToCurrentDrawing(guid);
      return;
    }
    const { worksheet, index } = selectedControl;
    this.changeControls(() => {
      changeControl(selectedControl, { macro: guid });
      return controlsOf(worksheet)[index]!;
    });
  },
});
