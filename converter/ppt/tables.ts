/*
 * Rebuilds a table from a group of boxes and lines. The edges of the boxes give the columns and
 * rows, every box and line is then moved to its nearest edges, and a grid records which cell
 * covers each place. Borders are indexed by the same edges, so these must be settled before any
 * line is looked up. Cells are written row by row at the end, with the host supplying their texts
 * and the means to write fills and lines.
 */
import {
  bodyProperties,
  type DrawingHost,
  type DrawnShape,
  type Frame,
  fillOf,
  lineOf,
  Option,
  type Rect,
  ShapeType,
} from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** Edges that lie this close are one, unless a cell lies between them. */
const nearness = 6;
/**
 * Indexed by the anchor's number: 3 to 5 repeat 0 to 2 and are also centred from side to side,
 * which tableOf writes as anchorCtr.
 */
const anchors = ['t', 'ctr', 'b', 't', 'ctr', 'b'];

/** A table is kept as a group: boxes for the cells, lines for the borders. */
export const isTable = (shape: DrawnShape): boolean => ((shape.options.own.number(Option.tableFlags) ?? 0) & 1) === 1;

interface TableHost {
  host: DrawingHost;
  text(cell: DrawnShape): XmlElement;
}

interface Cell {
  shape: DrawnShape;
  column: number;
  row: number;
  columns: number;
  rows: number;
}

/** The places where cells begin and end, from first to last. Some programs write rows that are next to nothing high. */
function edgesOf(cells: readonly (readonly [from: number, to: number])[]): number[] {
  const edges: number[] = [];
  // The limit is 7 unless a box is thinner. Boxes at 0 to 100 and 103 to 200 give the edges 0, 100
  // and 200, as 3 is under 7; a box from 100 to 103 lowers the limit to 3 and keeps 103. Boxes
  // without any extent don't count.
  const thinnest = cells.reduce((least, [from, to]) => (to > from ? Math.min(least, to - from) : least), nearness + 1);
  // The comparison must be by number, since a plain sort would put 1000 before 200. Each place is
  // measured from the last edge that was kept, so a chain of small steps can't merge without end.
  for (const place of cells.flat().sort((a, b) => a - b)) {
    if (edges.length === 0 || place - edges.at(-1)! >= thinnest) edges.push(place);
  }
  return edges;
}

/**
 * Gives the index of an edge, not its place. Between two edges equally far away the first one
 * wins.
 */
function nearest(edges: readonly number[], place: number): number {
  let best = 0;
  edges.forEach((edge, index) => {
    if (Math.abs(edge - place) < Math.abs(edges[best]! - place)) best = index;
  });
  return best;
}

/**
 * Bounds the grid, whose size is the product of both counts: 100 by 100 still passes.
 */
const maxCells = 10_000;

