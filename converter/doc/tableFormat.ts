/*
 * Gathers the property changes at the end of a table row into a RowFormat, and makes a table
 * element of such rows. On reading, the entries of one lookup by code change a fresh RowFormat in
 * the order of the list, so changes to cells work only on cells that an earlier change has made.
 * Where a change is on record, the properties before it are read into a second RowFormat, and both
 * are later written and compared. On writing, makeTable first gives every row with cells a full
 * set of edges, then merges the edges of all rows into one grid, by which each row counts its
 * spans.
 */
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { beforeChange, type TakeProperty } from './sprms.ts';
import { readTime } from './tables.ts';
import {
  type Attributes,
  colorAt,
  type FloatPlace,
  floatPlace,
  longBorder,
  longShading,
  shortBorder,
  shortShading,
  textDirections,
  wantedWidth,
} from './values.ts';

const sides = ['top', 'left', 'bottom', 'right'] as const;
const tableSides = [...sides, 'insideH', 'insideV'] as const;
/** The sides of a cell, and the lines across it. */
const cellSides = [...sides, 'tl2br', 'tr2bl'] as const;
/**
 * Borders are written in this order whatever order they were read in. The open standard asks for
 * it, and texts of two border lists can only be compared because of it.
 */
const allSides = [...tableSides, 'tl2br', 'tr2bl'] as const;
type Side = (typeof allSides)[number];
type Borders = Partial<Record<Side, Attributes>>;
type Margins = Partial<Record<(typeof sides)[number], number>>;

/** What a width may be: a share of the whole, in fiftieths of a percent. */
const share = 2;

interface Cell {
  /** Of a row of cells that are joined: the first has another number than those that follow. */
  joined: number;
  /**
   * Zero for a cell that is not joined to others above or below. With the bit of 2 set it begins a
   * joined column of cells, with 1 alone it continues one.
   */
  joinedDown: number;
  /**
   * An index into textDirections.
   */
  direction: number;
  alignment: number;
  isUnbroken: boolean;
  fitsText: boolean;
  /** Its last mark takes no height. */
  hidesMark: boolean;
  /** Its share of the table's width, where it has one. */
  share?: number;
  /**
   * borderColors writes into these objects, so no two cells may share one.
   */
  borders: Borders;
  margins: Margins;
  shading?: Attributes;
}

interface Floating extends FloatPlace {
  left?: number;
  right?: number;
  top?: number;
  bottom?: number;
}

export interface RowFormat {
  /**
   * In twentieths of a point, from left to right, one more than there are cells: cell i lies
   * between edges[i] and edges[i + 1]. Whatever adds or removes cells must keep both lists in
   * step.
   */
  edges: number[];
  cells: Cell[];
  /**
   * Negative for an exact height, positive for the least height, zero for none of its own.
   */
  height: number;
  isHeader: boolean;
  isUnbroken: boolean;
  isRightToLeft: boolean;
  isAutomatic: boolean;
  /** As wide as it needs to be, a share of the text's width, or as wide as it is. */
  wanted?: { readonly kind: number; readonly width: number };
  /**
   * Serves as left and right cell margin where the margins name none, and counts into the place of
   * the whole table.
   */
  halfGap: number;
  alignment: number;
  spacing: number;
  /**
   * Stays -1 where no property names a style.
   */
  style: number;
  /** Which parts of a table its style formats apart. */
  look: number;
  /** How many rows and columns have one look, where a style changes between two. */
  bands: { rows: number; columns: number };
  /** What a style says of all cells. */
  eachCell: Cell;
  isAlone: boolean;
  borders: Borders;
  margins: Margins;
  shading?: Attributes;
  floating: Floating;
  /** Who changed the format of the table here, and the one before. */
  changed?: { readonly author: number; readonly date: string | undefined; readonly before?: RowFormat };
}

/**
 * Makes a new object at each call, because the rules change cells, their borders and their margins
 * in place.
 */
