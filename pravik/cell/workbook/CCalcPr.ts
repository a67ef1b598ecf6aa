import { CalculationMode, ReferenceMode } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import {
  historyitem_Workbook_CalcPr_calcMode,
  historyitem_Workbook_CalcPr_iterate,
  historyitem_Workbook_CalcPr_iterateCount,
  historyitem_Workbook_CalcPr_iterateDelta,
  historyitem_Workbook_CalcPr_refMode,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { setR1C1Mode } from '../../common/base/globals.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { kwe_CCalcSettings } from './kwe_CCalcSettings.ts';
import type { Workbook } from './Workbook.ts';

export const c_oKweCalcMode = CalculationMode;

/** How a workbook is calculated. What its file doesn't say is null. */
const absent = {
  calcId: null as number | null,
  calcMode: null as number | null,
  fullCalcOnLoad: null as boolean | null,
  refMode: null as number | null,
  iterate: null as boolean | null,
  iterateCount: null as number | null,
  iterateDelta: null as number | null,
  fullPrecision: null as boolean | null,
  calcCompleted: null as boolean | null,
  calcOnSave: null as boolean | null,
  concurrentCalc: null as boolean | null,
  concurrentManualCount: null as number | null,
  forceFullCalc: null as boolean | null,
};
type Fields = typeof absent;
type Accessors = {
  [Name in keyof Fields as `get${Capitalize<Name>}`]: () => Fields[Name];
} & {
  [Name in keyof Fields as `set${Capitalize<Name>}`]: (value: Fields[Name]) => void;
};

export interface CCalcPr extends Fields, Accessors {}

export class CCalcPr {
  /** What files say besides. */
  kept?: KeptItems | undefined;

  constructor() {
    Object.assign(this, absent);
  }

  clone(): CCalcPr {
    return Object.assign(new CCalcPr(), this);
  }

  /** Formulas wait until somebody asks for their results. */
  get isManual(): boolean {
    return this.calcMode === c_oKweCalcMode.manual;
  }

  /** Tables of trials wait for that, and all else follows each change. */
  get isWithoutTables(): boolean {
    return this.calcMode === c_oKweCalcMode.autoNoTable;
  }

  /** Takes over what somebody has chosen for formulas that go round in circles. */
  updateCalcProperties(oCalcSettings: kwe_CCalcSettings, oWbModel: Workbook): void {
    record(oWbModel, 'iterate', oCalcSettings.kwe_getIterativeCalc());
    record(oWbModel, 'iterateCount', oCalcSettings.kwe_getMaxIterations());
    record(oWbModel, 'iterateDelta', oCalcSettings.kwe_getMaxChange());
  }
}

for (const name of Object.keys(absent) as (keyof Fields)[]) {
  const upper = name[0]!.toUpperCase() + name.slice(1);
  Object.defineProperties(CCalcPr.prototype, {
    [`get${upper}`]: {
      value(this: CCalcPr) {
        return this[name];
      },
    },
    [`set${upper}`]: {
      value(this: CCalcPr, value: never) {
        this[name] = value;
      },
    },
  });
}

const recorded = {
  iterate: historyitem_Workbook_CalcPr_iterate,
  iterateCount: historyitem_Workbook_CalcPr_iterateCount,
  iterateDelta: historyitem_Workbook_CalcPr_iterateDelta,
  calcMode: historyitem_Workbook_CalcPr_calcMode,
  refMode: historyitem_Workbook_CalcPr_refMode,
} as const;

/** Changes a property, as a part of the step that is open. */
function record<Name extends keyof typeof recorded>(workbook: Workbook, name: Name, value: Fields[Name]): void {
  const { calcPr } = workbook;
  const before: Fields[Name] = calcPr[name];
  Object.assign(calcPr, { [name]: value });
  const ws = workbook.getActiveWs();
  if (before === value || !ws || !sheetHistory().Is_On()) return;
  const range = new Range(0, 0, ws.getColsCount(), ws.getRowsCount());
  const data = new UndoRedoData_FromTo(before, value);
  sheetHistory().Add(g_oUndoRedoWorkbook, recorded[name], ws.getId(), range, data);
}

/** Lets formulas wait until somebody asks for their results, or follow each change at once. */
export const setCalcMode = (workbook: Workbook, mode: number): void => record(workbook, 'calcMode', mode);

/** Shows references with numbers in place of letters. */
export function setReferenceMode(workbook: Workbook, isR1C1: boolean): void {
  record(workbook, 'refMode', ReferenceMode[isR1C1 ? 'R1C1' : 'A1']);
  followReferenceMode(workbook);
}

/** From here on, references are shown as the workbook has it. */
export const followReferenceMode = ({ calcPr }: Workbook): void => setR1C1Mode(calcPr.refMode === ReferenceMode.R1C1);

for (const [name, item] of Object.entries(recorded))
  g_oUndoRedoWorkbook.register(item, (workbook: Workbook, { from, to }: UndoRedoData_FromTo, isUndo) => {
    Object.assign(workbook.calcPr, { [name]: isUndo ? from : to });
    if (name === 'refMode') followReferenceMode(workbook);
  });
