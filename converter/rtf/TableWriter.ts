/*
 * Turns RTF row definitions and the blocks of their cells into one `w:tbl` element. All rows of a
 * table are first gathered into a shared grid of columns, because RTF gives places for each row
 * apart while the output needs columns common to all. The definition of the first row then speaks
 * for the whole table, and each row is written against the grid, with spans for the columns its
 * cells cover. Where a definition has a former one, both are turned into properties and the old
 * ones are kept as a tracked change if they differ.
 */
import { wantedWidth } from '../doc/values.ts';
import { isSameElement, type XmlElement, xml } from '../xml/XmlElement.ts';
import { type NamedStyle, styleId } from './parts.ts';
import { border, patternOf, shadeElement, type Tables } from './properties.ts';
import type { Review } from './Review.ts';
import type { Formatting } from './state.ts';

/** A cell as the definition of its row has it. Places are twips from the margin. */
export interface CellDefinition {
  /**
   * Only the right edge is held: a cell begins where the one before ends, or at the start of the
   * row.
   */
  right: number;
  look: Formatting;
  /**
   * Keyed by the whole word with the letter of the side, such as `clbrdrt` for the top.
   */
  borders: Record<string, Formatting>;
}
export interface RowDefinition {
  look: Formatting;
  cells: CellDefinition[];
  borders: Record<string, Formatting>;
  /** How it was before somebody changed it. */
  former?: RowDefinition;
}
/**
 * The cell at an index belongs to the definition at the same index, but there may be fewer or more
 * cells than definitions.
 */
export interface Row {
  definition: RowDefinition;
  cells: XmlElement[][];
  /** Who added it or took it away. */
  review: readonly XmlElement[];
}
/**
 * Each call gives objects of its own, so that no two rows share a look. Without `trleft` such a
 * row begins at 0.
 */
export const newRow = (): RowDefinition => ({ look: {}, cells: [], borders: {} });
export const newCell = (): CellDefinition => ({ right: 0, look: {}, borders: {} });

/**
 * In twips. Edges less than this apart become one column; a distance of exactly 15 begins a new
 * one.
 */
const near = 15;

/**
 * The first word that is set wins. With none, no alignment is written and the cell keeps the usual
 * one, at the top.
 */
const vertical: readonly (readonly [word: string, value: string])[] = [
  ['clvertalc', 'center'],
  ['clvertalb', 'bottom'],
];

const directions: readonly (readonly [word: string, value: string])[] = [
  ['cltxbtlr', 'btLr'],
  ['cltxtbrl', 'tbRl'],
  ['cltxlrtbv', 'lrTbV'],
  ['cltxtbrlv', 'tbRlV'],
];

/** A table beside which text stands. */
function placeElement(look: Formatting): XmlElement | undefined {
  // Takes the first word, in the order written here, whose value is not 0.
  const named = (words: Readonly<Record<string, string>>): string | undefined =>
    Object.entries(words).find(([word]) => look[word])?.[1];
  const xAlign = named({ tposxl: 'left', tposxc: 'center', tposxr: 'right', tposxi: 'inside', tposxo: 'outside' });
  const yAlign = named({ tposyt: 'top', tposyc: 'center', tposyb: 'bottom', tposyin: 'inside', tposyout: 'outside' });
  // A place of 0 is a place too, hence `??` and not `||`.
  const [x, y] = [look['tposx'] ?? look['tposnegx'], look['tposy'] ?? look['tposnegy']];
  // Distances and anchors alone do not take a table out of the text: it needs an alignment or a
  // place.
  if (xAlign === undefined && yAlign === undefined && x === undefined && y === undefined) return undefined;
  // An alignment goes before a number: with `tposxc` and `tposx` both set, only the centring is
  // written.
  return xml('w:tblpPr', {
    'w:leftFromText': look['tdfrmtxtLeft'],
    'w:rightFromText': look['tdfrmtxtRight'],
    'w:topFromText': look['tdfrmtxtTop'],
    'w:bottomFromText': look['tdfrmtxtBottom'],
    'w:vertAnchor': named({ tpvpara: 'text', tpvmrg: 'margin', tpvpg: 'page' }) ?? 'margin',
    'w:horzAnchor': named({ tphcol: 'text', tphmrg: 'margin', tphpg: 'page' }) ?? 'text',
    'w:tblpXSpec': xAlign,
    'w:tblpX': xAlign ? undefined : x,
    'w:tblpYSpec': yAlign,
    'w:tblpY': yAlign ? undefined : y,
  });
}

