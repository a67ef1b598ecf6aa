import { named } from '#pravik/common/base/named.ts';

/** The code of a field: text, and the fields within it with what they showed last. */
export type FieldCode = readonly (string | { readonly code: FieldCode; readonly shown: string })[];

/** A text as one word of a code. */
export const quoted = (text: string): string => `"${text.replace(/["\\]/g, '\\$&')}"`;

/** What a formula consists of: a sign or a function stands before its parts. */
type Term =
  | { readonly kind: 'text' | 'number' | 'name' | 'cells'; readonly value: string }
  | { readonly kind: 'call'; readonly value: string; readonly parts: readonly Term[] };

/** What a formula may ask of its surroundings. */
export interface Surroundings {
  /** The table that the formula stands in. */
  readonly table?: string | undefined;
  /** What parts the arguments of functions. */
  readonly separator: string;
  /** The code of what a name stands for; nothing for an unknown one. */
  readonly find: (name: string) => FieldCode | undefined;
}

/** Words stand for signs, too. */
const signs: Readonly<Record<string, string>> = named({
  ...{ ADD: '+', SUB: '-', MUL: '*', DIV: '/', POW: '^', EQ: '=', NEQ: '<>', LEQ: '<=', GEQ: '>=', L: '<', G: '>' },
  ...{ '==': '=', '!=': '<>', '&': 'AND', '!': 'NOT', PHD: '%' },
});
/** Signs between two parts, those that bind least first. */
const levels = [['OR'], ['AND'], ['=', '<>', '<=', '>=', '<', '>'], ['+', '-'], ['*', '/'], ['^', 'ROUND']] as const;
const functions: Readonly<Record<string, string>> = named({
  ...{ SUM: 'SUM', MEAN: 'AVERAGE', AVERAGE: 'AVERAGE', PRODUCT: 'PRODUCT', MIN: 'MIN', MAX: 'MAX', COUNT: 'COUNT' },
  ...{ ABS: 'ABS', SIGN: 'SIGN', ROUND: 'ROUND' },
});
const comparisons: readonly string[] = levels[2];

const token =
  /\s*(?:"((?:[^"\\]|\\.)*)"|\[([^\]]*)\]|<((?:[^<>.:]*\.)?[A-Z]+\d+(?::(?:[^<>.:]*\.)?[A-Z]+\d+)?)>|(\d+(?:[.,]\d*)?|[.,]\d+)|([\p{L}_][\p{L}\p{M}\d_.]*)|(==|!=|<=|>=|[-+*/^()|<>=!&{}]))/uy;

/** Formulas that nobody can write for other programs. */
class Untold extends Error {}
const untold = (): never => {
  throw new Untold();
};

class Reader {
  private readonly tokens: { readonly kind: 'sign' | 'text' | 'number' | 'name' | 'cells'; readonly value: string }[] =
    [];
  private at = 0;

  constructor(text: string) {
    token.lastIndex = 0;
    const end = text.trimEnd().length;
    while (token.lastIndex < end) {
      const found = token.exec(text) ?? untold();
      const [, quote, column, cells, number, word, sign] = found;
      const known = signs[(word ?? sign ?? '').toUpperCase()] ?? sign;
      if (quote !== undefined) this.tokens.push({ kind: 'text', value: quote.replace(/\\(.)/g, '$1') });
      else if (cells !== undefined) this.tokens.push({ kind: 'cells', value: cells });
      else if (number !== undefined) this.tokens.push({ kind: 'number', value: number });
      else if (known !== undefined) this.tokens.push({ kind: 'sign', value: known });
      else if (column !== undefined) this.tokens.push({ kind: 'name', value: column });
      else if (/^(and|or|not)$/i.test(word!) || functions[word!.toUpperCase()])
        this.tokens.push({ kind: 'sign', value: word!.toUpperCase() });
      else this.tokens.push({ kind: 'name', value: word! });
    }
  }

  whole(): Term {
    const term = this.binary(0);
    return this.at < this.tokens.length ? untold() : term;
  }

  private take(...expected: readonly string[]): string | undefined {
    const next = this.tokens[this.at];
    if (next?.kind !== 'sign' || !expected.includes(next.value)) return undefined;
    this.at++;
    return next.value;
  }

  private binary(level: number): Term {
    const here = levels[level];
    if (!here) return this.single();
    let left = this.binary(level + 1);
    for (let sign = this.take(...here); sign; sign = this.take(...here))
      left = { kind: 'call', value: sign, parts: [left, this.binary(level + 1)] };
    return left;
  }

