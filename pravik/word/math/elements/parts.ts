import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import { CMathBoundsMeasures, type CMathPosition, CMathSize, type MathPositionInfo } from '../layout/records.ts';

/** What an element is put together from: an argument, a sign, or several of them in an arrangement. */
export interface MathPart {
  readonly size: CMathSize;
  /** Places the part by its upper left corner. */
  placeTop(x: number, top: number, info: MathPositionInfo): void;
  Draw_Elements(state: ParagraphContentDrawState): void;
}

/** The sign of a code; a file may say that there is none. */
export const signOf = (code: number): string => (code > 0 ? String.fromCodePoint(code) : '');

/** Parts in an arrangement of their own, as one part. Whoever makes it measures its arguments first. */
export abstract class MathFrame implements MathPart {
  readonly size = new CMathSize();
  protected abstract readonly parts: readonly MathPart[];

  abstract recalculateSize(): void;
  abstract placeTop(x: number, top: number, info: MathPositionInfo): void;

  Draw_Elements(state: ParagraphContentDrawState): void {
    for (const part of this.parts) part.Draw_Elements(state);
  }
}

/** A part above others, each centred in the widest of them. */
export abstract class StackFrame extends MathFrame {
  /** The gaps below each part but the last. */
  protected abstract gaps(): readonly number[];
  /** The part on whose baseline the whole stands. */
  protected abstract get baselinePart(): number;

  recalculateSize(): void {
    const gaps = this.gaps();
    let top = 0;
    this.size.width = Math.max(...this.parts.map(({ size }) => size.width));
    this.parts.forEach(({ size }, index) => {
      if (index === this.baselinePart) this.size.ascent = top + size.ascent;
      top += size.height + (gaps[index] ?? 0);
    });
    this.size.height = top;
  }

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    const gaps = this.gaps();
    let at = top;
    this.parts.forEach((part, index) => {
      part.placeTop(x + (this.size.width - part.size.width) / 2, at, info);
      at += part.size.height + (gaps[index] ?? 0);
    });
  }
}

/** Places a part so that its baseline is that of a position, which moves on behind it. */
export function placeOnBaseline(part: MathPart, position: CMathPosition, info: MathPositionInfo): void {
  part.placeTop(position.x, position.y - part.size.ascent, info);
  position.x += part.size.width;
}

/** The heights of parts that stand side by side on one baseline. */
export function joinHeights(...parts: readonly ({ readonly size: CMathSize } | null)[]): CMathBoundsMeasures {
  const metrics = new CMathBoundsMeasures();
  for (const part of parts) if (part) metrics.UpdateMetrics(part.size);
  return metrics;
}
