import {
  c_oKweVAlign,
  EUnderline,
  c_oKweBorderStyles as lines,
  stackedLetters,
} from '../../common/base/codes/cellFormatting.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import type { Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { runsToText } from '../../common/numbers/runs.ts';
import { asField } from '../../common/text/copiedTable.ts';
import { getFirstStrongDirection } from '../../common/text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG } from '../../common/text/KweBidi.ts';
import { escapeHtml } from '../../exchange/clipboard/CopyElement.ts';
import { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { ShownText } from '../sheet/cells/cellValues.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';
import { turnOf } from '../styles/Align.ts';
import type { Border, BorderProp } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import type { Font } from '../styles/Font.ts';
import { indentStep, widestNumber } from '../view/painting/cellText.ts';
import { textOf } from '../view/painting/drawSheet.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { colWidthToPixels } from '../workbook/columnWidths.ts';
import type { CopiedBlock } from './CopiedBlock.ts';

// Copied cells for other programs, which take a table.

const hex = ({ rgb }: Color): string => `#${rgb.toString(16).padStart(6, '0')}`;

const lineNames: Readonly<Record<number, string | undefined>> = {
  [lines.Dotted]: 'dotted',
  [lines.Hair]: 'dotted',
  [lines.Dashed]: 'dashed',
  [lines.MediumDashed]: 'dashed',
  [lines.Double]: 'double',
};
const alignNames: Readonly<Record<number, string | undefined>> = {
  [align_Left]: 'left',
  [align_Right]: 'right',
  [align_Center]: 'center',
  [align_Justify]: 'justify',
};
const verticalNames: Readonly<Record<number, string | undefined>> = {
  [c_oKweVAlign.Top]: 'top',
  [c_oKweVAlign.Center]: 'middle',
  [c_oKweVAlign.Bottom]: 'bottom',
};
const sides = { l: 'left', t: 'top', r: 'right', b: 'bottom' } as const satisfies Partial<Record<keyof Border, string>>;

const lineOf = ({ s, w, c }: BorderProp): string => `${w}px ${lineNames[s] ?? 'solid'} ${c ? hex(c) : '#000000'}`;

/** Pages show links their own way, unless these say how they look. */
const lookOfLink = (font: Font | null | undefined): string =>
  `color:${font?.c ? hex(font.c) : '#000000'};text-decoration:${(font && linesOf(font)) || 'none'}`;

const tagsOfScripts: Readonly<Record<number, string | undefined>> = {
  [vertalign_SuperScript]: 'sup',
  [vertalign_SubScript]: 'sub',
};
const scriptOf = (font: Font | null | undefined): string | undefined => tagsOfScripts[font?.va ?? -1];
const isUnderlined = ({ u }: Font): boolean => u !== null && u !== EUnderline.underlineNone;
const linesOf = (font: Font): string =>
  [isUnderlined(font) && 'underline', font.s && 'line-through'].filter(Boolean).join(' ');

/** A piece of a text whose fonts differ. It says what it has not, too: its cell may have that. */
function pieceOf({ text, format: font }: ShownText): string {
  const rules = [
    font.fn && `font-family:'${font.fn.replaceAll("'", '')}'`,
    font.fs && `font-size:${font.fs}pt`,
    `font-weight:${font.b ? 'bold' : 'normal'}`,
    `font-style:${font.i ? 'italic' : 'normal'}`,
    linesOf(font) && `text-decoration:${linesOf(font)}`,
    font.c && `color:${hex(font.c)}`,
  ];
  return `<span style="${escapeHtml(rules.filter(Boolean).join(';'))}">${inScript(asContent(text), font)}</span>`;
}
/** The colour that a format gives to a number, such as red below zero. Sheets have it from the format itself. */
function inFormatColor(content: string, cell: Cell, xfs: CellXfs | null): string {
  if (!cell.getNumFormatStr(xfs).includes('[')) return content;
  const color = cell.getFormattedRuns(undefined, xfs).find(({ format }) => format?.c)?.format?.c;
  return color ? `<span style="mso-ignore:color;color:${hex(color as Color)}">${content}</span>` : content;
}

/** Pages show one blank for several. */
const asContent = (text: string): string =>
  escapeHtml(text)
    .replace(/ (?= )/g, '&nbsp;')
    .replace(/\r?\n/g, '<br>');
function inScript(content: string, font: Font | null | undefined): string {
  const tag = scriptOf(font);
  return tag && content ? `<${tag}>${content}</${tag}>` : content;
}

function styleOf({ font: own, fill, border, num, align }: CellXfs): string {
  const font = own ?? g_oDefaultFormat.Font;
  const rules: string[] = [];
  const add = (name: string, value: string | number | null | undefined | false): void => {
    if (value) rules.push(`${name}:${value}`);
  };
  add('font-family', font.fn && `'${font.fn.replaceAll("'", '')}'`);
  add('font-size', font.fs && `${font.fs}pt`);
  add('font-weight', font.b && 'bold');
  add('font-style', font.i && 'italic');
  add('text-decoration', linesOf(font));
  add('color', font.c && hex(font.c));
  const background = fill?.bg();
  add('background', background && hex(background));
  for (const [side, name] of Object.entries(sides)) {
    const line = border?.[side as keyof typeof sides];
    if (line && !line.isEmpty()) add(`border-${name}`, lineOf(line));
  }
  add('text-align', align && alignNames[align.hor ?? -1]);
  if (align?.indent) {
    add(`padding-${align.hor === align_Right ? 'right' : 'left'}`, `${align.indent * indentStep}mm`);
    add('mso-char-indent-count', align.indent);
  }
  add('vertical-align', align && verticalNames[align.ver ?? -1]);
  const turn = turnOf(align);
  if (turn !== stackedLetters) {
    add('mso-rotate', turn);
    // Pages know whole quarters only: with these, the table has the room that it needs.
    add('writing-mode', Math.abs(turn) > 45 && 'vertical-rl');
  }
  add('white-space', align?.wrap ? 'pre-wrap' : 'nowrap');
  const format = num?.getFormat();
  add('mso-number-format', format && format !== 'General' && `"${format.replace(/["\\]/g, '\\$&')}"`);
  return rules.join(';');
}

/** Texts that could be read as something else: numbers, dates, formulas and logical values. */
const readable = /\d|^[=+@'-]|^(?:true|false)$/i;

/** Whole numbers up to this one are shown with all their digits, unless a format says otherwise. */
const mostShown = 1e10;

const wholeText = (cell: Cell): string => {
  const { number, type, xfs } = cell;
  const isPlain = number !== null && type === CellValueType.Number && !xfs?.num && !cell.isDirty;
  if (isPlain && Number.isInteger(number) && Math.abs(number) < mostShown) return String(number);
  const text = cell.getValue();
  // A number that its format can't show, such as a time below 0, is no empty cell to others.
  const isUnshown = !text && number !== null && cell.getFormattedRuns().some((run) => run.text === '#');
  return isUnshown ? '###' : text;
};

/** More than a digit takes in the usual fonts, in millimetres. */
const digitRoom = 2.2;
/** Sheets may show signs in the place of a number, or its formula. */
const digits = /^-?\d/;

/**
 * The text of a cell in a table: people expect what they have seen. A number without a format has as many digits as there is
 * room for; in a column that is too narrow for it, all that any column shows. Whole numbers may be codes.
 */
export function seenText(cell: Cell, text: string, metrics: SheetMetrics, row: number, col: number): string {
  const { number, type } = cell;
  if (number === null || Number.isInteger(number) || type !== CellValueType.Number) return text;
  if (cell.getNumFormatStr() !== 'General') return text;
  const widest = runsToText(cell.getFormattedRuns(widestNumber(cell)));
  const width = metrics.textWidth(metrics.wholeCell(row, col));
  // Many cells are copied at once: only what may have no room is measured.
  if (widest.length * digitRoom <= width) return widest;
  const { lines = [] } = textOf(cell, width, cell.xfs) ?? {};
  const seen = lines.flatMap(({ pieces }) => pieces.map((piece) => piece.text)).join('');
  return digits.test(seen) ? seen : widest;
}

/** What a table may say once for its cells. Cells without a format look as the workbook has it. */
const sharedRules = (xfs: CellXfs | null): string[] =>
  styleOf(xfs ?? new CellXfs())
    .split(';')
    .filter((rule) => /^(?:font-family|font-size|white-space):/.test(rule));

/** The text of copied cells with tabs between them, and a table with their look. */
export interface WrittenTable {
  readonly text: string;
  /** The first element has a class. */
  getHtml(className: string): string;
}

/** Which lines of copied cells are seen. Who copies hidden ones alone wants just these. */
const seenAmong =
  (hidden: ReadonlySet<number>, first: number, last: number) =>
  (line: number): boolean =>
    !hidden.has(line) || hidden.size > last - first;

const upTo = (first: number, last: number): number[] => Array.from({ length: last - first + 1 }, (_, at) => first + at);

/** So many rows or columns are looked through at once. */
const linesAsked = 1000;

/** The last row or column of a range with something to see. */
function lastFilled(sheet: Worksheet, { r1, c1, r2, c2 }: Range, isByColumn: boolean): number {
  const [begin, end] = isByColumn ? [c1, c2] : [r1, r2];
  for (let last = end; last > begin; last -= linesAsked) {
    const first = Math.max(begin, last - linesAsked + 1);
    const part = isByColumn ? new Range(first, r1, last, r2) : new Range(c1, first, c2, last);
    let found = -1;
    for (const { bbox } of sheet.mergeManager.get(part).all)
      found = Math.max(found, Math.min(last, isByColumn ? bbox.c2 : bbox.r2));
    sheet.getRange3(part.r1, part.c1, part.r2, part.c2)._foreachNoEmpty((cell, row, col) => {
      if (cell.hasContent() || cell.xfs?.fill || cell.xfs?.border) found = Math.max(found, isByColumn ? col : row);
    });
    if (found >= 0) return found;
  }
  return begin;
}

/** Whole columns and rows are copied as far as anything stands on their sheet: a letter gets them without the empty end. */
function filledPart({ sheet, range, isWholeColumns, isWholeRows }: CopiedBlock): Range {
  const filled = range.clone();
  if (isWholeColumns) filled.r2 = lastFilled(sheet, range, false);
  if (isWholeRows) filled.c2 = lastFilled(sheet, range, true);
  return filled;
}

/** Writes cells for other programs. With `isBrief`, the table alone says what they have in common. */
export function* writeCells(block: CopiedBlock, isBrief = false): Steps<WrittenTable> {
  const { sheet, lookAt, hidden } = block;
  const { r1, c1, r2, c2 } = filledPart(block);
  const isRowSeen = seenAmong(hidden.rows, r1, r2);
  const isColSeen = seenAmong(hidden.cols, c1, c2);
  const cols = upTo(c1, c2).filter(isColSeen);
  const metrics = new SheetMetrics(sheet);
  const width = c2 - c1 + 1;
  const height = Math.max(1, Math.floor(cellsAStep / width));
  // A table names the look of its first cell once: cells without a text take the height of their row from it.
  const usual = sharedRules(sheet.getCellFormat(r1, c1));
  const asStyle = (rules: readonly string[]): string =>
    rules.length > 0 ? ` style="${escapeHtml(rules.join(';'))}"` : '';
  const plainLook = asStyle(sharedRules(null).filter((rule) => !usual.includes(rule)));
  const texts: string[] = [];
  const rows: string[] = [];
  const styles = new Map<CellXfs, string>();
  const lookOf = (xfs: CellXfs): string => {
    let look = styles.get(xfs);
    if (look === undefined) {
      const rules = styleOf(xfs).split(';');
      look = asStyle(rules.filter((rule) => !isBrief || !usual.includes(rule)));
      styles.set(xfs, look);
    }
    return look;
  };
  for (let first = r1; first <= r2; first += height) {
    const part = new Range(c1, first, c2, Math.min(r2, first + height - 1));
    const partTexts = Array.from({ length: part.getHeight() }, () => new Array<string>(width).fill(''));
    const cells = partTexts.map((row) => row.map(() => '<td></td>'));
    const spans = new Map<string, string>();
    const merged = sheet.mergeManager.get(part).all.map(({ bbox }) => ({
      bbox,
      seenRows: upTo(bbox.r1, bbox.r2).filter(isRowSeen),
      seenCols: upTo(bbox.c1, bbox.c2).filter(isColSeen),
    }));
    for (const { bbox, seenRows, seenCols } of merged) {
      spans.set(`${bbox.r1}:${bbox.c1}`, ` colspan="${seenCols.length}" rowspan="${seenRows.length}"`);
      const covered = bbox.intersectionSimple(part)!;
      for (let row = covered.r1; row <= covered.r2; row++)
        for (let col = covered.c1; col <= covered.c2; col++)
          if (row !== bbox.r1 || col !== bbox.c1) cells[row - first]![col - c1] = '';
          else cells[row - first]![col - c1] = `<td${spans.get(`${row}:${col}`)}></td>`;
    }
    sheet.getRange3(part.r1, part.c1, part.r2, part.c2)._foreachNoEmpty((cell, row, col) => {
      const text = wholeText(cell);
      partTexts[row - first]![col - c1] = asField(text);
      if (cells[row - first]![col - c1] === '') return;
      const { number, type } = cell;
      // Many cells are written while somebody changes those that they come from.
      const xfs = isBrief || !lookAt ? cell.xfs : lookAt(row, col);
      const isNumber = number !== null && type === CellValueType.Number;
      const isMisleading = type === CellValueType.String && readable.test(text);
      // Sheets have numbers on the right by themselves.
      const side = isNumber && !alignNames[xfs?.align?.hor ?? -1] ? ' align="right"' : '';
      const value = isNumber ? `${side} x:num="${number}"` : isMisleading ? ' x:str' : '';
      const link = sheet.hyperlinkManager.getByCell(row, col)?.data.Hyperlink;
      const seen = asContent(seenText(cell, text, metrics, row, col));
      // An amount and its currency stay in one line.
      const content = cell.multiText
        ? cell.getValue2(undefined, xfs).map(pieceOf).join('')
        : isNumber
          ? inFormatColor(inScript(seen.replaceAll(' ', '&nbsp;'), xfs?.font), cell, xfs)
          : inScript(seen, xfs?.font);
      const shown =
        link && /^(?:https?|mailto):/i.test(link)
          ? `<a href="${escapeHtml(link)}" style="${lookOfLink(xfs?.font)}">${content}</a>`
          : content;
      const span = spans.size > 0 ? (spans.get(`${row}:${col}`) ?? '') : '';
      const look = xfs ? lookOf(xfs) : plainLook;
      const isFromRight = type === CellValueType.String && getFirstStrongDirection(text) === DIRECTION_FLAG.RTL;
      // Lines under a cell's text would go through all pieces.
      const own = cell.multiText ? look.replace(/text-decoration:[^;"]*;?/, '') : look;
      cells[row - first]![col - c1] = `<td${span}${value}${isFromRight ? ' dir="rtl"' : ''}${own}>${shown}</td>`;
    });
    // Cells without a text may have a ground or lines.
    if (lookAt && !isBrief)
      for (const [down, row] of cells.entries())
        for (const [right, cell] of row.entries()) {
          const xfs = cell === '<td></td>' ? lookAt(first + down, c1 + right) : null;
          if (xfs?.fill || xfs?.border) row[right] = `<td${lookOf(xfs)}></td>`;
        }
    // What merged cells hold is seen, even if the first of them is hidden.
    for (const { bbox, seenRows, seenCols } of merged) {
      const [row = bbox.r1, col = bbox.c1] = [seenRows[0], seenCols[0]];
      if (row === bbox.r1 && col === bbox.c1) continue;
      for (const grid of [partTexts, cells]) {
        const held = grid[bbox.r1 - first]?.[bbox.c1 - c1];
        const there = grid[row - first];
        if (held !== undefined && there) there[col - c1] = held;
      }
    }
    for (const [at, row] of cells.entries()) {
      if (!isRowSeen(first + at)) continue;
      texts.push(cols.map((col) => partTexts[at]![col - c1]).join('\t'));
      rows.push(`<tr>${cols.map((col) => row[col - c1]).join('')}</tr>`);
    }
    yield;
  }
  const { maxDigitWidth, digitStretch } = sheet.workbook;
  const widths = cols.map((col) => {
    const size = sheet.getColWidth(col);
    return size === null
      ? '<col>'
      : `<col width="${Math.round(colWidthToPixels(size, maxDigitWidth) * digitStretch)}">`;
  });
  const look = escapeHtml(['border-collapse:collapse', ...usual].join(';'));
  const direction = sheet.getSheetView().kwe_getRightToLeft() ? ' dir="rtl"' : '';
  const body = `<colgroup>${widths.join('')}</colgroup><tbody valign="bottom">${rows.join('')}</tbody></table>`;
  return {
    text: texts.join('\n'),
    getHtml: (className) => `<table${direction} class="${className}" style="${look}">${body}`,
  };
}
