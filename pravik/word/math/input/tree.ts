import type { Token } from './Tokenizer.ts';
import type { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';

// The tree that both parsers make of an equation's text, and that the builder turns into elements. An empty place is a
// record without fields; a sequence is a list.

export const Struc = {
  char: 1,
  other: 2,
  minus: 3,
  frac: 4,
  bracket_block: 5,
  nary: 6,
  accent: 7,
  sub_sub: 8,
  group_character: 9,
  horizontal: 10,
  limit: 11,
  func: 12,
  func_lim: 13,
  pre_script: 14,
  radical: 15,
  box: 16,
  rect: 17,
  matrix: 18,
  array: 19,
  phantom: 20,
} as const;

export type Style = MathTextAdditionalData;
export type Styles = Style | Style[];

/** An empty place of a structure. */
export interface EmptyPlace {
  readonly type?: undefined;
}

/** What stands in one place of a structure. */
export type Content = MathNode | EmptyPlace | string | Content[];

export interface TextNode {
  type: typeof Struc.char | typeof Struc.other;
  value: string;
  style?: Styles;
  /** The number written directly behind a word that carries a script. */
  nASCII?: string;
}

export interface MinusNode {
  type: typeof Struc.minus;
  value: Content;
  style?: Style;
}

export interface FractionNode {
  type: typeof Struc.frac;
  up: Content;
  down: Content;
  fracType: number;
  style?: Style;
}

export interface BracketStyle {
  startStyle?: Style;
  endStyle?: Style;
  middle?: Style | Style[];
}

export interface BracketNode {
  type: typeof Struc.bracket_block;
  left: string;
  right: string;
  value: Content;
  counter: number;
  /** What stands between the sections; a vertical line where it isn't given. */
  separator?: string;
  style?: BracketStyle;
}

export interface NaryNode {
  type: typeof Struc.nary;
  value: string;
  up?: Content;
  down?: Content;
  third?: Content;
  thirdStyle?: Style;
  /** The limits stand above and below whatever the operator's habit. */
  isLimits?: boolean;
  style?: Style;
}

export interface AccentNode {
  type: typeof Struc.accent;
  base?: Content;
  value: string | Token;
  style?: Style;
}

export interface ScriptNode {
  type: typeof Struc.sub_sub;
  value: Content;
  up?: Content;
  down?: Content;
  style?: Style;
}

export interface PreScriptNode {
  type: typeof Struc.pre_script;
  value?: Content;
  up?: Content;
  down?: Content;
  style?: Style;
}

export interface GroupCharacterNode {
  type: typeof Struc.group_character;
  hBrack: Token;
  value?: Content;
  up?: Content;
  down?: Content;
  isBelow: number | undefined;
  style?: Style;
}

export interface HorizontalNode {
  type: typeof Struc.horizontal;
  hBrack: Content;
  value: Content;
  VJUSTType: number;
  style?: Style;
}

export interface LimitNode {
  type: typeof Struc.limit;
  base: Content;
  value: Content;
  isBelow: number;
  style?: Style;
}

export interface FunctionNode {
  type: typeof Struc.func;
  value: Content;
  third?: Content;
  style?: Style;
}

export interface FunctionLimitNode {
  type: typeof Struc.func_lim;
  value: TextNode;
  up?: Content;
  down?: Content;
  third?: Content;
  isBelow?: number;
  style?: Style;
}

export interface RadicalNode {
  type: typeof Struc.radical;
  value?: Content;
  index?: Content;
  style?: Style;
}

export interface BoxNode {
  type: typeof Struc.box | typeof Struc.rect;
  value: Content;
  style?: Style;
}

export interface PhantomNode {
  type: typeof Struc.phantom;
  /** Its sign says what of the content shows and counts. */
  sign: string;
  value: Content;
  style?: Style;
}

export interface MatrixStyle {
  head: Style;
  /** By row: the style of the separator that ends it. */
  cols: Record<number, Style>;
  /** By row: the styles of the separators in it. */
  rows: Record<number, Record<number, Style>>;
}

/** A row that holds no cells at all can be an empty place. */
export type MatrixRow = Content[] | EmptyPlace;

export interface MatrixNode {
  type: typeof Struc.matrix | typeof Struc.array;
  value: MatrixRow[];
  /** The brackets around a LaTeX matrix. */
  strMatrixType?: string;
  style: MatrixStyle;
}

export type MathNode =
  | TextNode
  | MinusNode
  | FractionNode
  | BracketNode
  | NaryNode
  | AccentNode
  | ScriptNode
  | PreScriptNode
  | GroupCharacterNode
  | HorizontalNode
  | LimitNode
  | FunctionNode
  | FunctionLimitNode
  | RadicalNode
  | BoxNode
  | PhantomNode
  | MatrixNode;

export interface EquationTree {
  type: 'UnicodeEquation' | 'LaTeXEquation';
  body: Content;
}

export const isNode = (content: Content | undefined): content is MathNode =>
  typeof content === 'object' && !Array.isArray(content) && content.type !== undefined;

export const isEmptyPlace = (content: Content | undefined): boolean =>
  content === undefined || (typeof content === 'object' && !Array.isArray(content) && content.type === undefined);

/** The content of one place: a single node stands for itself, nothing is an empty place. */
export function GetContentOfLiteral(list: Content[]): Content {
  return list.length === 1 ? list[0]! : list.length ? list : {};
}

/** Fills every row to the length of the longest. */
export function evenRows(rows: MatrixRow[]): MatrixRow[] {
  const columns = rows.reduce((most, row) => (Array.isArray(row) ? Math.max(most, row.length) : most), 0);
  for (const row of rows) {
    if (!Array.isArray(row)) continue;
    while (row.length < columns) row.push({});
  }
  return rows;
}

/** The fields that are set. */
export const given = <T extends object>(fields: T): { [K in keyof T]?: Exclude<T[K], undefined> } =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as never;

/** Adds a list to a list, however long it is. */
export function append<T>(list: T[], items: readonly T[]): void {
  for (const item of items) list.push(item);
}
