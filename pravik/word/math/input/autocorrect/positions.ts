import type { LexerLiterals } from '../literals/LexerLiterals.ts';
import { arrTokensCheckerList, MathLiterals } from '../literals/MathLiterals.ts';
import { isMathRun, type MathArgument, type MathRun } from '../model.ts';
import { g_AutoCorrectMathsList } from './lists.ts';

const literals = MathLiterals;

/** Every class, and those that matter while an equation is typed. */
export const TokenSearch_Everything: readonly LexerLiterals[] = [...arrTokensCheckerList].reverse();
export const TokenSearch_All: readonly LexerLiterals[] = [
  ...[literals.special, literals.subSup, literals.divide, literals.radical, literals.box, literals.rect],
  ...[literals.matrix, literals.of, literals.specialBrac, literals.lrBrackets, literals.lBrackets],
  ...[literals.rBrackets, literals.nary, literals.hbrack, literals.accent, literals.invisible, literals.space],
  ...[literals.operator, literals.phantom],
];

/** The answers so far, by the list that was asked: the vocabulary never changes. */
const knownTypes = new WeakMap<readonly LexerLiterals[], Map<string, number | false>>();

/** The class of the list that holds the character. */
export function GetTokenType(symbol: string, classes: readonly LexerLiterals[]): number | false {
  if (symbol === '') return false;
  let types = knownTypes.get(classes);
  if (!types) knownTypes.set(classes, (types = new Map()));
  let type = types.get(symbol);
  if (type === undefined) {
    const literal = classes.find((candidate) => candidate.GetToken(false, [symbol]) === symbol);
    types.set(symbol, (type = literal ? literal.id : false));
  }
  return type;
}

/** The place of one character in an argument. */
export class PositionIsCMathContent {
  readonly position: [item: number, character: number];
  private readonly type: number | undefined;
  private readonly run: MathRun | undefined;

  constructor(item: number, character: number, type: number | undefined, run: MathRun | undefined) {
    this.position = [item, character];
    this.type = type;
    this.run = run;
  }

  static at(content: MathArgument, item: number, character: number): PositionIsCMathContent {
    const run = content.Content[item];
    return new PositionIsCMathContent(item, character, undefined, isMathRun(run) ? run : undefined);
  }

  GetMathPos(): number {
    return this.position[0];
  }

  GetPosition(): number {
    return this.position[1];
  }

  GetType(): number | false {
    return this.type ?? GetTokenType(this.GetText(), TokenSearch_Everything);
  }

  GetText(): string {
    const value = this.run?.Content[this.position[1]]?.value;
    return value === undefined || value === null ? '' : String.fromCodePoint(value);
  }

  GetCopy(): PositionIsCMathContent {
    return new PositionIsCMathContent(...this.position, this.type, this.run);
  }

  moved(by: number): PositionIsCMathContent {
    return new PositionIsCMathContent(this.position[0], this.position[1] + by, undefined, this.run);
  }

  IncreasePosition(): PositionIsCMathContent {
    return this.moved(1);
  }

  DecreasePosition(): PositionIsCMathContent {
    return this.moved(-1);
  }

  IncreasePositionToCurPos(content: MathArgument): PositionIsCMathContent {
    return cursorOf(content);
  }

  /** Negative when this is before the other. */
  compare(other: PositionIsCMathContent): number {
    return this.position[0] - other.position[0] || this.position[1] - other.position[1];
  }

  IsEqualPosition(other: PositionIsCMathContent | undefined | false): boolean {
    return !!other && this.compare(other) === 0;
  }

  IsBetween(start: PositionIsCMathContent, end: PositionIsCMathContent): boolean {
    return this.compare(start) > 0 && this.compare(end) < 0;
  }
}

/** The cursor of an argument as a position. */
export function cursorOf(content: MathArgument): PositionIsCMathContent {
  const at = Math.max(0, Math.min(content.CurPos, content.Content.length - 1));
  const item = content.Content[at];
  return PositionIsCMathContent.at(content, at, isMathRun(item) ? item.State.ContentPos : 1);
}

const textAt = (run: MathRun, index: number): string => String.fromCodePoint(run.Content[index]!.value ?? 0);

export const longestFunctionName = (): number =>
  g_AutoCorrectMathsList.AutoCorrectMathFuncs.reduce((longest, name) => Math.max(longest, name.length), 0);

/** A character with the indexes of its item and of itself. */
export type PlacedCharacter = readonly [symbol: string, item: number, character: number];

/** The longest function name that ends the characters, with the place of its start. */
export function IsFunctionNameToken(
  characters: readonly PlacedCharacter[],
  content?: MathArgument,
): [PositionIsCMathContent, string] | false {
  const names = g_AutoCorrectMathsList.AutoCorrectMathFuncs;
  const longest = longestFunctionName();
  let suffix = '';
  let found: [PositionIsCMathContent, string] | false = false;
  for (let i = characters.length - 1; i >= 0 && suffix.length < longest; i--) {
    const [symbol, item, character] = characters[i]!;
    suffix = symbol + suffix;
    if (!names.includes(suffix)) continue;
    const run = content?.Content[item];
    const position = new PositionIsCMathContent(item, character, literals.func.id, isMathRun(run) ? run : undefined);
    found = [position, suffix];
  }
  return found;
}

/** The significant characters before the cursor, in the order of the text. */
export function GetInfo(content: MathArgument, classes: readonly LexerLiterals[]): PositionIsCMathContent[] {
  const positions: PositionIsCMathContent[] = [];
  const last = Math.min(content.CurPos, content.Content.length - 1);
  for (let item = 0; item <= last; item++) {
    const run = content.Content[item];
    if (!isMathRun(run)) continue;
    const end = item === content.CurPos ? Math.min(run.State.ContentPos, run.Content.length) : run.Content.length;
    for (let i = 0; i < end; i++) {
      const type = GetTokenType(textAt(run, i), classes);
      if (type !== false) positions.push(new PositionIsCMathContent(item, i, type, run));
    }
  }
  return positions;
}

/** The significant characters of one run, and the names of functions in it. */
export function GetInfoFromParaRun(
  item: number,
  run: MathRun,
  classes: readonly LexerLiterals[],
): PositionIsCMathContent[] {
  const positions: PositionIsCMathContent[] = [];
  const read: PlacedCharacter[] = [];
  for (let i = 0; i < run.Content.length; i++) {
    const symbol = textAt(run, i);
    read.push([symbol, item, i]);
    const name = IsFunctionNameToken(read);
    const type = name ? literals.func.id : GetTokenType(symbol, classes);
    const at = name ? name[0].GetPosition() : i;
    if (type !== false) positions.push(new PositionIsCMathContent(item, at, type, run));
  }
  return positions;
}

/** The same for all runs of an argument, by the index of the item. */
export function GetInfoAboutCMathContent(
  content: MathArgument,
  classes: readonly LexerLiterals[],
): (PositionIsCMathContent[] | undefined)[] {
  return content.Content.map((item, i) =>
    isMathRun(item) && item.Content.length ? GetInfoFromParaRun(i, item, classes) : undefined,
  );
}