const newCell = (): Cell => ({
  joined: 0,
  joinedDown: 0,
  direction: 0,
  alignment: 0,
  isUnbroken: false,
  fitsText: false,
  hidesMark: false,
  borders: {},
  margins: {},
});

/**
 * Changes the row in place; the value comes without its code and without the length before it.
 */
type Apply = (row: RowFormat, value: Bytes) => void;

/** Cells from one number up to another. */
const eachCell = (row: RowFormat, value: Bytes, change: (cell: Cell) => void): void => {
  // The first number is included and the second is not, so 1 and 3 mean the cells 1 and 2. Numbers
  // beyond the last cell are cut off by slice, and no cells are made for them.
  for (const cell of row.cells.slice(value.u8(0), value.u8(1))) change(cell);
};

/**
 * Ten bytes for each cell, counted from the given one: the second entry of the list that begins at
 * 22 is for cell 23. An entry that gives no shading leaves the earlier one.
 */
const shadings =
  (first: number): Apply =>
  ({ cells }, value) => {
    for (let i = 0; i * 10 + 10 <= value.length; i++) {
      const cell = cells[first + i];
      if (cell) cell.shading = longShading(value, i * 10) ?? cell.shading;
    }
  };

/**
 * Four bytes for each cell. Only a border that is there already gets the color, so this has an
 * effect only after the borders themselves were set.
 */
const borderColors =
  (side: Side): Apply =>
  ({ cells }, value) => {
    cells.forEach((cell, index) => {
      const border = cell.borders[side];
      if (border && border['w:val'] !== 'nil' && index * 4 + 4 <= value.length) {
        border['w:color'] = colorAt(value, index * 4);
      }
    });
  };

/**
 * Begins the row anew: edges and cells are replaced, and what earlier changes said of single cells
 * is gone. The value holds a count, one more edge than that with two bytes each, and then a record
 * of 20 bytes for each cell. With 2 cells the edges are at 1, 3 and 5, and the records at 7 and
 * 27.
 */
const defineCells: Apply = (row, value) => {
  const count = value.u8(0);
  row.edges = Array.from({ length: count + 1 }, (_, index) => value.i16(1 + index * 2));
  const records = 1 + (count + 1) * 2;
  row.cells = Array.from({ length: count }, (_, index) => {
    const cell = newCell();
    const at = records + index * 20;
    // The list of records may end before the cells do; those without a record keep the plain look.
    if (at + 20 > value.length) return cell;
    const flags = value.u16(at);
    // The lowest two bits join cells sideways, the next three turn the text, then come two for
    // joining down and two for the alignment. Bits 9 to 11 tell the kind of the width, and single
    // flags follow from bit 12.
    cell.joined = flags & 3;
    cell.direction = (flags >> 2) & 7;
    cell.joinedDown = (flags >> 5) & 3;
    cell.alignment = (flags >> 7) & 3;
    cell.fitsText = (flags & 0x1000) !== 0;
    cell.isUnbroken = (flags & 0x2000) !== 0;
    cell.hidesMark = (flags & 0x4000) !== 0;
    // Other kinds of width are left to the edges, which tell it already.
    if (((flags >> 9) & 7) === share) cell.share = value.u16(at + 2);
    sides.forEach((side, place) => {
      // The four borders follow the first four bytes of the record, four bytes each, in the order
      // of the sides.
      const border = shortBorder(value, at + 4 + place * 4);
      if (border) cell.borders[side] = border;
    });
    return cell;
  });
};

const tableBorders =
  (read: typeof shortBorder, size: number): Apply =>
  (row, value) => {
    tableSides.forEach((side, index) => {
      // A missing border is said outright, so that it also stands against what a style would draw
      // there.
      row.borders[side] = read(value, index * size) ?? { 'w:val': 'none' };
    });
  };

/**
 * The first two bytes give the range of cells, the third has a bit for each side, and the border
 * begins at byte 3. Bits of 5 mean top and bottom, as 1 is the first side and 4 the third.
 */
