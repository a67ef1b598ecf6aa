import type { CParaPr } from './paragraph/CParaPr.ts';
import type { CTextPr } from './text/CTextPr.ts';

/** Formatting with everything set: what a paragraph, its text, or a style comes to. */
export interface CompiledPair {
  ParaPr: CParaPr;
  TextPr: CTextPr;
}
