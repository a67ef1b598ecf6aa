import { headerCodes } from './headerParts.ts';

// A part of a header or footer as pieces in which everything looks alike. Codes in its text change the look, or stand for
// something that each page has.

export interface HeaderLook {
  /** Empty for the font of the workbook. */
  readonly name: string;
  /** Points; null for the usual size. */
  readonly size: number | null;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isStruck: boolean;
  /** Lines below the letters. */
  readonly underline: 0 | 1 | 2;
  /** 1 for small letters above the line, -1 for those below it. */
  readonly shift: 0 | 1 | -1;
  /** As the code says it: six digits, or a colour of the theme with a tint; empty for the usual one. */
  readonly color: string;
}
export const plainLook: HeaderLook = {
  name: '',
  size: null,
  isBold: false,
  isItalic: false,
  isStruck: false,
  underline: 0,
  shift: 0,
  color: '',
};

export interface HeaderRun {
  readonly text: string;
  /** The letter of what stands there on each page, with a number that is added to that of the page. */
  readonly code?: string;
  readonly look: HeaderLook;
}

export const usualHeaderSize = 10;
export const usualHeaderColor = '01+000';

/** Letters that switch something on, and off again. */
const switches: Readonly<Record<string, (look: HeaderLook) => Partial<HeaderLook>>> = {
  B: ({ isBold }) => ({ isBold: !isBold }),
  I: ({ isItalic }) => ({ isItalic: !isItalic }),
  S: ({ isStruck }) => ({ isStruck: !isStruck }),
  U: ({ underline }) => ({ underline: underline === 1 ? 0 : 1 }),
  E: ({ underline }) => ({ underline: underline === 2 ? 0 : 2 }),
  X: ({ shift }) => ({ shift: shift === 1 ? 0 : 1 }),
  Y: ({ shift }) => ({ shift: shift === -1 ? 0 : -1 }),
};

/** Writes behind the last piece, in it where that looks the same. */
export function addText(runs: HeaderRun[], text: string, look: HeaderLook): void {
  const last = runs.at(-1);
  if (last && last.code === undefined && last.look === look) runs[runs.length - 1] = { text: last.text + text, look };
  else if (text) runs.push({ text, look });
}

export function readHeaderRuns(part: string): HeaderRun[] {
  const runs: HeaderRun[] = [];
  let look = plainLook;
  const write = (text: string): void => addText(runs, text, look);
  let end = 0;
  for (const { 0: found, index } of part.matchAll(headerCodes)) {
    write(part.slice(end, index));
    end = index + found.length;
    const said = found.slice(1).toUpperCase();
    const change = switches[said];
    if (change) look = { ...look, ...change(look) };
    else if (said === '&') write('&');
    else if (said[0] === '"') {
      const [name = '', style = ''] = found.slice(2, -1).split(',');
      const bold = /bold/i.test(style);
      look = { ...look, name: name === '-' ? '' : name, isBold: bold, isItalic: /italic|oblique/i.test(style) };
    } else if (/^\d/.test(said)) look = { ...look, size: Number(said) };
    else if (said.length > 2 && said[0] === 'K') {
      const color = said.slice(1);
      look = { ...look, color: color === usualHeaderColor ? '' : color };
    } else runs.push({ text: '', code: said, look });
  }
  write(part.slice(end));
  return runs;
}

const underlineCodes = ['', '&U', '&E'] as const;
const shiftCode = (shift: HeaderLook['shift']): string => (shift === 0 ? '' : shift > 0 ? '&X' : '&Y');

function fontCode({ name, isBold, isItalic }: HeaderLook): string {
  const style = [isBold && 'Bold', isItalic && 'Italic'].filter(Boolean).join(' ') || 'Regular';
  return `&"${name || '-'},${style}"`;
}

/** The codes between two pieces. A size comes first: no digits of the text may stand behind it. */
function codesBetween(before: HeaderLook, next: HeaderLook): string {
  let codes = '';
  if (before.size !== next.size) codes += `&${next.size ?? usualHeaderSize}`;
  if (before.name !== next.name || before.isBold !== next.isBold || before.isItalic !== next.isItalic)
    codes += fontCode(next);
  if (before.isStruck !== next.isStruck) codes += '&S';
  if (before.underline !== next.underline) codes += underlineCodes[before.underline] + underlineCodes[next.underline];
  if (before.shift !== next.shift) codes += shiftCode(before.shift) + shiftCode(next.shift);
  if (before.color !== next.color) codes += `&K${next.color || usualHeaderColor}`;
  return codes;
}

export function writeHeaderRuns(runs: readonly HeaderRun[]): string {
  let source = '';
  let look = plainLook;
  for (const run of runs) {
    const content = run.code === undefined ? run.text.replaceAll('&', '&&') : `&${run.code}`;
    if (!content) continue;
    source += codesBetween(look, run.look);
    look = run.look;
    // What would go on with a code is kept from it by the name of the font, which changes nothing.
    if ((/&\d+$/.test(source) && /^\d/.test(content)) || (/&P$/i.test(source) && /^[+-]\d/.test(content)))
      source += fontCode(look);
    source += content;
  }
  return source;
}

/** How many places a piece takes, for those who select some of them: what a code stands for is one. */
export const lengthOfRun = ({ text, code }: HeaderRun): number => (code === undefined ? text.length : 1);

/** The pieces with others between two places. */
export function replaceRuns(
  runs: readonly HeaderRun[],
  start: number,
  end: number,
  change: (between: readonly HeaderRun[]) => readonly HeaderRun[],
): HeaderRun[] {
  const parts: [HeaderRun[], HeaderRun[], HeaderRun[]] = [[], [], []];
  let at = 0;
  for (const run of runs) {
    const length = lengthOfRun(run);
    const cuts = [0, ...[start, end].map((place) => Math.min(Math.max(place - at, 0), length)), length];
    for (const [index, part] of parts.entries()) {
      const [from, to] = [cuts[index]!, cuts[index + 1]!];
      if (to > from) part.push(run.code === undefined ? { ...run, text: run.text.slice(from, to) } : run);
    }
    at += length;
  }
  const [before, between, behind] = parts;
  return [...before, ...change(between), ...behind];
}