const cellBorders =
  (read: typeof shortBorder): Apply =>
  (row, value) => {
    const border = read(value, 3) ?? { 'w:val': 'nil' };
    eachCell(row, value, (cell) => {
      cellSides.forEach((side, index) => {
        // Each side gets a copy, or a later change of color in one cell would show in all of them.
        if (value.u8(2) & (1 << index)) cell.borders[side] = { ...border };
      });
    });
  };

/** A margin in twentieths of a point, for the sides that the bits name. */
const setMargins = (margins: Margins, value: Bytes): void => {
  // Byte 3 is the kind of the width. For kinds other than 0 and 3 the earlier margins stay.
  if (value.u8(3) !== 3 && value.u8(3) !== 0) return;
  sides.forEach((side, index) => {
    if (value.u8(2) & (1 << index)) margins[side] = value.u16(4);
  });
};

const mostCells = 63;

/** Takes a change to the rows of a table that was saved in haste: cells that came, went, or were joined. */
const insertCells: Apply = ({ edges, cells }, value) => {
  const [first, width] = [value.u8(0), value.u16(2)];
  // Limits the new cells by how many the row already has: with 60 cells there, at most 3 come in.
  const count = Math.min(value.u8(1), Math.max(mostCells - cells.length, 0));
  if (edges.length === 0) edges.push(0);
  // Those between the last cell and the new ones come along.
  while (cells.length < first) {
    cells.push(newCell());
    edges.push(edges[edges.length - 1]! + width);
  }
  const start = edges[first]!;
  const added = Array.from({ length: count }, (_, index) => start + (index + 1) * width);
  // The edges behind move before the new ones are put in, or those would move as well. One cell of
  // 50 put in at 1 turns 0, 100, 200 into 0, 100, 250 and then into 0, 100, 150, 250.
  for (let at = first + 1; at < edges.length; at++) edges[at]! += count * width;
  edges.splice(first + 1, 0, ...added);
  cells.splice(first, 0, ...added.map(newCell));
};
const deleteCells: Apply = ({ edges, cells }, value) => {
  const first = value.u8(0);
  const last = Math.min(value.u8(1), cells.length);
  if (last <= first) return;
  // Must be measured while both edges are still there. Taking cell 1 out of 0, 100, 150, 250 gives
  // a width of 50, leaves 0, 100, 250, and moves the last edge to 200.
  const width = edges[last]! - edges[first]!;
  cells.splice(first, last - first);
  edges.splice(first + 1, last - first);
  for (let at = first + 1; at < edges.length; at++) edges[at]! -= width;
};
const resizeCells: Apply = ({ edges, cells }, value) => {
  const width = value.u16(2);
  for (let cell = value.u8(0); cell < Math.min(value.u8(1), cells.length); cell++) {
    // All edges to the right move along, so the cells behind keep their widths: with 0, 100, 300
    // and a width of 150 for cell 0, the change is 50 and the edges become 0, 150, 350. Going from
    // left to right, each step starts from an edge that is already in its final place.
    const change = edges[cell]! + width - edges[cell + 1]!;
    for (let at = cell + 1; at < edges.length; at++) edges[at]! += change;
  }
};
const joinCells =
  (isJoined: boolean): Apply =>
  (row, value) => {
    let isFirst = true;
    eachCell(row, value, (cell) => {
      // The first gets another number than the rest, by which rowToXml finds where a joined cell
      // begins. Parting sets all of them back to zero.
      cell.joined = isJoined ? (isFirst ? 1 : 2) : 0;
      isFirst = false;
    });
  };
/**
 * For changes that give one byte, the third, to a range of cells.
 */
const ofCells =
  (change: (cell: Cell, value: number) => void): Apply =>
  (row, value) =>
    eachCell(row, value, (cell) => change(cell, value.u8(2)));

const floats =
  (name: keyof Floating): Apply =>
  ({ floating }, value) => {
    // The anchors are bits in a single byte; all others are signed, since a place may lie left of
    // or above its anchor.
    floating[name] = name === 'anchors' ? value.u8(0) : value.i16(0);
  };

/**
 * The name eachCell means the field of the row here, which hides the function of the same name.
 */
