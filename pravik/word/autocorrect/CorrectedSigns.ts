import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Indents } from '../paragraph/paragraphFormatting.ts';

/** What a list was made of, and how its paragraph was indented before. */
export interface Marker {
  readonly text: string;
  readonly indents: Indents;
}

/**
 * The signs that corrections were made of in one paragraph. Where such a sign is met again, somebody has taken the
 * correction back, and does not want it there.
 */
export class CorrectedSigns {
  private paragraph: Paragraph | null = null;
  private readonly signs = new Set<CRunElementBase>();
  private marker: Marker | null = null;

  add(paragraph: Paragraph, signs: readonly CRunElementBase[]): void {
    this.keepFor(paragraph);
    this.paragraph = paragraph;
    for (const sign of signs) this.signs.add(sign);
  }

  addMarker(paragraph: Paragraph, signs: readonly CRunElementBase[], marker: Marker): void {
    this.add(paragraph, signs);
    this.marker = marker;
  }

  markerIn(paragraph: Paragraph): Marker | null {
    this.keepFor(paragraph);
    return this.marker;
  }

  has(paragraph: Paragraph, signs: readonly CRunElementBase[]): boolean {
    this.keepFor(paragraph);
    return signs.some((sign) => this.signs.has(sign));
  }

  /** Forgets them once the cursor is in another paragraph. */
  keepFor(paragraph: Paragraph | null): void {
    if (this.paragraph === null || this.paragraph === paragraph) return;
    this.paragraph = null;
    this.signs.clear();
    this.marker = null;
  }
}
