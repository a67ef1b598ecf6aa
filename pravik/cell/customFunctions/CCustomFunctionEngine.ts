import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { putScalar, readCell } from '../calculation/cellScalars.ts';
import type { Evaluator } from '../calculation/Evaluator.ts';
import { addFunctions, functionOf, localNameOf, many, removeFunctions } from '../calculation/functionTable.ts';
import {
  errorOf,
  errors,
  Failure,
  FormulaError,
  fail,
  isMatrix,
  type Matrix,
  Reference,
  type Scalar,
  toBoolean,
  toNumber,
  toText,
  Underway,
  type Value,
} from '../calculation/values.ts';
import { errorNameOf } from '../sheet/cells/errorTexts.ts';
import type { FunctionHelp } from '../view/formulaHelp/functionHelp.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { AsyncFormulasManager, type WaitingCell } from './AsyncFormulasManager.ts';
import { type DescribedParameter, describeFunctions, type FunctionDescription } from './describeFunctions.ts';
import { FunctionSandbox } from './FunctionSandbox.ts';
import type { FunctionList } from './fileFunctions.ts';
import type { ScriptValue } from './sandboxMessages.ts';

interface CustomFunction {
  readonly params: readonly DescribedParameter[];
  readonly description: FunctionDescription | null;
}

const isList = (type: string): boolean => type.endsWith(']');

/** The parameters of a function in its order, with what is said of them. */
function _getParamsInfo(names: readonly string[], params: readonly DescribedParameter[]): DescribedParameter[] {
  return names.map((name) => {
    const plain = name.replace('...', '');
    const known = params.find((one) => one.name === plain);
    return { isOptional: name !== plain, ...known, name, type: known?.type || 'any' };
  });
}

const plainValue = (value: Scalar): ScriptValue => (value instanceof FormulaError ? value.text : value);

/** A value of a script as a cell can hold it. */
function toScalar(value: unknown, type: string): Scalar {
  if (value === null || value === undefined || typeof value === 'object' || typeof value === 'function')
    return fail('value');
  if (typeof value === 'string' && errorNameOf(value)) throw new Failure(errorOf(value));
  if (typeof value === 'number' && !Number.isFinite(value)) return fail('num');
  const scalar = typeof value === 'bigint' || typeof value === 'symbol' ? fail('value') : (value as Scalar);
  if (type.startsWith('number')) return toNumber(scalar);
  if (type.startsWith('string')) return toText(scalar);
  return type.startsWith('bool') ? toBoolean(scalar) : scalar;
}

/** The result of a script. A list without others in it is one row. */
export function toResult(value: unknown, type: string): Value {
  try {
    if (!Array.isArray(value)) return toScalar(value, type);
    const rows = value.some(Array.isArray) ? value : [value];
    const matrix = rows.map((row: unknown) => (Array.isArray(row) ? row : [row]).map((one) => toScalar(one, type)));
    return matrix.length > 0 && matrix[0]!.length > 0 ? matrix : errors.value;
  } catch (error) {
    if (error instanceof Failure) return error.error;
    throw error;
  }
}

/** The functions of one's own that formulas of a workbook can call. Their answers come later; until then cells keep their values. */
export class CCustomFunctionEngine {
  private readonly functions = new Map<string, CustomFunction>();
  private sandbox = new FunctionSandbox();
  private answers: AsyncFormulasManager;

  constructor(
    private readonly wb: Workbook,
    private readonly onResults: () => void,
    private readonly onRemoved: (name: string) => void,
  ) {
    this.answers = new AsyncFormulasManager(wb, onResults);
  }

  /** Runs scripts, and lets formulas call the functions that they add. Those of earlier scripts go. */
  async set({ macrosArray }: FunctionList): Promise<void> {
    const gone = new Set(this.functions.keys());
    this.sandbox.end();
    this.sandbox = new FunctionSandbox();
    this.answers = new AsyncFormulasManager(this.wb, this.onResults);
    for (const { value } of macrosArray) {
      if (!value) continue;
      const { added = [] } = await this.sandbox.run(value);
      const descriptions = describeFunctions(value);
      for (const { name, parameters } of added) {
        // A function that everybody knows goes on meaning the same.
        if (functionOf(name) && !this.functions.has(name)) continue;
        const description = descriptions.get(name) ?? null;
        const params = _getParamsInfo(parameters, description?.params ?? []);
        removeFunctions([name]);
        this.functions.set(name, { params, description });
        this.register(name);
        gone.delete(name);
      }
    }
    for (const name of gone) this.remove(name);
    this.renew();
  }

