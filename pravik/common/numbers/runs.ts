import { KweCommonExcel } from '../base/namespaces.ts';

// Formatting yields text runs. Their fonts are those of spreadsheet cells where the spreadsheet engine is loaded, so
// that cells can overlay them on their own; elsewhere a record with the three properties that formats set will do.

export interface RunFont {
  /** The run is laid out as blank space of its own width. */
  skip: boolean | null;
  /** The run's text is repeated to fill the cell. */
  repeat: boolean | null;
  c: object | null;
  isEqual(font: RunFont): boolean;
}

export interface FormatRun {
  text: string;
  format?: RunFont;
}

/** Plain text that is not yet part of a run. */
export interface PendingText {
  text: string;
}

class RunColor {
  readonly rgb: number;

  constructor(rgb: number) {
    this.rgb = rgb;
  }
}

class PlainRunFont implements RunFont {
  skip: boolean | null = null;
  repeat: boolean | null = null;
  c: RunColor | null = null;

  isEqual(font: RunFont): boolean {
    const color = font.c as RunColor | null;
    return this.skip === font.skip && this.repeat === font.repeat && this.c?.rgb === color?.rgb;
  }
}

interface SpreadsheetClasses {
  Font?: new () => RunFont;
  RgbColor?: new (rgb: number) => object;
}

export function createRunFont(): RunFont {
  const { Font } = KweCommonExcel as SpreadsheetClasses;
  return Font ? new Font() : new PlainRunFont();
}

export function createRunColor(rgb: number): object {
  const { RgbColor } = KweCommonExcel as SpreadsheetClasses;
  return RgbColor ? new RgbColor(rgb) : new RunColor(rgb);
}

/** The fill of "#" that stands for a value which the format can't show. */
export function createFill(): FormatRun[] {
  const format = createRunFont();
  format.repeat = true;
  return [{ text: '#', format }];
}

/** The runs as plain text: a fill is left out, a blank of some width is one space. */
export function runsToText(runs: readonly FormatRun[]): string {
  let text = '';
  for (const run of runs) {
    if (run.format?.repeat) continue;
    text += run.format?.skip ? ' ' : run.text;
  }
  return text;
}
