/**
 * An icon on a grid of 20 by 20: outlines in the colour of the text, and in the accent colour, and filled parts. A text
 * alone is the outline. Lines lie on half units, where a screen of any density draws them sharp.
 */
export type Drawing =
  | string
  | {
      line?: string;
      accent?: string;
      fill?: string;
      accentFill?: string;
      /** The width of the outline. */
      width?: number;
    };

export type Drawings = Readonly<Record<string, Drawing>>;

/** Lines of text: from, to and height of each. */
export const rows = (...lines: readonly (readonly [number, number, number])[]): string =>
  lines.map(([from, to, y]) => `M${from} ${y}H${to}`).join('');