  /** Lets formulas no longer know a function. Answers whether they did. */
  remove(sName: string): boolean {
    const name = sName.toUpperCase();
    if (!this.functions.has(name)) return false;
    const cells = this.callersOf([name]);
    this.functions.delete(name);
    removeFunctions([name]);
    // A formula that nobody can work out keeps its value: from now on, that is this error.
    for (const { ws, nRow, nCol } of cells) ws._getCell(nRow, nCol, (cell) => putScalar(cell, errors.name));
    this.answers.renew(cells);
    this.onRemoved(name);
    return true;
  }

  private register(name: string): void {
    const { params, description } = this.functions.get(name)!;
    const last = params.findLastIndex(({ isOptional }) => !isOptional);
    const hasRest = params.at(-1)?.name.startsWith('...') ?? false;
    addFunctions({
      [name]: {
        least: last + 1,
        most: hasRest ? many : params.length,
        givesMany: isList(description?.returns ?? ''),
        takesOne: (place) => {
          const { type = 'any' } = params[place] ?? params.at(-1) ?? {};
          return type !== 'any' && !isList(type);
        },
        localNames: description?.localNames,
        values: (evaluator, given) => this.call(name, evaluator, given),
      },
    });
  }

  /** The functions with what people read about them. */
  get helps(): FunctionHelp[] {
    const language = g_oDefaultCultureInfo.Name.slice(0, 2);
    return Array.from(this.functions, ([name, { params, description }]) => ({
      name: localNameOf(name, language),
      group: 'custom',
      args: params.map((one) => (one.isOptional ? `[${one.name}]` : one.name)),
      text: description?.text ?? '',
    }));
  }

  private call(name: string, evaluator: Evaluator, given: readonly (Value | undefined)[]): Value {
    const { params, description } = this.functions.get(name)!;
    // More than the function names are the last ones again; what it names and isn't given has its usual value.
    const count = Math.max(given.length, params.length);
    const args = Array.from({ length: count }, (_, place) =>
      argumentFor(evaluator, given[place], params[place] ?? params.at(-1)!),
    );
    const key = `${name}${JSON.stringify(args)}`;
    const known = this.answers.getResult(key);
    if (known !== undefined) return known;
    const { ws, row, col } = evaluator;
    this.answers.addPromise(key, { ws, nRow: row, nCol: col }, async () => {
      const { value, hasFailed } = await this.sandbox.call(name, args);
      return hasFailed ? errors.value : toResult(value, description?.returns ?? '');
    });
    if (readCell(ws, row, col) === null) return fail('busy');
    throw new Underway(name);
  }

  /** Asks all functions again: they may look at the time, or draw lots. */
  renew(): void {
    this.answers.renew(this.callersOf([...this.functions.keys()]));
  }

  private callersOf(names: readonly string[]): WaitingCell[] {
    const cells: WaitingCell[] = [];
    for (const ws of this.wb.aWorksheets)
      ws.forEachFormula((_formula, cell) => {
        const text = cell.getFormula().toUpperCase();
        if (names.some((name) => text.includes(`${name}(`))) cells.push({ ws, nRow: cell.nRow, nCol: cell.nCol });
      });
    return cells;
  }

  /** From here on, formulas know the functions no longer. */
  end(): void {
    removeFunctions([...this.functions.keys()]);
    this.functions.clear();
    this.sandbox.end();
  }
}

/** A value of a formula as a script takes it. */
function argumentFor(evaluator: Evaluator, value: Value | undefined, param: DescribedParameter): unknown {
  const { type, defaultValue } = param;
  if (value === undefined) return defaultValue;
  const isMany = isMatrix(value) || (value instanceof Reference && !value.range.isOneCell());
  if (isList(type) || (type === 'any' && isMany)) {
    const matrix: Matrix = evaluator.matrix(value);
    return matrix.map((row) => row.map(plainValue));
  }
  const scalar = evaluator.scalar(value);
  if (scalar instanceof FormulaError) throw new Failure(scalar);
  if (type === 'number') return toNumber(scalar);
  if (type === 'string') return toText(scalar);
  return type.startsWith('bool') ? toBoolean(scalar) : scalar;
}