const cellOfStyle =
  (side: Side): Apply =>
  ({ eachCell }, value) => {
    eachCell.borders[side] = longBorder(value) ?? { 'w:val': 'nil' };
  };

/**
 * Keeps bits 5 to 10.
 */
const styledParts = 0x7e0;
/** Parts the properties before a change from those after it. */
const wall = 13928;

const turn: Apply = (row, value) => {
  row.isRightToLeft = value.u16(0) !== 0;
};

/**
 * By the code of the property. Codes without an entry are passed over, and where several codes set
 * one field, the last in the list wins. The upper three bits of a code fix the length of its value
 * in eachProperty, and an entry must not read beyond it: 13315 >> 13 is 1, which means one byte,
 * and 21504 >> 13 is 2, which means two.
 */
const rules: Readonly<Record<number, Apply>> = {
  21504: (row, value) => {
    row.alignment = value.u16(0);
  },
  21642: (row, value) => {
    row.alignment = value.u16(0);
  },
  38401: ({ edges, halfGap }, value) => {
    // Moves the whole row so that its text, not its edge, begins at the value. With a first edge
    // of -108, a half gap of 108 and a value of 720, the shift is 720 and the first edge comes to
    // 612. It works with the edges and the gap known so far, so the order in the list matters.
    const shift = value.i16(0) - ((edges[0] ?? 0) + halfGap);
    for (let i = 0; i < edges.length; i++) edges[i]! += shift;
  },
  38402: (row, value) => {
    row.halfGap = value.i16(0);
  },
  13315: (row, value) => {
    row.isUnbroken = value.u8(0) !== 0;
  },
  13414: (row, value) => {
    row.isUnbroken = value.u8(0) !== 0;
  },
  13316: (row, value) => {
    row.isHeader = value.u8(0) !== 0;
  },
  37895: (row, value) => {
    row.height = value.i16(0);
  },
  22027: turn,
  22116: turn,
  13845: (row, value) => {
    row.isAutomatic = value.u8(0) !== 0;
  },
  62996: (row, value) => {
    row.wanted = { kind: value.u8(0), width: value.u16(1) };
  },
  54837: (row, value) =>
    eachCell(row, value, (cell) => {
      // Any other kind sets zero, which also replaces a share from the cell's record.
      cell.share = value.u8(2) === share ? value.u16(3) : 0;
    }),
  29706: (row, value) => {
    row.look = value.u16(2) & styledParts;
  },
  13413: (row, value) => {
    row.isAlone = value.u8(0) !== 0;
  },
  54887: (row, value) => {
    // The properties from before are not known yet at this point; readRowFormat adds them.
    if (value.u8(0)) row.changed = { author: value.u16(1), date: readTime(value.u32(3)) };
  },
  13448: ({ bands }, value) => {
    bands.rows = value.u8(0);
  },
  13449: ({ bands }, value) => {
    bands.columns = value.u8(0);
  },
  54399: cellOfStyle('top'),
  54912: cellOfStyle('bottom'),
  54913: cellOfStyle('left'),
  54914: cellOfStyle('right'),
  54915: cellOfStyle('insideH'),
  54916: cellOfStyle('insideV'),
  54917: cellOfStyle('tl2br'),
  54918: cellOfStyle('tr2bl'),
  54919: ({ eachCell }, value) => {
    eachCell.shading = longShading(value);
  },
  13436: ({ eachCell }, value) => {
    eachCell.alignment = value.u8(0);
  },
  13437: ({ eachCell }, value) => {
    eachCell.isUnbroken = value.u8(0) !== 0;
  },
  22074: (row, value) => {
    row.style = value.u16(0);
  },
  30241: insertCells,
  22050: deleteCells,
  30243: resizeCells,
  22052: joinCells(true),
  22053: joinCells(false),
  30249: ofCells((cell, value) => {
    cell.direction = value & 7;
  }),
  63030: ofCells((cell, value) => {
    cell.fitsText = value !== 0;
  }),
  54841: ofCells((cell, value) => {
    cell.isUnbroken = value !== 0;
  }),
  54850: ofCells((cell, value) => {
    cell.hidesMark = value !== 0;
  }),
  54792: defineCells,
  54789: tableBorders(shortBorder, 4),
  54803: tableBorders(longBorder, 8),
  54793: ({ cells }, value) => {
    cells.forEach((cell, index) => {
      if (index * 2 + 2 <= value.length) cell.shading = shortShading(value.u16(index * 2));
    });
  },
  54802: shadings(0),
  54806: shadings(22),
  54796: shadings(44),
  54810: borderColors('top'),
  54811: borderColors('left'),
  54812: borderColors('bottom'),
  54813: borderColors('right'),
  54816: cellBorders(shortBorder),
  54831: cellBorders(longBorder),
  54827: ({ cells }, value) => {
    const cell = cells[value.u8(0)];
    if (cell) cell.joinedDown = value.u8(1);
  },
  54828: (row, value) =>
    eachCell(row, value, (cell) => {
      cell.alignment = value.u8(2);
    }),
  54829: (row, value) =>
    eachCell(row, value, (cell) => {
      // Unlike the lists for many cells, this also takes the shading away where the value gives
      // none.
      cell.shading = longShading(value, 2);
    }),
  54880: (row, value) => {
    row.shading = longShading(value);
  },
  54834: (row, value) => eachCell(row, value, (cell) => setMargins(cell.margins, value)),
  // The range in the first two bytes is not looked at here, as these margins are for the whole
  // table.
  54836: ({ margins }, value) => setMargins(margins, value),
  54846: ({ margins }, value) => setMargins(margins, value),
  54835: (row, value) => {
    row.spacing = value.u16(4);
  },
  13837: floats('anchors'),
  37902: floats('x'),
  37903: floats('y'),
  37904: floats('left'),
  37905: floats('top'),
  37918: floats('right'),
  37919: floats('bottom'),
};

