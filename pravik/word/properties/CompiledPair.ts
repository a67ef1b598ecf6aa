import type { CParaPr } from './CParaPr.ts';
import type { CTextPr } from './CTextPr.ts';

/** Formatting with everything set: what a paragraph, its text, or a style comes to. */
export interface CompiledPair {
  ParaPr: CParaPr;
  TextPr: CTextPr;
}
