import { MathLiterals } from './literals/MathLiterals.ts';
import { type Token, Tokenizer } from './Tokenizer.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';

const { lBrackets, rBrackets, lrBrackets, operator, subSup, arrayMatrix, matrix } = MathLiterals;

/** The brackets that come with a matrix, by the name of its environment or command; most have none. */
export const matrixBrackets: Readonly<Record<string, string>> = {
  cases: '{',
  pmatrix: '()',
  bmatrix: '[]',
  Bmatrix: '{}',
  vmatrix: '|',
  Vmatrix: '‖',
  '⒨': '()',
  '⒩': '‖',
};

/** Words and signs behind which a group holds the rows of a matrix or an array. */
export const matrixCommands: ReadonlySet<string | undefined> = new Set([
  ...['matrix', 'substack', 'pmatrix', 'bmatrix', 'Bmatrix', 'vmatrix', 'Vmatrix', 'eqarray'].map(
    (name) => `\\${name}`,
  ),
  ...'■⒨⒩█',
]);

const environmentName = /^\\(?:begin|end)\{(\w+\*?)\}$/u;

/** The name of the environment that the token begins or ends. */
export const environmentOf = (token: Token): string | undefined => environmentName.exec(token.data ?? '')?.[1];

export function readLaTeXTokens(text: string | MathTextAndStyles): Token[] {
  const tokenizer = new Tokenizer(true);
  tokenizer.Init(text);
  const tokens: Token[] = [];
  while (tokenizer.IsHasMoreTokens()) tokens.push(tokenizer.GetNextToken());
  return tokens;
}

type LevelKind = 'group' | 'left' | 'environment';

/** A group that is open, with the plain brackets that are open in it. */
interface Level {
  readonly kind: LevelKind | undefined;
  readonly at: number;
  readonly open: number[];
  /** How many of them are no lines. */
  count: number;
}

function kindOf({ data }: Token): [LevelKind, isOpening: boolean] | undefined {
  if (data === '{' || data === '\\array{') return ['group', true];
  if (data === '}') return ['group', false];
  if (data === '\\left') return ['left', true];
  if (data === '\\right') return ['left', false];
  if (data?.startsWith('\\begin{')) return ['environment', true];
  return data?.startsWith('\\end{') ? ['environment', false] : undefined;
}

function isOpeningLine(before: Token | undefined): boolean {
  if (!before) return true;
  const openings = [operator.id, subSup.id, lBrackets.id, arrayMatrix.id, matrix.id, '&', '{', '\\middle'];
  return openings.includes(before.class!);
}

/** Finds for each group, "\left", environment and plain bracket where it closes; −1 where there is none. */
export function matchGroups(tokens: readonly Token[]): Int32Array {
  const partners = new Int32Array(tokens.length).fill(-1);
  const levels: Level[] = [{ kind: undefined, at: -1, open: [], count: 0 }];
  const opened: Record<LevelKind, number> = { group: 0, left: 0, environment: 0 };
  /** The token before the current one, spaces aside. */
  let before: Token | undefined;
  for (let i = 0; i < tokens.length; i++) {
    const token = tokens[i]!;
    const { data } = token;
    const level = levels.at(-1)!;
    if (token.isText) {
      if (data !== '\\ ') before = token;
      continue;
    }
    const [kind, isOpening] = kindOf(token) ?? [];
    if (kind && isOpening) {
      levels.push({ kind, at: i, open: [], count: 0 });
      opened[kind]++;
    } else if (kind && (kind === 'left' ? level.kind === kind : opened[kind] > 0)) {
      // What is still open inside stays open.
      let closed = levels.pop()!;
      opened[closed.kind!]--;
      while (closed.kind !== kind) {
        closed = levels.pop()!;
        opened[closed.kind!]--;
      }
      partners[closed.at] = i;
    } else if (token.class === lBrackets.id) {
      level.open.push(i);
      level.count++;
    } else if (token.class === rBrackets.id && level.count > 0) {
      let open = level.open.pop()!;
      while (tokens[open]!.class !== lBrackets.id) open = level.open.pop()!;
      level.count--;
      partners[open] = i;
    } else if (token.class === lrBrackets.id) {
      const open = level.open.at(-1);
      const isClosing = open !== undefined && tokens[open]!.data === data && open < i - 1 && !isOpeningLine(before);
      if (isClosing) partners[level.open.pop()!] = i;
      else level.open.push(i);
    }
    // The sign behind these words is their look.
    if (data === '\\left' || data === '\\right' || data === '\\middle') {
      while (tokens[i + 1]?.data === ' ') i++;
      i++;
    }
    if (data !== ' ') before = token;
  }
  return partners;
}