function applyAll(each: (take: TakeProperty) => void): RowFormat {
  // Each walk starts from objects of its own, so the format before a change and the one after it
  // share nothing that a rule could alter.
  const row: RowFormat = {
    edges: [],
    cells: [],
    height: 0,
    isHeader: false,
    isUnbroken: false,
    isRightToLeft: false,
    isAutomatic: false,
    halfGap: 0,
    alignment: 0,
    spacing: 0,
    style: -1,
    look: 0,
    bands: { rows: 0, columns: 0 },
    eachCell: newCell(),
    isAlone: false,
    borders: {},
    margins: {},
    floating: {},
  };
  each((code, value) => rules[code]?.(row, value));
  return row;
}

/** Reads what a walk through the properties at the end of a row hands over. */
export function readRowFormat(each: (take: TakeProperty) => void): RowFormat {
  const row = applyAll(each);
  // The walk must be one that can be repeated: it runs once for the format of now, once to count
  // the walls and once more for the format before. If no wall is found, `before` stays out, and no
  // change is written.
  const before = row.changed && beforeChange(each, wall);
  if (before) row.changed = { ...row.changed!, before: applyAll(before) };
  return row;
}

export interface Row {
  readonly format: RowFormat;
  /** What stands in each cell. */
  readonly cells: readonly XmlElement[][];
  /** Who added the row or took it away. */
  readonly review: readonly (XmlElement | undefined)[];
  /** Makes the element that tells of a change, with what was before. */
  readonly noteChange: (name: string, before: XmlElement) => XmlElement;
}

type Look = readonly (XmlElement | undefined)[];

/** What somebody has changed in a list of properties; nothing where it is the same as before. */
function changeOf(
  { format, noteChange }: Row,
  name: string,
  lookOf: (format: RowFormat) => Look,
): XmlElement | undefined {
  const before = format.changed?.before;
  if (!before) return undefined;
  // Both are built by the same function and compared as text, so only differences that show in the
  // written elements count.
  const [now, then] = [format, before].map((one) => xml(`w:${name}`, {}, lookOf(one)));
  return elementToText(now!) === elementToText(then!) ? undefined : noteChange(`w:${name}Change`, then!);
}

