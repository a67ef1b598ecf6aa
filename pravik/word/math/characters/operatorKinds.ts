// Which characters are operators, and of what kind: the room around them and the places where a line may break hang on it.

export const OperatorKind = { Sign: 0, Mult: 1, Equal: 2, Default: 3 } as const;
export type OperatorKind = (typeof OperatorKind)[keyof typeof OperatorKind];

type Span = readonly [first: number, last: number];

const isWithin = (code: number, spans: readonly Span[]): boolean =>
  spans.some(([first, last]) => code >= first && code <= last);

const codesOf = (signs: string): ReadonlySet<number> => new Set([...signs].map((sign) => sign.codePointAt(0)!));

const signs = codesOf('+-±∓−∔∸∪∩∨∧⊎⊓⊔⊕⊖⊞⊟⊻⊼⊽⋎⋏⋒⋓∖');
const products = codesOf('*×÷·∗∘∙⋅⊗⊘⊙⊚⊛⊠⊡⋆⋇⋉⋊⋋⋌≀');
const relations = codesOf('=<>:≔∣∤∥∦⊢⊣⊥⊦⊧⊨⊩⊪⊫⟵⟶⟷⟸⟹⟺⟼⟽⟾⩴⩵⩽⩾⪅⪆⪇⪈⪯⪰');
const relationSpans: readonly Span[] = [
  [0x2190, 0x21ff],
  [0x2208, 0x220d],
  [0x221d, 0x221d],
  [0x2234, 0x2237],
  [0x2239, 0x228b],
  [0x228f, 0x2292],
  [0x22b0, 0x22b8],
  [0x22c8, 0x22c8],
  [0x22cd, 0x22cd],
  [0x22d0, 0x22d1],
  [0x22d4, 0x22ed],
];

export function getOperatorKind(code: number): OperatorKind {
  if (signs.has(code)) return OperatorKind.Sign;
  if (products.has(code)) return OperatorKind.Mult;
  return relations.has(code) || isWithin(code, relationSpans) ? OperatorKind.Equal : OperatorKind.Default;
}

export const isOperator = (code: number): boolean => getOperatorKind(code) !== OperatorKind.Default;

const openings = codesOf('([{⟦⟨⟪⌈⌊⟮〖');
const separators = codesOf(',;');

/** What follows it stands at the beginning, as behind a bracket: a sign there has no left side. */
export const isOpening = (code: number): boolean => openings.has(code);
export const isSeparator = (code: number): boolean => separators.has(code);

const specialSpans: readonly Span[] = [
  [0x2190, 0x21e9],
  [0x21f4, 0x22ff],
  [0x2701, 0x299a],
  [0x29f4, 0x2aff],
];
const usualSigns = codesOf('⦁⫡⫱');

/** Signs that come from the mathematics font, whatever font their run has. */
export const isSpecialOperator = (code: number): boolean => isWithin(code, specialSpans) && !usualSigns.has(code);
