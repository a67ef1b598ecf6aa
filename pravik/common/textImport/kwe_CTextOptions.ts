import { utf8 } from './codePages.ts';

/** How a text becomes rows and columns. */
export class kwe_CTextOptions {
  codePage = utf8;
  /** Each of these signs ends a column. */
  delimiters = ',';
  /** Several of them in a row end one column only. */
  isMerging = false;
  /** Texts within this sign may hold the others; empty for none. */
  qualifier = '"';
  /** How the text writes numbers; empty for as the person does. */
  decimal = '';
  group = '';
  /** The number of the culture by which dates are read. */
  culture = 0;

  constructor(known: Partial<kwe_CTextOptions> = {}) {
    Object.assign(this, known);
  }

  kwe_getCodePage(): number {
    return this.codePage;
  }
  kwe_getTextQualifier(): string {
    return this.qualifier;
  }
}