const alignments = ['top', 'center', 'bottom'];
const value = (name: string, word: string | number | undefined): XmlElement | undefined =>
  word === undefined ? undefined : xml(name, { 'w:val': word });

const bordersToXml = (name: string, borders: Borders): XmlElement | undefined => {
  const found = allSides.flatMap((side) => (borders[side] ? [xml(`w:${side}`, borders[side])] : []));
  return found.length > 0 ? xml(name, {}, found) : undefined;
};

const marginsToXml = (name: string, margins: Margins): XmlElement | undefined => {
  const found = sides.flatMap((side) => {
    const width = margins[side];
    // A margin of zero is written, since it differs from one that is not given.
    return width === undefined ? [] : [xml(`w:${side}`, { 'w:w': width, 'w:type': 'dxa' })];
  });
  return found.length > 0 ? xml(name, {}, found) : undefined;
};

/** What a style says of tables, or of a part of them, and of their cells. */
export function tableStyleProperties({ borders, margins, bands, eachCell }: RowFormat): XmlElement[] {
  const table = xml(
    'w:tblPr',
    {},
    bands.rows ? value('w:tblStyleRowBandSize', bands.rows) : undefined,
    bands.columns ? value('w:tblStyleColBandSize', bands.columns) : undefined,
    bordersToXml('w:tblBorders', borders),
    marginsToXml('w:tblCellMar', margins),
  );
  const cell = xml(
    'w:tcPr',
    {},
    bordersToXml('w:tcBorders', eachCell.borders),
    eachCell.shading ? xml('w:shd', eachCell.shading) : undefined,
    eachCell.isUnbroken ? xml('w:noWrap') : undefined,
    eachCell.alignment ? value('w:vAlign', alignments[eachCell.alignment]) : undefined,
  );
  // An element without children says nothing, so the result may have two elements, one or none.
  return [table, cell].filter(({ children }) => children.length > 0);
}

const defaultWidth = 1440;
/** Edges that are nearer to each other are those of one column. */
const sameColumn = 12;

/** The columns between all edges of a table's rows. */
class Columns {
  /**
   * In rising order, each more than sameColumn beyond the one before it.
   */
  readonly edges: number[] = [];

  constructor(rows: readonly Row[]) {
    const all = rows.flatMap(({ format }) => format.edges).sort((a, b) => a - b);
    for (const edge of all) {
      const last = this.edges[this.edges.length - 1];
      // Measures from the last edge that was kept, not from the last one seen. Of 0, 10 and 20 the
      // edge at 10 falls to 0, while 20 is kept, being 20 away from 0.
      if (last === undefined || edge - last > sameColumn) this.edges.push(edge);
    }
  }

  /**
   * Finds the last kept edge that is not beyond the given one. As the smallest edge of a cluster
   * is the one kept, its neighbors come to the same index: among 0 and 1000, an edge of 1010 gives
   * 1. An edge before all others gives 0.
   */
  indexOf(edge: number): number {
    let index = this.edges.length - 1;
    while (index > 0 && this.edges[index]! > edge) index--;
    return Math.max(index, 0);
  }

  widths(): number[] {
    return this.edges.slice(1).map((edge, index) => edge - this.edges[index]!);
  }
}

/**
 * The order is that of the open standard. Width, span and joining down are not part of it, so a
 * change in these alone is not noted as a change of the cell.
 */
const lookOfCell = (cell: Cell): Look => [
  bordersToXml('w:tcBorders', cell.borders),
  cell.shading ? xml('w:shd', cell.shading) : undefined,
  cell.isUnbroken ? xml('w:noWrap') : undefined,
  marginsToXml('w:tcMar', cell.margins),
  value('w:textDirection', textDirections[cell.direction]),
  cell.fitsText ? xml('w:tcFitText') : undefined,
  cell.alignment ? value('w:vAlign', alignments[cell.alignment]) : undefined,
  cell.hidesMark ? xml('w:hideMark') : undefined,
];

