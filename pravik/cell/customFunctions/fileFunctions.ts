import { c_oSerWorkbookTypes } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { parseMacros } from '../../common/macros/macroList.ts';
import { changeKept } from '../belongings/followers.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** A script that adds functions, as files and programs give it. */
export interface FunctionScript {
  readonly guid?: string;
  readonly name?: string;
  readonly value?: string;
}
export interface FunctionList {
  readonly macrosArray: readonly FunctionScript[];
}
interface MacroData {
  readonly customFunctions?: unknown;
  readonly macrosArray?: unknown;
  readonly current?: unknown;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;
const isScript = (value: unknown): value is FunctionScript =>
  isObject(value) && ['string', 'undefined'].includes(typeof (value as FunctionScript).value);

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** A list of functions, as an object or as text; null for anything else. */
export function readFunctions(given: unknown): FunctionList | null {
  const list = typeof given === 'string' ? parse(given) : given;
  const entries = isObject(list) ? (list as Partial<FunctionList>).macrosArray : null;
  return Array.isArray(entries) ? { macrosArray: entries.filter(isScript) } : null;
}

const isMacros = ({ item }: { readonly item: number }): boolean => item === c_oSerWorkbookTypes.JsaProject;

/** What a workbook has of scripts; null where nobody can read it. */
function macrosOf(workbook: Workbook): MacroData | null {
  const bytes = keptOf(workbook).find(isMacros)?.bytes;
  const data = bytes ? parse(new TextDecoder().decode(bytes)) : {};
  return isObject(data) ? data : null;
}

/** The functions that came with a workbook. */
export const fileFunctions = (workbook: Workbook): FunctionList | null =>
  readFunctions(macrosOf(workbook)?.customFunctions);

/** The macros that a workbook carries along, as text. */
export function getFileMacros(workbook: Workbook): string {
  const { customFunctions, ...macros } = macrosOf(workbook) ?? {};
  return macros.macrosArray ? JSON.stringify(macros) : '';
}

/** Puts macros into a workbook, as a part of the step that is open. Its functions stay. */
export function setFileMacros(workbook: Workbook, text: string): void {
  const customFunctions = macrosOf(workbook)?.customFunctions;
  writeScripts(workbook, { ...parseMacros(text), ...(customFunctions !== undefined && { customFunctions }) });
}

/** Puts functions into a workbook, as a part of the step that is open. */
export function setFileFunctions(workbook: Workbook, list: FunctionList): void {
  const macros = macrosOf(workbook);
  // What can't be read stays as it is.
  if (macros) writeScripts(workbook, { macrosArray: [], current: -1, ...macros, customFunctions: list });
}

function writeScripts(workbook: Workbook, data: MacroData): void {
  const bytes = new TextEncoder().encode(JSON.stringify(data));
  const others = keptOf(workbook).filter((one) => !isMacros(one));
  changeKept(workbook, [...others, { item: c_oSerWorkbookTypes.JsaProject, bytes }]);
}
