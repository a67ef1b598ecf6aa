/*
 * Checks one selector by walking its tokens once, from left to right. `isSelector` does the walk
 * and hands each pseudo-class with arguments to the check that the `functions` table holds for it.
 * Those checks may call `isSelector` again for nested selectors, so the recursion is as deep as
 * the tokens nest. Blanks matter throughout: a token's `spaced` flag tells `a b` from a name that
 * must touch the sign before it.
 */
import { splitAtCommas, type Token, tokenize } from './tokens.ts';

const words = (text: string) => new Set(text.trim().split(/\s+/));

const pseudoClasses = words(`
  active any-link autofill checked default defined disabled empty enabled first-child first-of-type focus focus-visible
  focus-within fullscreen hover in-range indeterminate invalid last-child last-of-type link modal only-child only-of-type
  open optional out-of-range placeholder-shown popover-open read-only read-write required root scope target user-invalid
  user-valid valid visited -webkit-any-link -webkit-autofill
`);

const pseudoElements = words(`
  after backdrop before details-content file-selector-button first-letter first-line marker placeholder selection
`);

/** Pseudo-elements that may be written with one colon. */
const oldPseudoElements = words('after before first-letter first-line');

/** Pseudo-classes with arguments, and what their arguments must be. */
const functions = new Map<string, (args: readonly Token[]) => boolean>([
  ['is', isSelectorList],
  ['where', isSelectorList],
  ['not', isSelectorList],
  ['has', (args) => splitAtCommas(args).every((part) => isSelector(part, true))],
  ['nth-child', isPositionOfSelector],
  ['nth-last-child', isPositionOfSelector],
  ['nth-of-type', isPosition],
  ['nth-last-of-type', isPosition],
  ['dir', (args) => args.length === 1 && args[0]!.kind === 'ident'],
  ['lang', (args) => splitAtCommas(args).every((part) => /^[is]$/.test(outline(part)))],
]);

/** True for one selector (no list) that a widget's style sheet may count on. */
export function isSupportedSelector(text: string): boolean {
  const tokens = tokenize(text);
  return tokens !== null && isSelector(tokens);
}

function isSelectorList(tokens: readonly Token[]): boolean {
  // `every` is true for no parts at all, so refusing `:not()` relies on `splitAtCommas` giving one
  // empty part. The arrow function matters too: passed directly, `isSelector` would take the index
  // of the part as `relative`.
  return splitAtCommas(tokens).every((part) => isSelector(part));
}

/** A relative selector, as `:has()` takes it, may begin with a combinator. */
function isSelector(tokens: readonly Token[], relative = false): boolean {
  // True while a compound is still due: at the start and after a combinator. So the empty text, `a
  // >` and `a > > b` all fail.
  let expectsMore = true;
  for (let i = 0; i < tokens.length; i++) {
    const token = tokens[i]!;
    // Empty for other kinds, so that a string holding `>` is not taken for a combinator.
    const char = token.kind === 'delim' ? token.value : '';
    if (char === '>' || char === '+' || char === '~') {
      if (expectsMore && !(relative && i === 0)) return false;
      expectsMore = true;
      continue;
    }
    if (token.kind === 'ident' || char === '*') {
      // A type name or `*` must open its compound. `ul li` passes because the blank before `li`
      // starts a new one, while `.a*` does not.
      if (!expectsMore && !token.spaced) return false;
    } else if (token.kind === 'block') {
      // `[d^="e" i]` has the outline `i^=si`, which fits; `[a=]` has `i=`, which lacks a value.
      if (token.value !== '[' || !/^i(?:[~|^$*]?=[is]i?)?$/.test(outline(token.args))) return false;
    } else if (char === '.' || char === ':') {
      // The name is consumed here together with its sign, so the loop goes on behind it.
      const name = tokens[++i];
      if (!name || name.spaced) return false;
      const isLast = i === tokens.length - 1;
      if (char === '.') {
        if (name.kind !== 'ident') return false;
      } else if (name.kind === 'delim') {
        // Here `i` stands on the second colon, so exactly one token may follow: `a::before` passes
        // and `a::before b` does not.
        return name.value === ':' && i === tokens.length - 2 && isNameOf(pseudoElements, tokens[i + 1]!);
      } else if (!isPseudoClass(name) && !(isLast && isNameOf(oldPseudoElements, name))) {
        return false;
      }
    } else if (token.kind !== 'hash' && char !== '&') {
      return false;
    }
    expectsMore = false;
  }
  return !expectsMore;
}

function isPseudoClass(token: Token): boolean {
  if (token.kind === 'func') return functions.get(token.value)?.(token.args) ?? false;
  return isNameOf(pseudoClasses, token);
}

function isNameOf(names: ReadonlySet<string>, token: Token): boolean {
  return token.kind === 'ident' && !token.spaced && names.has(token.value.toLowerCase());
}

/** The kinds of the tokens as one short text: `i` a name, `s` a string, punctuation as it stands. */
function outline(tokens: readonly Token[]): string {
  // Kinds without a sign become `?`, which none of the patterns accept.
  const signs: Partial<Record<Token['kind'], string>> = { ident: 'i', string: 's' };
  return tokens.map((token) => (token.kind === 'delim' ? token.value : (signs[token.kind] ?? '?'))).join('');
}

/** The `2n + 1` notation. */
function isPosition(tokens: readonly Token[]): boolean {
  // Joining the values again makes it irrelevant where the tokenizer cut `2n+1`; a run of blanks
  // shrinks to one.
  const text = tokens.map((token) => (token.spaced ? ' ' : '') + token.value).join('');
  return /^(?:even|odd|[+-]?\d+|[+-]?\d*n(?: ?[+-] ?\d+)?)$/i.test(text.trim());
}

function isPositionOfSelector(tokens: readonly Token[]): boolean {
  const of = tokens.findIndex((token) => token.kind === 'ident' && token.value.toLowerCase() === 'of');
  if (of < 0) return isPosition(tokens);
  // `2n + 1 of .a` is split into `2n + 1` and `.a`. With nothing before `of` the position is empty
  // and fails.
  return isPosition(tokens.slice(0, of)) && isSelectorList(tokens.slice(of + 1));
}