  private single(): Term {
    const next = this.tokens[this.at++] ?? untold();
    let term: Term;
    if (next.kind !== 'sign') term = { kind: next.kind, value: next.value };
    else if (next.value === '(' || next.value === '{') {
      term = { kind: 'call', value: '(', parts: [this.binary(0)] };
      if (!this.take(next.value === '(' ? ')' : '}')) untold();
    } else if (next.value === '-' || next.value === 'NOT')
      term = { kind: 'call', value: next.value, parts: [this.single()] };
    else if (functions[next.value]) term = { kind: 'call', value: next.value, parts: this.list() };
    else return untold();
    return this.take('%') ? { kind: 'call', value: '%', parts: [term] } : term;
  }

  /** What a function is given, in brackets or without any. */
  private list(): Term[] {
    const isInBrackets = this.take('(') !== undefined;
    const parts: Term[] = [];
    do parts.push(isInBrackets ? this.binary(0) : this.single());
    while (this.take('|'));
    if (isInBrackets && !this.take(')')) untold();
    return parts;
  }
}

const join = (codes: readonly FieldCode[], between: string): FieldCode =>
  codes.flatMap((code, index) => (index > 0 ? [between, ...code] : code));

function numberCode(term: Term, around: Surroundings): FieldCode {
  switch (term.kind) {
    case 'text':
      return untold();
    case 'number': {
      // A fraction reads the same in every country.
      const [whole = '', fraction = ''] = term.value.split(/[.,]/);
      return [fraction ? `(${Number(whole + fraction)}/1${'0'.repeat(fraction.length)})` : whole];
    }
    case 'name':
      return around.find(term.value) ?? untold();
    case 'cells': {
      const cells = term.value.split(':').map((cell) => {
        const dot = cell.lastIndexOf('.');
        return dot < 0 || cell.slice(0, dot) === around.table ? cell.slice(dot + 1) : untold();
      });
      return around.table === undefined ? untold() : [cells.join(':')];
    }
  }
  const parts = term.parts.map((part) => numberCode(part, around));
  const { value: sign } = term;
  if (sign === '(') return ['(', ...parts[0]!, ')'];
  if (sign === '%') return [...parts[0]!, '%'];
  if (sign === '-' && parts.length === 1) return ['-', ...parts[0]!];
  const name = functions[sign] ?? (/^[A-Z]/.test(sign) ? sign : undefined);
  if (!name) return join(parts, ` ${sign} `);
  return [`${name}(`, ...join(parts, around.separator), ')'];
}

/** One side of a comparison. */
const sideCode = (term: Term, around: Surroundings): FieldCode => {
  if (term.kind === 'text') return [quoted(term.value)];
  if (term.kind === 'number' || term.kind === 'name') return numberCode(term, around);
  return [{ code: ['= ', ...numberCode(term, around)], shown: '' }];
};

/** Nothing where the formula is beyond what the field can say. */
function told(formula: string, write: (term: Term) => FieldCode): FieldCode | undefined {
  const [, space, text = ''] = /^(?:(\w+):(?!\/))?(.*)$/s.exec(formula)!;
  if (space !== undefined && space !== 'ooow') return undefined;
  try {
    return write(new Reader(text).whole());
  } catch (error) {
    if (error instanceof Untold) return undefined;
    throw error;
  }
}

/** The code of a field that calculates the same. */
export const calculation = (formula: string, around: Surroundings): FieldCode | undefined =>
  told(formula, (term) => ['= ', ...numberCode(term, around)]);

/** The code of a field that shows one text or another. */
export function choice(
  condition: string,
  [yes, no]: readonly [yes: string, no: string],
  around: Surroundings,
): FieldCode | undefined {
  return told(condition, (whole) => {
    let term = whole;
    let texts = [yes, no];
    while (term.kind === 'call' && (term.value === '(' || term.value === 'NOT')) {
      if (term.value === 'NOT') texts = texts.reverse();
      term = term.parts[0]!;
    }
    const parts = term.kind === 'call' && comparisons.includes(term.value) ? term.parts : [term];
    const sides = parts.map((part) => sideCode(part, around));
    const sign = parts.length > 1 ? term.value : '<>';
    return ['IF ', ...join([...sides, ['0']].slice(0, 2), ` ${sign} `), ` ${texts.map(quoted).join(' ')}`];
  });
}
