import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import type { CCopyObjectProperties } from '../objects/types.ts';

/** A record as it was read. */
export interface KeptRecord {
  readonly type: number;
  readonly bytes: Uint8Array;
}

/**
 * A frame whose content this editor shows but does not edit, such as a diagram: the drawings that were saved with it are
 * its members. What it holds travels on as it is.
 */
export class CKeptFrame extends CGroupShape {
  records: readonly KeptRecord[] = [];

  override getTypeName(): string {
    return 'Graphic Frame';
  }

  override copy(options?: CCopyObjectProperties): CKeptFrame {
    const copy = new CKeptFrame();
    this.copy2(copy, options);
    copy.records = this.records;
    return copy;
  }
}

export type FramedProperties = CSpPr;
