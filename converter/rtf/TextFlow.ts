import type { TargetLinks } from '../binary/state.ts';
import { wantedWidth } from '../doc/values.ts';
import { writeEarly } from '../xml/writeEarly.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { border, patternOf, shadeElement, type Tables } from './properties.ts';
import type { Formatting } from './state.ts';

/** A cell as the definition of its row has it. Places are twips from the margin. */
export interface CellDefinition {
  right: number;
  look: Formatting;
  borders: Record<string, Formatting>;
}
export interface RowDefinition {
  look: Formatting;
  cells: CellDefinition[];
  borders: Record<string, Formatting>;
}
interface Row {
  definition: RowDefinition;
  cells: XmlElement[][];
  /** Who added it or took it away. */
  review: readonly XmlElement[];
}
/** The blocks of one depth: those of the text itself, or those of a cell of a table. */
interface Level {
  blocks: XmlElement[];
  cells: XmlElement[][];
  rows: Row[];
}
export const newRow = (): RowDefinition => ({ look: {}, cells: [], borders: {} });
const newLevel = (): Level => ({ blocks: [], cells: [], rows: [] });
const near = 15;
/** Tables have no more of them: what stands in further cells of a row goes into the last one. */
export const mostColumns = 63;

/** A text that is being written: that of the document, of a header or of a note. */
export class TextFlow {
  runs: XmlElement[] = [];
  paragraphs = 0;
  private readonly levels: Level[];

  /** @param body takes the blocks of a text that may be long */
  constructor(
    readonly links: TargetLinks,
    private readonly tables: Tables,
    private readonly body?: XmlElement,
  ) {
    this.levels = [{ ...newLevel(), blocks: body?.children ?? [] }];
  }

  private goTo(depth: number): void {
    while (this.levels.length > depth + 1) this.closeTable();
    while (this.levels.length < depth + 1) this.levels.push(newLevel());
  }

  /** Adds whole blocks behind the paragraph that is being written. */
  addBlocks(blocks: readonly XmlElement[], depth: number): void {
    if (this.runs.length) this.endParagraph(undefined, depth);
    this.goTo(depth);
    for (const block of blocks) this.levels.at(-1)!.blocks.push(block);
    this.paragraphs += blocks.length;
  }

  /** Ends a paragraph at a depth of tables. */
  endParagraph(properties: XmlElement | undefined, depth: number): void {
    this.goTo(depth);
    this.levels.at(-1)!.blocks.push(xml('w:p', {}, properties, this.runs));
    this.runs = [];
    this.paragraphs++;
    if (this.body && depth === 0) writeEarly(this.body);
  }

  endCell(): void {
    const level = this.levels.at(-1)!;
    const last = level.cells[mostColumns - 1];
    if (last) for (const block of level.blocks) last.push(block);
    else level.cells.push(level.blocks);
    level.blocks = [];
  }

  endRow(definition: RowDefinition, review: readonly XmlElement[]): void {
    if (this.levels.length === 1) return;
    const level = this.levels.at(-1)!;
    if (level.cells.length) level.rows.push({ definition, cells: level.cells, review });
    level.cells = [];
  }

  private closeTable(): void {
    const { rows, cells, blocks } = this.levels.pop()!;
    const into = this.levels.at(-1)!.blocks;
    if (cells.length) rows.push({ definition: newRow(), cells, review: [] });
    if (rows.length) into.push(tableOf(rows, this.tables));
    // Paragraphs behind the last cell belong to no cell.
    for (const block of blocks) into.push(block);
  }

  /** All blocks; a text ends with a paragraph. */
  end(): XmlElement[] {
    while (this.levels.length > 1) this.closeTable();
    const { blocks } = this.levels[0]!;
    if (blocks.at(-1)?.name !== 'w:p') blocks.push(xml('w:p'));
    return blocks;
  }
}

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
  const named = (words: Readonly<Record<string, string>>): string | undefined =>
    Object.entries(words).find(([word]) => look[word])?.[1];
  const xAlign = named({ tposxl: 'left', tposxc: 'center', tposxr: 'right', tposxi: 'inside', tposxo: 'outside' });
  const yAlign = named({ tposyt: 'top', tposyc: 'center', tposyb: 'bottom', tposyin: 'inside', tposyout: 'outside' });
  const [x, y] = [look['tposx'] ?? look['tposnegx'], look['tposy'] ?? look['tposnegy']];
  if (xAlign === undefined && yAlign === undefined && x === undefined && y === undefined) return undefined;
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

