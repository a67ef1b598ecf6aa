/*
 * Looks up which kind of fraction a linear sign or a LaTeX command makes; what isn't in the table
 * gives undefined, so callers choose their own fallback.
 */
import {
  BAR_FRACTION,
  LINEAR_FRACTION,
  NO_BAR_FRACTION,
  SKEWED_FRACTION,
} from '../../../common/base/codes/equations.ts';

/**
 * Binomials count as fractions without a bar; the table says nothing of their parentheses.
 */
const types: ReadonlyMap<string, number> = new Map([
  ['/', BAR_FRACTION],
  ['⁄', SKEWED_FRACTION],
  ['⊘', BAR_FRACTION],
  ['∕', LINEAR_FRACTION],
  ['\\ldiv', LINEAR_FRACTION],
  ['¦', NO_BAR_FRACTION],
  ['⒞', NO_BAR_FRACTION],
  ['\\binom', NO_BAR_FRACTION],
  ['\\dbinom', NO_BAR_FRACTION],
  ['\\tbinom', NO_BAR_FRACTION],
  ['\\sfrac', SKEWED_FRACTION],
  ['\\frac', BAR_FRACTION],
  ['\\cfrac', BAR_FRACTION],
]);

/** The kind of fraction that a sign or command makes. */
export const GetFractionType = (operator: string): number | undefined => types.get(operator);