/** The room around the text of cells, where it is given in twentieths of a point. */
const marginOf = (look: Formatting, prefix: string, side: string): number | undefined =>
  look[`${prefix}f${side}`] === 3 ? look[`${prefix}${side}`] : undefined;

/**
 * A side with 0 is written, one that is undefined is left out, and with no side at all there is no
 * element. The sides come in the order the schema asks for.
 */
function margins(name: string, widths: Readonly<Record<string, number | undefined>>): XmlElement | undefined {
  const all = ['top', 'left', 'bottom', 'right'].flatMap((side) =>
    widths[side] === undefined ? [] : xml(`w:${side}`, { 'w:w': widths[side], 'w:type': 'dxa' }),
  );
  return all.length ? xml(name, {}, all) : undefined;
}

/** The edits that can be made of a cell, by the words that tell them. */
const cellEdits: readonly (readonly [word: string, name: string, kind?: Readonly<Record<string, string>>])[] = [
  ['clins', 'w:cellIns'],
  ['cldel', 'w:cellDel'],
  ['clmrgdr', 'w:cellMerge', { 'w:vMerge': 'rest' }],
  ['clmrgd', 'w:cellMerge', { 'w:vMerge': 'cont' }],
  ['clsplitr', 'w:cellMerge', { 'w:vMergeOrig': 'rest' }],
  ['clsplit', 'w:cellMerge', { 'w:vMergeOrig': 'cont' }],
];

/** The columns of a table by the places where they end, which differ a little from row to row. */
class Grid {
  /** Where the table begins. */
  readonly start: number;
  /**
   * Where each column ends, ascending. The first may be the place where an indented row begins,
   * which makes the room before that row a column.
   */
  private readonly edges: number[] = [];
  /**
   * From every place met in a row to the index of its column, so that places that were drawn
   * together are still found by their exact number.
   */
  private readonly columns = new Map<number, number>();

  constructor(rows: readonly Row[]) {
    // Has to be known before the places are gathered, since `leftOf` measures from it.
    this.start = rows.reduce(
      (least, { definition }) => Math.min(least, definition.look['trleft'] ?? 0),
      Number.POSITIVE_INFINITY,
    );
    const places = new Set(
      rows.flatMap(({ definition }) =>
        [this.leftOf(definition) ?? [], definition.cells.map(({ right }) => right)].flat(),
      ),
    );
    // Compares with the edge that was kept, not with the place before, so that many small steps
    // cannot run into one column. Of 1000, 1010 and 1020, the second joins the first, but the
    // third is 20 away and begins a new column. The sort needs its comparison, as numbers would
    // otherwise be ordered as text.
    for (const place of [...places].sort((first, second) => first - second)) {
      if (!this.edges.length || place - this.edges.at(-1)! >= near) this.edges.push(place);
      this.columns.set(place, this.edges.length - 1);
    }
  }

  /** Where a row begins, for one that stands further in than others. */
  leftOf({ look }: RowDefinition): number | undefined {
    // Gives the place itself, not the distance. With a start of 0, a row at 10 counts as flush and
    // gives undefined, one at 500 gives 500.
    return (look['trleft'] ?? 0) - this.start >= near ? look['trleft'] : undefined;
  }

  /**
   * Answers -1 for a place no row of the grid has, which can happen with former definitions, as
   * these are not gathered.
   */
  indexOf(place: number): number {
    return this.columns.get(place) ?? -1;
  }

  get last(): number {
    return this.edges.length - 1;
  }

  element(): XmlElement {
    // The first column is measured from the start of the table: edges 1100 and 2500 with a start
    // of -100 give 1200 and 1400. No column is narrower than 1.
    const width = (index: number): number => Math.max(1, this.edges[index]! - (this.edges[index - 1] ?? this.start));
    return xml(
      'w:tblGrid',
      {},
      this.edges.map((_, index) => xml('w:gridCol', { 'w:w': width(index) })),
    );
  }
}

/** The parts of a table, in the order of the standard. */
const tableSides = ['w:top', 'w:left', 'w:bottom', 'w:right', 'w:insideH', 'w:insideV'];

/** Which parts of a table its style formats apart. */
const lookParts = [
  ['tbllkhdrrows', 'w:firstRow'],
  ['tbllklastrow', 'w:lastRow'],
  ['tbllkhdrcols', 'w:firstColumn'],
  ['tbllklastcol', 'w:lastColumn'],
  ['tbllknorowband', 'w:noHBand'],
  ['tbllknocolband', 'w:noVBand'],
] as const;