function margins(name: string, widths: Readonly<Record<string, number | undefined>>): XmlElement | undefined {
  const all = ['top', 'left', 'bottom', 'right'].flatMap((side) =>
    widths[side] === undefined ? [] : xml(`w:${side}`, { 'w:w': widths[side], 'w:type': 'dxa' }),
  );
  return all.length ? xml(name, {}, all) : undefined;
}

function tableOf(rows: readonly Row[], tables: Tables): XmlElement {
  const start = rows.reduce(
    (least, { definition }) => Math.min(least, definition.look['trleft'] ?? 0),
    Number.POSITIVE_INFINITY,
  );
  /** Where a row begins, for one that stands further in than others. */
  const leftOf = ({ look }: RowDefinition): number | undefined =>
    (look['trleft'] ?? 0) - start >= near ? look['trleft'] : undefined;
  const places = new Set(
    rows.flatMap(({ definition }) => [leftOf(definition) ?? [], definition.cells.map(({ right }) => right)].flat()),
  );
  const edges: number[] = [];
  /** The columns by the places where they end, which differ a little from row to row. */
  const columns = new Map<number, number>();
  for (const place of [...places].sort((first, second) => first - second)) {
    if (!edges.length || place - edges.at(-1)! >= near) edges.push(place);
    columns.set(place, edges.length - 1);
  }
  const indexOf = (place: number): number => columns.get(place) ?? -1;
  const grid = edges.map((edge, index) => xml('w:gridCol', { 'w:w': Math.max(1, edge - (edges[index - 1] ?? start)) }));
  const sides = (
    name: string,
    prefix: string,
    borders: Readonly<Record<string, Formatting>>,
  ): XmlElement | undefined => {
    const all = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].flatMap((side) => {
      const key = side.startsWith('inside') ? side.at(-1)!.toLowerCase() : side[0]!;
      return border(`w:${side}`, borders[`${prefix}${key}`], tables) ?? [];
    });
    const slanted = [
      border('w:tl2br', borders[`${prefix}gdlu`], tables),
      border('w:tr2bl', borders[`${prefix}gdll`], tables),
    ].filter((one) => one !== undefined);
    return all.length + slanted.length > 0 ? xml(name, {}, all, slanted) : undefined;
  };
  const [first] = rows;
  const look = first!.definition.look;
  const isAutomatic = Boolean(look['trautofit']);
  const tableMargin = (side: string): number | undefined => marginOf(look, 'trpadd', side);
  const left = tableMargin('l') ?? look['trgaph'] ?? 0;
  const spacing = marginOf(look, 'trspd', 'l');
  const alignment = look['trqc'] ? 'center' : look['trqr'] ? 'right' : undefined;
  return xml(
    'w:tbl',
    {},
    xml(
      'w:tblPr',
      {},
      placeElement(look),
      look['taprtl'] || look['rtlrow'] ? xml('w:bidiVisual') : undefined,
      wantedWidth('w:tblW', look['trftsWidth'], look['trwWidth']) ?? xml('w:tblW', { 'w:w': 0, 'w:type': 'auto' }),
      alignment ? xml('w:jc', { 'w:val': alignment }) : undefined,
      spacing ? xml('w:tblCellSpacing', { 'w:w': spacing, 'w:type': 'dxa' }) : undefined,
      alignment ? undefined : xml('w:tblInd', { 'w:w': start + left, 'w:type': 'dxa' }),
      sides('w:tblBorders', 'trbrdr', first!.definition.borders),
      shadeElement(tables, look['trcbpat'], look['trshdng'], look['trcfpat'], patternOf(look, 'trbg')),
      xml('w:tblLayout', { 'w:type': isAutomatic ? 'autofit' : 'fixed' }),
      margins('w:tblCellMar', {
        top: tableMargin('t'),
        left,
        bottom: tableMargin('b'),
        right: tableMargin('r') ?? look['trgaph'] ?? 0,
      }),
    ),
    xml('w:tblGrid', {}, grid),
    rows.map(({ definition, cells, review }) => {
      const height = definition.look['trrh'] ?? 0;
      const left = leftOf(definition);
      const first = left === undefined ? -1 : indexOf(left);
      const lastCell = definition.cells[cells.length - 1];
      const behind = lastCell ? edges.length - 1 - indexOf(lastCell.right) : 0;
      const properties = [
        first >= 0 ? xml('w:gridBefore', { 'w:val': first + 1 }) : undefined,
        behind > 0 ? xml('w:gridAfter', { 'w:val': behind }) : undefined,
        left === undefined ? undefined : xml('w:wBefore', { 'w:w': left - start, 'w:type': 'dxa' }),
        definition.look['trkeep'] ? xml('w:cantSplit') : undefined,
        height
          ? xml('w:trHeight', { 'w:val': Math.abs(height), 'w:hRule': height < 0 ? 'exact' : 'atLeast' })
          : undefined,
        definition.look['trhdr'] ? xml('w:tblHeader') : undefined,
        ...review,
      ];
      let before = first;
      const made = cells.flatMap((blocks, place) => {
        const cell = definition.cells[place];
        const edge = cell ? indexOf(cell.right) : before + 1;
        const span = Math.max(1, edge - before);
        const width = cell ? cell.right - (definition.cells[place - 1]?.right ?? left ?? start) : 0;
        before = edge;
        // Cells that were joined to the one before add their room to it.
        if (cell?.look['clmrg']) return [];
        let joined = span;
        for (let next = place + 1; definition.cells[next]?.look['clmrg']; next++)
          joined += Math.max(1, indexOf(definition.cells[next]!.right) - indexOf(definition.cells[next - 1]!.right));
        const { clcbpat, clshdng, clcfpat } = cell?.look ?? {};
        const direction = directions.find(([word]) => cell?.look[word])?.[1];
        const alignedAt = vertical.find(([word]) => cell?.look[word])?.[1];
        const merge = cell?.look['clvmgf'] ? 'restart' : cell?.look['clvmrg'] ? 'continue' : undefined;
        const cellMargin = (side: string): number | undefined => marginOf(cell?.look ?? {}, 'clpad', side);
        const content = blocks.at(-1)?.name === 'w:p' ? blocks : [...blocks, xml('w:p')];
        return xml(
          'w:tc',
          {},
          xml(
            'w:tcPr',
            {},
            (isAutomatic && wantedWidth('w:tcW', cell?.look['clftsWidth'], cell?.look['clwWidth'])) ||
              xml('w:tcW', { 'w:w': width, 'w:type': 'dxa' }),
            joined > 1 ? xml('w:gridSpan', { 'w:val': joined }) : undefined,
            merge ? xml('w:vMerge', { 'w:val': merge }) : undefined,
            sides('w:tcBorders', 'clbrdr', cell?.borders ?? {}),
            shadeElement(tables, clcbpat, clshdng, clcfpat, patternOf(cell?.look ?? {}, 'clbg')),
            cell?.look['clNoWrap'] ? xml('w:noWrap') : undefined,
            // The words for top and left are exchanged in cells: all programs write them so.
            margins('w:tcMar', {
              top: cellMargin('l'),
              left: cellMargin('t'),
              bottom: cellMargin('b'),
              right: cellMargin('r'),
            }),
            direction ? xml('w:textDirection', { 'w:val': direction }) : undefined,
            cell?.look['clFitText'] ? xml('w:tcFitText') : undefined,
            alignedAt ? xml('w:vAlign', { 'w:val': alignedAt }) : undefined,
            cell?.look['clhidemark'] ? xml('w:hideMark') : undefined,
          ),
          content,
        );
      });
      return xml('w:tr', {}, xml('w:trPr', {}, properties), made);
    }),
  );
}
