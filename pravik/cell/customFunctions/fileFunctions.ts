import { c_oSerWorkbookTypes } from '../../common/base/codes/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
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
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function readList(given: unknown): FunctionList | null {
  const list = typeof given === 'string' ? parse(given) : given;
  const entries = isObject(list) ? (list as Partial<FunctionList>).macrosArray : null;
  return Array.isArray(entries) ? { macrosArray: entries.filter(isObject) } : null;
}

const isMacros = ({ item }: { readonly item: number }): boolean => item === c_oSerWorkbookTypes.JsaProject;

function macrosOf(workbook: Workbook): MacroData {
  const bytes = keptOf(workbook).find(isMacros)?.bytes;
  const data = bytes && parse(new TextDecoder().decode(bytes));
  return isObject(data) ? data : {};
}

/** The functions that came with a workbook. */
export const fileFunctions = (workbook: Workbook): FunctionList | null => readList(macrosOf(workbook).customFunctions);

/** Puts functions into a workbook, as a part of the step that is open. */
export function setFileFunctions(workbook: Workbook, list: FunctionList): void {
  const data = { macrosArray: [], current: -1, ...macrosOf(workbook), customFunctions: list };
  const bytes = new TextEncoder().encode(JSON.stringify(data));
  const others = keptOf(workbook).filter((one) => !isMacros(one));
  changeKept(workbook, [...others, { item: c_oSerWorkbookTypes.JsaProject, bytes }]);
}

/** The functions of a file together with those of the program. Where two have the same name, the file's counts. */
export function mergeCustomFunctions(file: FunctionList | null, given: unknown): FunctionList | null {
  const own = readList(given);
  if (!file || !own) return file ?? own;
  const named = file.macrosArray.filter(({ name }) => name);
  const names = new Set(named.map(({ name }) => name));
  return { macrosArray: [...named, ...own.macrosArray.filter(({ name }) => name && !names.has(name))] };
}