/** Writes tables, which are rows that follow one another. */
export class TableWriter {
  constructor(
    private readonly tables: Tables & { readonly styles: readonly NamedStyle[] },
    private readonly review: Review,
  ) {}

  /**
   * Needs at least one row. Whether widths adapt to the content is also asked of the first row
   * alone.
   */
  table(rows: readonly Row[]): XmlElement {
    const grid = new Grid(rows);
    const { definition } = rows[0]!;
    const look = this.reviewed(definition, this.tableProperties(definition, grid), (former) =>
      this.tableProperties(former, grid),
    );
    return xml(
      'w:tbl',
      {},
      look,
      grid.element(),
      rows.map((row) => this.row(row, grid, Boolean(definition.look['trautofit']))),
    );
  }

  /** Properties with the edits that were made of them, and those before where somebody changed them. */
  private reviewed(
    { look, former }: RowDefinition,
    properties: XmlElement,
    before: (former: RowDefinition) => XmlElement | undefined,
    edits: readonly XmlElement[] = [],
  ): XmlElement {
    // Undefined where there was no such thing before, as for a cell that the former row did not
    // have; then no change is noted.
    const old = former && before(former);
    // Has to be compared before the edits are added, or every edit would make the properties look
    // changed.
    const isChanged = old !== undefined && !isSameElement(old, properties);
    properties.children.push(...edits);
    // The old properties go last, where the schema wants them. Cells use the author and date of
    // their row.
    if (isChanged)
      properties.children.push(this.review.change(`${properties.name}Change`, look['trauth'], look['trdate'], old));
    return properties;
  }

