import { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CTableCellBorders, CTableCellPr } from '../../../common/formatting/table/CTableCellPr.ts';
import type { CTableLook } from '../../../common/formatting/table/CTableLook.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CTableStylePr } from '../../styles/CTableStylePr.ts';
import type { CompiledStyle } from '../../styles/compileStyle.ts';
import type { ConditionalPart } from '../../styles/conditionalParts.ts';

/** What the style of a table gives to one of its cells. */
export interface CellFormatting {
  CellPr: CTableCellPr;
  ParaPr: CParaPr;
  TextPr: CTextPr;
}

/** Where a cell stands, as far as styles tell cells apart. */
export interface CellPlace {
  row: number;
  rowCount: number;
  cell: number;
  cellCount: number;
  /** The row, the one above it and the one below it are marked as headings. */
  isHeader: boolean;
  isHeaderAbove: boolean;
  isHeaderBelow: boolean;
}

const atTop = 1;
const atBottom = 2;
const atLeft = 4;
const atRight = 8;
const everywhere = atTop | atBottom | atLeft | atRight;

const edges = (isTop: boolean, isBottom: boolean, isLeft: boolean, isRight: boolean): number =>
  (isTop ? atTop : 0) | (isBottom ? atBottom : 0) | (isLeft ? atLeft : 0) | (isRight ? atRight : 0);

/** Which of the two bands a row or column lies in, and whether it begins or ends the band. */
function bandOf(index: number, count: number, size: number, isAfterFirst: boolean) {
  const place = index - (isAfterFirst ? 1 : 0);
  const inBand = ((place % size) + size) % size;
  return {
    isFirst: Math.floor(place / size) % 2 === 0,
    isStart: inBand === 0 || place <= 0,
    isEnd: inBand === size - 1 || index === count - 1,
  };
}

/** The row's own rule: headings at any place count as first rows. */
export function rowBand(index: number, look: CTableLook, size: number): 'TableBand1Horz' | 'TableBand2Horz' {
  return bandOf(index, Infinity, size, look.IsFirstRow()).isFirst ? 'TableBand1Horz' : 'TableBand2Horz';
}

/** The parts of the style that apply to a cell, later ones over earlier ones, with the edges of each that it touches. */
function partsOf(place: CellPlace, look: CTableLook, { TablePr }: CompiledStyle): [ConditionalPart, number][] {
  const { row, rowCount, cell, cellCount, isHeader, isHeaderAbove, isHeaderBelow } = place;
  const isTop = row === 0;
  const isBottom = row === rowCount - 1;
  const isLeft = cell === 0;
  const isRight = cell === cellCount - 1;
  const parts: [ConditionalPart, number][] = [['TableWholeTable', edges(isTop, isBottom, isLeft, isRight)]];
  if (look.IsBandVer()) {
    const band = bandOf(cell, cellCount, TablePr.TableStyleColBandSize ?? 1, look.IsFirstCol());
    parts.push([band.isFirst ? 'TableBand1Vert' : 'TableBand2Vert', edges(isTop, isBottom, band.isStart, band.isEnd)]);
  }
  if (look.IsBandHor()) {
    const band = bandOf(row, rowCount, TablePr.TableStyleRowBandSize ?? 1, look.IsFirstRow());
    parts.push([band.isFirst ? 'TableBand1Horz' : 'TableBand2Horz', edges(band.isStart, band.isEnd, isLeft, isRight)]);
  }
  const isFirstRow = look.IsFirstRow() && (isTop || isHeader);
  const isLastRow = look.IsLastRow() && isBottom;
  const isFirstCol = look.IsFirstCol() && isLeft;
  const isLastCol = look.IsLastCol() && isRight;
  if (isLastCol) parts.push(['TableLastCol', edges(isTop, isBottom, true, true)]);
  if (isFirstCol) parts.push(['TableFirstCol', edges(isTop, isBottom, true, true)]);
  if (isLastRow) parts.push(['TableLastRow', edges(true, true, isLeft, isRight)]);
  if (isFirstRow) {
    const isStart = isTop || !(isHeaderAbove || row === 1);
    parts.push(['TableFirstRow', edges(isStart, !isHeaderBelow, isLeft, isRight)]);
  }
  if (isFirstRow && isLastCol) parts.push(['TableTRCell', everywhere]);
  if (isFirstRow && isFirstCol) parts.push(['TableTLCell', everywhere]);
  if (isLastRow && isLastCol) parts.push(['TableBRCell', everywhere]);
  if (isLastRow && isFirstCol) parts.push(['TableBLCell', everywhere]);
  return parts;
}

/** The borders of a part stand around it; those between its cells are the inner ones of its table properties. */
function addBorders(borders: CTableCellBorders, part: CTableStylePr, touched: number): void {
  const { TableCellBorders: outer } = part.TableCellPr;
  const { TableBorders: inner } = part.TablePr;
  const add = (side: 'Top' | 'Bottom' | 'Left' | 'Right', bit: number, inside: 'InsideH' | 'InsideV'): void => {
    const border = touched & bit ? (outer[side] ?? inner[side]) : inner[inside];
    if (border) borders[side] = border;
  };
  add('Top', atTop, 'InsideH');
  add('Bottom', atBottom, 'InsideH');
  add('Left', atLeft, 'InsideV');
  add('Right', atRight, 'InsideV');
  for (const side of ['FallingDiagonal', 'RisingDiagonal'] as const) if (outer[side]) borders[side] = outer[side];
}

/** Tells the places apart at which a style can format cells in different ways. */
function keyOf(place: CellPlace, look: CTableLook, { TablePr }: CompiledStyle): number {
  const { row, rowCount, cell, cellCount, isHeader, isHeaderAbove, isHeaderBelow } = place;
  const across = bandOf(cell, cellCount, TablePr.TableStyleColBandSize ?? 1, look.IsFirstCol());
  const down = bandOf(row, rowCount, TablePr.TableStyleRowBandSize ?? 1, look.IsFirstRow());
  const answers = [across.isFirst, across.isStart, across.isEnd, down.isFirst, down.isStart, down.isEnd];
  answers.push(row === 0, row === 1, row === rowCount - 1, cell === 0, cell === cellCount - 1);
  answers.push(isHeader, isHeaderAbove, isHeaderBelow);
  return answers.reduce((key, answer) => key * 2 + (answer ? 1 : 0), 0);
}

/** Compiles what a style gives to cells. Cells at like places share one record, which nobody may change. */
export class CellStyles {
  private readonly known = new Map<number, CellFormatting>();

  constructor(
    private readonly style: CompiledStyle,
    private readonly look: CTableLook,
  ) {}

  Get(place: CellPlace): CellFormatting {
    const key = keyOf(place, this.look, this.style);
    let formatting = this.known.get(key);
    if (!formatting) {
      formatting = this.compile(partsOf(place, this.look, this.style));
      this.known.set(key, formatting);
    }
    return formatting;
  }

  private compile(parts: readonly [ConditionalPart, number][]): CellFormatting {
    const { TableCellPr, ParaPr, TextPr } = this.style;
    const result = { CellPr: TableCellPr.Copy(), ParaPr: ParaPr?.Copy() ?? new CParaPr(), TextPr: TextPr.Copy() };
    for (const [name, touched] of parts) {
      const part = this.style[name];
      const borders = result.CellPr.TableCellBorders.Copy();
      result.CellPr.Merge(part.TableCellPr);
      result.CellPr.TableCellBorders = borders;
      addBorders(borders, part, touched);
      result.ParaPr.Merge(part.ParaPr);
      result.TextPr.Merge(part.TextPr);
    }
    return result;
  }
}