export function tableOf(group: DrawnShape, frame: Frame, inner: Frame, host: TableHost): XmlElement | undefined {
  const placed = group.children.flatMap((shape) => (shape.place ? [{ shape, place: shape.place }] : []));
  const boxes = placed.filter(({ shape }) => shape.type !== ShapeType.line && !shape.isGroup);
  const lines = placed.filter(({ shape }) => shape.type === ShapeType.line);
  const xs = edgesOf(boxes.map(({ place }) => [place.left, place.right]));
  const ys = edgesOf(boxes.map(({ place }) => [place.top, place.bottom]));
  // One edge fewer than there are places: edges 0, 100 and 300 make two columns. Without boxes the
  // count is -1, and the group isn't taken for a table.
  const [columns, rows] = [xs.length - 1, ys.length - 1];
  if (columns < 1 || rows < 1 || columns * rows > maxCells) return undefined;

  const grid: (Cell | undefined)[] = Array.from({ length: columns * rows });
  for (const { shape, place } of boxes) {
    const column = nearest(xs, place.left);
    const row = nearest(ys, place.top);
    const cell = {
      shape,
      column,
      row,
      columns: nearest(xs, place.right) - column,
      rows: nearest(ys, place.bottom) - row,
    };
    // Fills all places that the box covers. Where boxes overlap, the first one keeps the place.
    for (let y = row; y < row + cell.rows; y++) {
      for (let x = column; x < column + cell.columns; x++) grid[y * columns + x] ??= cell;
    }
  }
  // Lines add no edges of their own, so one that is drawn slightly off still falls on the border
  // of a cell.
  const borders = new Borders(xs, ys, lines);
  // Shares out the size by the distance of the edges: 0, 100 and 300 over 900 give 300 and 600.
  // The divisor isn't zero, as there are at least two rising edges here.
  const share = (edges: readonly number[], index: number, size: number): number =>
    Math.round(((edges[index + 1]! - edges[index]!) * size) / (edges.at(-1)! - edges[0]!));
  // A size of zero in the frame also falls back to the inner one.
  const width = frame.cx || inner.cx;
  const height = frame.cy || inner.cy;

  const cellElement = (x: number, y: number): XmlElement => {
    const cell = grid[y * columns + x];
    // A place that no box covers still needs an element, since each row must have as many cells as
    // the grid has columns.
    if (!cell) {
      const text = xml('a:txBody', {}, xml('a:bodyPr'), xml('a:lstStyle'), xml('a:p'));
      return xml('a:tc', {}, text, xml('a:tcPr', {}, borders.around(x, y, 1, 1, host.host)));
    }
    // Only the left upper place of a merged cell carries the text. In a cell of two by two, that
    // place has both spans, the one to its right rowSpan and hMerge, the one below gridSpan and
    // vMerge, and the last one both merges.
    const isFirst = cell.column === x && cell.row === y;
    const { options } = cell.shape;
    const anchor = options.number(Option.anchorText) ?? 0;
    return xml(
      'a:tc',
      {
        rowSpan: cell.row === y && cell.rows > 1 ? cell.rows : undefined,
        gridSpan: cell.column === x && cell.columns > 1 ? cell.columns : undefined,
        hMerge: cell.column < x ? 1 : undefined,
        vMerge: cell.row < y ? 1 : undefined,
      },
      isFirst ? host.text(cell.shape) : xml('a:txBody', {}, xml('a:bodyPr'), xml('a:lstStyle'), xml('a:p')),
      xml(
        'a:tcPr',
        {
          marL: options.signed(Option.textLeft),
          marR: options.signed(Option.textRight),
          marT: options.signed(Option.textTop),
          marB: options.signed(Option.textBottom),
          vert: bodyProperties(cell.shape, options).get('vert'),
          anchor: anchors[anchor],
          anchorCtr: anchor > 2 && anchor < 6 ? 1 : undefined,
        },
        borders.around(cell.column, cell.row, cell.columns, cell.rows, host.host),
        fillOf(options, host.host),
      ),
    );
  };

  const indexes = (count: number): number[] => Array.from({ length: count }, (_, index) => index);
  const table = xml(
    'a:tbl',
    {},
    xml('a:tblPr'),
    xml(
      'a:tblGrid',
      {},
      indexes(columns).map((x) => xml('a:gridCol', { w: share(xs, x, width) })),
    ),
    indexes(rows).map((y) =>
      xml(
        'a:tr',
        { h: share(ys, y, height) },
        indexes(columns).map((x) => cellElement(x, y)),
      ),
    ),
  );
  const uri = 'http://schemas.openxmlformats.org/drawingml/2006/table';
  return xml('a:graphic', {}, xml('a:graphicData', { uri }, table));
}

/** The lines of a table, by the edges that they run along. */
class Borders {
  /**
   * Keys are a column and a row. In this map the row counts edges, in the next one the column
   * does.
   */
  private readonly across = new Map<string, DrawnShape>();
  private readonly down = new Map<string, DrawnShape>();
  /** From corner to corner of a cell, by its left upper one. */
  private readonly falling = new Map<string, DrawnShape>();
  private readonly rising = new Map<string, DrawnShape>();

  /**
   * Cuts each line into pieces of one cell: from column 0 to 3 along edge 2 it is kept as "0 2",
   * "1 2" and "2 2". A later line replaces an earlier one on the same piece, and a line that
   * shrinks to a point is dropped. Of the slanting ones, those with equal flips fall and the
   * others rise.
   */
  constructor(xs: readonly number[], ys: readonly number[], lines: readonly { shape: DrawnShape; place: Rect }[]) {
    for (const { shape, place } of lines) {
      const [left, right] = [nearest(xs, place.left), nearest(xs, place.right)];
      const [top, bottom] = [nearest(ys, place.top), nearest(ys, place.bottom)];
      if (top === bottom) for (let x = left; x < right; x++) this.across.set(`${x} ${top}`, shape);
      else if (left === right) for (let y = top; y < bottom; y++) this.down.set(`${left} ${y}`, shape);
      else (shape.flipH === shape.flipV ? this.falling : this.rising).set(`${left} ${top}`, shape);
    }
  }

  /**
   * A merged cell takes each border from the first piece of that side: from column 1 and row 0,
   * two columns wide, its right one is "3 0".
   */
  around(x: number, y: number, columns: number, rows: number, host: DrawingHost): XmlElement[] {
    const sides = [
      ['a:lnL', this.down.get(`${x} ${y}`)],
      ['a:lnR', this.down.get(`${x + columns} ${y}`)],
      ['a:lnT', this.across.get(`${x} ${y}`)],
      ['a:lnB', this.across.get(`${x} ${y + rows}`)],
    ] as const;
    const corners = [
      ['a:lnTlToBr', this.falling.get(`${x} ${y}`)],
      ['a:lnBlToTr', this.rising.get(`${x} ${y}`)],
    ] as const;
    // A side without a line is written as unfilled, while a missing diagonal is left out.
    // DrawingML fixes the order: sides first, then diagonals.
    return [
      ...sides.map(([name, line]) => (line ? lineOf(line.options, host, name) : xml(name, {}, xml('a:noFill')))),
      ...corners.flatMap(([name, line]) => (line ? lineOf(line.options, host, name) : [])),
    ];
  }
}