/**
 * A height of -240 is written as exactly 240, one of 240 as at least that.
 */
const lookOfRow = ({ height, isUnbroken, isHeader }: RowFormat): Look => [
  isUnbroken ? xml('w:cantSplit') : undefined,
  height ? xml('w:trHeight', { 'w:val': Math.abs(height), 'w:hRule': height < 0 ? 'exact' : 'atLeast' }) : undefined,
  isHeader ? xml('w:tblHeader') : undefined,
];

function cellToXml(
  cell: Cell,
  content: readonly XmlElement[],
  width: XmlElement,
  span: number,
  change: XmlElement | undefined,
): XmlElement {
  const properties = xml(
    'w:tcPr',
    {},
    width,
    span > 1 ? value('w:gridSpan', span) : undefined,
    cell.joinedDown ? xml('w:vMerge', { 'w:val': cell.joinedDown & 2 ? 'restart' : 'continue' }) : undefined,
    lookOfCell(cell),
    change,
  );
  // The open standard wants a paragraph at the end of each cell. An empty cell and one that ends
  // with an inner table get an empty one.
  const needsEnd = content[content.length - 1]?.name !== 'w:p';
  return xml('w:tc', {}, properties, content, needsEnd ? xml('w:p') : undefined);
}

/**
 * Relies on makeTable having given the row an edge on both sides of each cell.
 */
function rowToXml(source: Row, columns: Columns, exceptions: XmlElement | undefined): XmlElement {
  const { format, cells, review } = source;
  const { edges } = format;
  const first = columns.indexOf(edges[0]!);
  const last = columns.indexOf(edges[edges.length - 1]!);
  // Counts the columns right of the row's end. In a grid of 0, 1000, 2000, 3000, a row from 1000
  // to 2000 has first 1 and last 2, so one column is left free on either side.
  const behind = columns.edges.length - 1 - last;
  const properties = xml(
    'w:trPr',
    {},
    first > 0 ? value('w:gridBefore', first) : undefined,
    behind > 0 ? value('w:gridAfter', behind) : undefined,
    first > 0 ? xml('w:wBefore', { 'w:w': edges[0]! - columns.edges[0]!, 'w:type': 'dxa' }) : undefined,
    lookOfRow(format),
    review,
    changeOf(source, 'trPr', lookOfRow),
  );
  const row = xml('w:tr', {}, exceptions, properties);
  for (let i = 0; i < cells.length; ) {
    const cell = format.cells[i] ?? newCell();
    let next = i + 1;
    while (cell.joined && next < cells.length) {
      const { joined } = format.cells[next] ?? cell;
      // Joined cells run on while their number differs from that of the first: 1, 2, 2, 1, 2 makes
      // one cell of three and one of two. A cell without a format ends the run too, since it is
      // taken to have the number of the first.
      if (!joined || joined === cell.joined) break;
      next++;
    }
    const start = edges[i]!;
    const end = edges[next]!;
    // A very narrow cell may have both edges in one column of the grid, and still takes up one.
    const span = Math.max(columns.indexOf(end) - columns.indexOf(start), 1);
    const change = changeOf(source, 'tcPr', (one) => lookOfCell(one.cells[i] ?? newCell()));
    // Cells that were joined have the room of all.
    const isOne = next === i + 1;
    const ownShare = isOne && format.isAutomatic ? wantedWidth('w:tcW', share, cell.share) : undefined;
    // Else it is as wide as the program made it that knew all fonts.
    const width = ownShare ?? xml('w:tcW', { 'w:w': end - start, 'w:type': 'dxa' });
    row.children.push(cellToXml(cell, cells[i]!, width, span, change));
    i = next;
  }
  return row;
}

