// The equation model, as others reach it through the namespace KweMath.

export { CMathAmp as MathAmp, CMathText as MathTextElement } from './characters/CMathText.ts';
export { CMathContent as MathContent } from './content/CMathContent.ts';
export { CBorderBox as BorderBox, CBox as Box, CPhantom as Phantom } from './elements/boxes.ts';
export { CAccent as Accent, CBar as Bar, CGroupCharacter as GroupCharacter } from './elements/characters.ts';
export { CDelimiter as Delimiter } from './elements/delimiters.ts';
export { CFraction as Fraction } from './elements/fractions.ts';
export { CLimit as Limit, CMathFunc as MathFunc } from './elements/limits.ts';
export { CEqArray as EqArray, CMathMatrix as Matrix } from './elements/matrices.ts';
export { CNary as Nary } from './elements/nary.ts';
export { CRadical as Radical } from './elements/radicals.ts';
export { CDegree as Degree, CDegreeSubSup as DegreeSubSup } from './elements/scripts.ts';
export { ParaMath } from './ParaMath.ts';