  private sides(name: string, prefix: string, borders: Readonly<Record<string, Formatting>>): XmlElement | undefined {
    const { tables } = this;
    const all = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].flatMap((side) => {
      // `top` becomes `t` and `insideH` becomes `h`, so that the key for a table is `trbrdrt` or
      // `trbrdrh`.
      const key = side.startsWith('inside') ? side.at(-1)!.toLowerCase() : side[0]!;
      return border(`w:${side}`, borders[`${prefix}${key}`], tables) ?? [];
    });
    const slanted = [
      border('w:tl2br', borders[`${prefix}gdlu`], tables),
      border('w:tr2bl', borders[`${prefix}gdll`], tables),
    ].filter((one) => one !== undefined);
    return all.length + slanted.length > 0 ? xml(name, {}, all, slanted) : undefined;
  }

  /** How tables of a style look. */
  ofStyle({ look, borders }: RowDefinition): XmlElement {
    // Unlike in a table itself, `trgaph` does not stand in here for a missing margin: a style says
    // only what it was given.
    const margin = (side: string): number | undefined => marginOf(look, 'trpadd', side);
    return xml(
      'w:tblPr',
      {},
      this.sides('w:tblBorders', 'trbrdr', borders),
      this.shade(look),
      margins('w:tblCellMar', { top: margin('t'), left: margin('l'), bottom: margin('b'), right: margin('r') }),
    );
  }

  private shade(look: Formatting): XmlElement | undefined {
    return shadeElement(this.tables, look['trcbpat'], look['trshdng'], look['trcfpat'], patternOf(look, 'trbg'));
  }

  /** What a table says itself in place of its style, which counts where it says nothing. */
  private upon(style: XmlElement | undefined, own: XmlElement | undefined): XmlElement | undefined {
    if (!style) return own;
    // Sides the style has and the table does not name must be cancelled outright, or they would
    // show through. If the style has top and left borders and the table only a top one, left is
    // written as `nil`; margins get a width of 0.
    const missing = style.children.filter(({ name }) => !own?.child(name));
    const isBorder = style.name === 'w:tblBorders';
    const none = missing.map(({ name }) => xml(name, isBorder ? { 'w:val': 'nil' } : { 'w:w': 0, 'w:type': 'dxa' }));
    const all = [...(own?.children ?? []), ...none];
    // Own sides and cancelled ones are mixed by now, so they are put back into the order of the
    // schema.
    return xml(
      style.name,
      {},
      tableSides.flatMap((side) => all.find(({ name }) => name === side) ?? []),
    );
  }

  private tableProperties({ look, borders }: RowDefinition, { start }: Grid): XmlElement {
    // The kind is compared too, since styles of other kinds may have the same number. One without
    // a name is not used.
    const named = this.tables.styles.find(
      ({ kind, number, name }) => kind === 'table' && number === look['ts'] && name,
    );
    const style = named?.row && this.ofStyle(named.row);
    const tableMargin = (side: string): number | undefined => marginOf(look, 'trpadd', side);
    // A margin of 0 counts as given; only a missing one falls back to half the gap between cells.
    const left = tableMargin('l') ?? look['trgaph'] ?? 0;
    const spacing = marginOf(look, 'trspd', 'l');
    // An aligned table gets no indent. Otherwise the indent reaches the text of the first cell,
    // not its edge: a start of -108 with a margin of 108 gives 0.
    const alignment = look['trqc'] ? 'center' : look['trqr'] ? 'right' : undefined;
    return xml(
      'w:tblPr',
      {},
      style && xml('w:tblStyle', { 'w:val': styleId('table', look['ts']) }),
      placeElement(look),
      look['taprtl'] || look['rtlrow'] ? xml('w:bidiVisual') : undefined,
      wantedWidth('w:tblW', look['trftsWidth'], look['trwWidth']) ?? xml('w:tblW', { 'w:w': 0, 'w:type': 'auto' }),
      alignment ? xml('w:jc', { 'w:val': alignment }) : undefined,
      spacing ? xml('w:tblCellSpacing', { 'w:w': spacing, 'w:type': 'dxa' }) : undefined,
      alignment ? undefined : xml('w:tblInd', { 'w:w': start + left, 'w:type': 'dxa' }),
      this.upon(style?.child('w:tblBorders'), this.sides('w:tblBorders', 'trbrdr', borders)),
      this.shade(look) ??
        (style?.child('w:shd') && xml('w:shd', { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': 'auto' })),
      xml('w:tblLayout', { 'w:type': look['trautofit'] ? 'autofit' : 'fixed' }),
      this.upon(
        style?.child('w:tblCellMar'),
        margins('w:tblCellMar', {
          top: tableMargin('t'),
          left,
          bottom: tableMargin('b'),
          right: tableMargin('r') ?? look['trgaph'] ?? 0,
        }),
      ),
      style && xml('w:tblLook', Object.fromEntries(lookParts.map(([word, name]) => [name, look[word] ? 1 : 0]))),
    );
  }

  private rowProperties(definition: RowDefinition, count: number, grid: Grid): XmlElement {
    const { look, cells } = definition;
    // The sign carries the rule: -300 is exactly 300, 300 is at least 300, and 0 writes no height.
    const height = look['trrh'] ?? 0;
    const left = grid.leftOf(definition);
    // The index of the column that ends where the row begins, so one more than it is the number of
    // columns to skip: index 0 skips one.
    const first = left === undefined ? -1 : grid.indexOf(left);
    // The last cell that is written, not the last defined, so that a row with fewer cells leaves
    // the remaining columns empty behind it.
    const lastCell = cells[count - 1];
    const behind = lastCell ? grid.last - grid.indexOf(lastCell.right) : 0;
    return xml(
      'w:trPr',
      {},
      first >= 0 ? xml('w:gridBefore', { 'w:val': first + 1 }) : undefined,
      behind > 0 ? xml('w:gridAfter', { 'w:val': behind }) : undefined,
      left === undefined ? undefined : xml('w:wBefore', { 'w:w': left - grid.start, 'w:type': 'dxa' }),
      look['trkeep'] ? xml('w:cantSplit') : undefined,
      height
        ? xml('w:trHeight', { 'w:val': Math.abs(height), 'w:hRule': height < 0 ? 'exact' : 'atLeast' })
        : undefined,
      look['trhdr'] ? xml('w:tblHeader') : undefined,
    );
  }

  private row({ definition, cells, review }: Row, grid: Grid, isAutomatic: boolean): XmlElement {
    const rowLook = this.reviewed(
      definition,
      this.rowProperties(definition, cells.length, grid),
      (former) => this.rowProperties(former, former.cells.length, grid),
      review,
    );
    const left = grid.leftOf(definition);
    // The column in which the cell before ended; -1 stands for the start of the table.
    let before = left === undefined ? -1 : grid.indexOf(left);
    const made = cells.flatMap((blocks, place) => {
      const cell = definition.cells[place];
      // A cell without a definition takes one column.
      const edge = cell ? grid.indexOf(cell.right) : before + 1;
      // With columns ending at 1000, 2000 and 3000, cells ending at 1000 and 3000 have the indexes
      // 0 and 2 and span 1 and 2. Two edges may fall into one column, but a cell still covers at
      // least one.
      const span = Math.max(1, edge - before);
      // Set before joined cells are left out, so that the next cell counts from their end.
      before = edge;
      // Cells that were joined to the one before add their room to it.
      if (cell?.look['clmrg']) return [];
      let joined = span;
      let right = cell?.right ?? 0;
      // Looks ahead over the cells joined to this one. If it ends at 1000 and those at 2000 and
      // 3000 joined it, `joined` grows from 1 to 3 and `right` becomes 3000.
      for (let next = place + 1; definition.cells[next]?.look['clmrg']; next++) {
        joined += Math.max(1, grid.indexOf(definition.cells[next]!.right) - grid.indexOf(right));
        right = definition.cells[next]!.right;
      }
      const width = cell ? right - (definition.cells[place - 1]?.right ?? left ?? grid.start) : 0;
      // What a cell wants for itself says nothing of those that joined it.
      const isWanted = isAutomatic && right === cell?.right;
      // Old and new properties get the same computed width and span, so that these never count as
      // a change by themselves.
      const properties = (one: CellDefinition): XmlElement => this.cellProperties(one, width, joined, isWanted);
      const look = this.reviewed(
        definition,
        properties(cell ?? newCell()),
        ({ cells: { [place]: old } }) => old && properties(old),
        this.cellEdit(cell?.look ?? {}),
      );
      // A cell must end with a paragraph, so an empty one is added where it has no blocks or ends
      // with a table.
      return xml('w:tc', {}, look, blocks.at(-1)?.name === 'w:p' ? blocks : [...blocks, xml('w:p')]);
    });
    return xml('w:tr', {}, rowLook, made);
  }

  private cellProperties(
    { look, borders }: CellDefinition,
    width: number,
    joined: number,
    isWanted: boolean,
  ): XmlElement {
    const { clcbpat, clshdng, clcfpat } = look;
    const direction = directions.find(([word]) => look[word])?.[1];
    const alignedAt = vertical.find(([word]) => look[word])?.[1];
    // A cell with both words begins a new join.
    const merge = look['clvmgf'] ? 'restart' : look['clvmrg'] ? 'continue' : undefined;
    const cellMargin = (side: string): number | undefined => marginOf(look, 'clpad', side);
    return xml(
      'w:tcPr',
      {},
      (isWanted && wantedWidth('w:tcW', look['clftsWidth'], look['clwWidth'])) ||
        xml('w:tcW', { 'w:w': width, 'w:type': 'dxa' }),
      joined > 1 ? xml('w:gridSpan', { 'w:val': joined }) : undefined,
      merge ? xml('w:vMerge', { 'w:val': merge }) : undefined,
      this.sides('w:tcBorders', 'clbrdr', borders),
      shadeElement(this.tables, clcbpat, clshdng, clcfpat, patternOf(look, 'clbg')),
      look['clNoWrap'] ? xml('w:noWrap') : undefined,
      // The words for top and left are exchanged in cells: all programs write them so.
      margins('w:tcMar', {
        top: cellMargin('l'),
        left: cellMargin('t'),
        bottom: cellMargin('b'),
        right: cellMargin('r'),
      }),
      direction ? xml('w:textDirection', { 'w:val': direction }) : undefined,
      look['clFitText'] ? xml('w:tcFitText') : undefined,
      alignedAt ? xml('w:vAlign', { 'w:val': alignedAt }) : undefined,
      look['clhidemark'] ? xml('w:hideMark') : undefined,
    );
  }

  /** Who added a cell, took it away, or joined it with others. */
  private cellEdit(look: Formatting): XmlElement[] {
    // Only one edit is told of a cell, the first in the order of the list.
    const edit = cellEdits.find(([word]) => look[word]);
    if (!edit) return [];
    const [word, name, kind] = edit;
    // Joins and splits share the words for author and date: `clsplitr` looks for `clmrgdauth`,
    // while `clins` has its own `clinsauth`.
    const whose = word.startsWith('clins') || word.startsWith('cldel') ? word : 'clmrgd';
    const element = this.review.change(name, look[`${whose}auth`], look[`${whose}dttm`]);
    for (const [attribute, value] of Object.entries(kind ?? {})) element.set(attribute, value);
    return [element];
  }
}