function tableProperties(format: RowFormat, width: number, styleId: string | undefined): XmlElement {
  const { floating } = format;
  const place = floatPlace(floating);
  // Distances to the text around do not make a table float by themselves; an anchor or a place
  // does.
  const isFloating = Boolean(floating.anchors || floating.x || floating.y);
  // Margins of the table's own win over the half gap. The left one also goes into the indent: a
  // first edge of -108 with a margin of 108 gives 0.
  const margins = { left: format.halfGap, right: format.halfGap, ...format.margins };
  return xml(
    'w:tblPr',
    {},
    value('w:tblStyle', styleId),
    isFloating
      ? xml('w:tblpPr', {
          'w:leftFromText': floating.left ?? 0,
          'w:rightFromText': floating.right ?? 0,
          'w:topFromText': floating.top ?? 0,
          'w:bottomFromText': floating.bottom ?? 0,
          'w:vertAnchor': place['verticalAnchor'],
          'w:horzAnchor': place['horizontalAnchor'],
          'w:tblpXSpec': place['xWord'],
          'w:tblpX': place['x'],
          'w:tblpYSpec': place['yWord'],
          'w:tblpY': place['y'],
        })
      : undefined,
    isFloating && format.isAlone ? value('w:tblOverlap', 'never') : undefined,
    format.isRightToLeft ? xml('w:bidiVisual') : undefined,
    (format.isAutomatic && format.wanted && format.wanted.kind <= share
      ? wantedWidth('w:tblW', format.wanted.kind, format.wanted.width)
      : undefined) ?? xml('w:tblW', { 'w:w': width, 'w:type': 'dxa' }),
    format.alignment ? value('w:jc', ['left', 'center', 'right'][format.alignment]) : undefined,
    format.spacing ? xml('w:tblCellSpacing', { 'w:w': format.spacing, 'w:type': 'dxa' }) : undefined,
    xml('w:tblInd', { 'w:w': format.edges[0]! + (margins.left ?? 0), 'w:type': 'dxa' }),
    bordersToXml('w:tblBorders', format.borders),
    format.shading ? xml('w:shd', format.shading) : undefined,
    xml('w:tblLayout', { 'w:type': format.isAutomatic ? 'autofit' : 'fixed' }),
    marginsToXml('w:tblCellMar', margins),
    xml('w:tblLook', { 'w:val': format.look.toString(16).toUpperCase().padStart(4, '0') }),
  );
}

/** Makes a table of its rows, each of which has edges of its own. */
export function makeTable(rows: readonly Row[], styleId: (style: number) => string | undefined): XmlElement {
  for (const { format, cells } of rows) {
    // A damaged row has cells without edges.
    const { edges } = format;
    // Missing edges are added at the usual width, and surplus ones are cut off. Two cells with no
    // edges get 0, 1440 and 2880. This has to be done for all rows before the grid is made, as the
    // grid is built from these same lists.
    if (edges.length === 0) edges.push(0);
    while (edges.length <= cells.length) edges.push(edges[edges.length - 1]! + defaultWidth);
    edges.length = Math.max(cells.length, 1) + 1;
  }
  const columns = new Columns(rows);
  // There must be at least one row. The first one speaks for the whole table: its look, its place
  // and the change noted for it.
  const { format } = rows[0]!;
  const widths = columns.widths();
  const width = widths.reduce((sum, column) => sum + column, 0);
  const lookOfTable = (one: RowFormat): readonly XmlElement[] => {
    // Where its columns were is not told apart from where they are.
    return tableProperties({ ...one, edges: format.edges }, width, styleId(one.style)).children;
  };
  const table = xml(
    'w:tbl',
    {},
    xml('w:tblPr', {}, lookOfTable(format), changeOf(rows[0]!, 'tblPr', lookOfTable)),
    xml(
      'w:tblGrid',
      {},
      widths.map((column) => xml('w:gridCol', { 'w:w': column })),
    ),
  );
  const usual = bordersToXml('w:tblBorders', format.borders);
  // Only rows whose borders differ from those of the first row need to name them again as an
  // exception.
  const usualText = usual && elementToText(usual);
  for (const row of rows) {
    const own = bordersToXml('w:tblBorders', row.format.borders);
    const isOther = own && elementToText(own) !== usualText;
    table.children.push(rowToXml(row, columns, isOther ? xml('w:tblPrEx', {}, own) : undefined));
  }
  return table;
}
