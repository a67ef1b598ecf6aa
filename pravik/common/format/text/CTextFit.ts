import { text_fit_No } from '../../base/codes/binary/presentationBinary.ts';
import { long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';

/**
 * What happens when a text outgrows its shape: nothing, the shape grows, or the text shrinks by a font scale and a
 * reduction of the line spacing, both in thousandths of a percent.
 */
export class CTextFit extends formatRecord({ type: long, fontScale: long, lnSpcReduction: long }) {
  constructor(type: number = text_fit_No) {
    super();
    this.type = type;
  }

  CreateDublicate(): this {
    return this.createDuplicate();
  }
}

export const textFit: FieldKind<CTextFit> = nested<CTextFit>(() => CTextFit);
