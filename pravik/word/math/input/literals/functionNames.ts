/** Names of functions, written without a backslash in Unicode text and with one in LaTeX. */
export const functionNames: readonly string[] = [
  ...['sin', 'cos', 'tan', 'cot', 'sec', 'csc', 'arcsin', 'arccos', 'arctan', 'arccot', 'arcsec', 'arccsc'],
  ...['sinh', 'cosh', 'tanh', 'coth', 'sech', 'csch', 'arcsinh', 'arccosh', 'arctanh', 'arccoth', 'arcsech', 'arccsch'],
  ...['asin', 'acos', 'atan', 'acot', 'asec', 'acsc', 'asinh', 'acosh', 'atanh', 'acoth', 'asech', 'acsch'],
  ...['arg', 'def', 'deg', 'dim', 'erf', 'erfc', 'exp', 'gcd', 'hom', 'ker', 'lg', 'ln', 'log', 'mod', 'Pr'],
  ...['sgn', 'tg', 'ctg', 'arctg', 'arcctg', 'rank', 'tr'],
];

/** Names that carry a limit below them. */
export const limitFunctions: readonly string[] = ['det', 'inf', 'lim', 'liminf', 'limsup', 'max', 'min', 'sup'];

const names = new Set([...functionNames, ...limitFunctions]);
const longest = Math.max(...[...names].map((name) => name.length));

export const isFunctionName = (text: string): boolean => text.length <= longest && names.has(text);

export const isLimitFunction = (text: string): boolean => limitFunctions.includes(text);
