/*
 * Turns an OpenDocument table into a WordprocessingML one. `tableElement` settles the column
 * widths first, because cell widths, spans and estimated heights are all reckoned from them, and
 * then builds the rows from top to bottom. The rows share one list, `open`, which tells for a grid
 * column which cell from above still reaches down into it, so they must be built in order.
 * Background pictures become drawings inside cells, and the one of the whole table is added last,
 * when its first cell exists.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, hexColor, points, share, twips } from '../base/measures.ts';
import { members } from '../base/members.ts';
import { OdfElement } from '../base/OdfElement.ts';
import { Properties } from '../base/StyleSheet.ts';
import { groundRun, hasGround, heightOf, putFirst } from './grounds.ts';
import { addToParagraph } from './order.ts';
import { borderElement, isFromRight, shade } from './paragraphProperties.ts';
import type { Story } from './Story.ts';

/** More columns than this fit on no page. */
const mostColumns = 63;

/**
 * Gives the widths in twips, and whether they are firm enough to forbid automatic layout.
 */
function columnWidths(table: OdfElement, { styles }: Story, room: number): { columns: number[]; isFixed: boolean } {
  const properties = styles.properties('table', table.get('table:style-name'), 'table');
  const relative = share(properties.get('style:rel-width'));
  // A relative width goes before an absolute one; where both are missing or unreadable, `own`
  // stays undefined and the table may take the whole room.
  const own = relative ? relative * room : twips(properties.get('style:width'));
  const whole = own ?? room;
  const columns = members(table, 'table:table-column')
    .flatMap(({ node }) => {
      const column = styles.properties('table-column', node.get('table:style-name'), 'table-column');
      const width = twips(column.get('style:column-width')) ?? 0;
      const part = Number.parseFloat(column.get('style:rel-column-width') ?? '') || 0;
      // A repeated column becomes as many entries of the grid. The cut below limits their sum too,
      // where several elements repeat.
      return Array.from({ length: node.count('table:number-columns-repeated', 1, mostColumns) }, () => ({
        width,
        part,
      }));
    })
    .slice(0, mostColumns);
  const sum = columns.reduce((total, { width }) => total + width, 0);
  const parts = columns.reduce((total, { part }) => total + part, 0);
  // An empty list passes this test as well and comes back empty; `tableElement` then puts in a
  // column.
  if (columns.every(({ width }) => width > 0)) {
    // Where programs take columns out, the others share the width that the table keeps.
    const scale = own ? own / sum : 1;
    // With a table width of 6000 and three columns of 4000, the scale is 6000 / 12000, so the
    // columns get 2000 each. Without a table width they keep their own.
    return { columns: columns.map(({ width }) => Math.round(width * scale)), isFixed: true };
  }
  const count = columns.length || 1;
  // If one column lacks a width, all are shared out by their parts: 9000 twips with parts 1 and 2
  // give 3000 and 6000. Without parts the columns are equal, and the layout is not fixed.
  return {
    columns: columns.map(({ part }) => Math.round(parts > 0 ? (whole * part) / parts : whole / count)),
    isFixed: columns.every(({ part }) => part > 0),
  };
}

/**
 * This is the order in which the schema wants the sides in w:tcBorders and w:tcMar; the diagonals
 * follow them.
 */
const sides = ['top', 'left', 'bottom', 'right'] as const;
/**
 * Values without an entry, such as `top`, write no w:vAlign, which leaves the cell at the top by
 * default.
 */
const anchors: Readonly<Record<string, string>> = named({ middle: 'center', bottom: 'bottom' });
const directions: Readonly<Record<string, string>> = named({ 'tb-rl': 'tbRl', 'tb-lr': 'tbRl', 'bt-lr': 'btLr' });

function cellProperties(cell: OdfElement, story: Story, row: OdfElement): XmlElement[] {
  // A cell without a style of its own takes the default one of its row.
  const name = cell.get('table:style-name') ?? row.get('table:default-cell-style-name');
  const properties = story.styles.properties('table-cell', name, 'table-cell');
  const borders = [
    ...sides.map((side) => [side, properties.side('fo:border', side)] as const),
    ['tl2br', properties.get('style:diagonal-tl-br')] as const,
    ['tr2bl', properties.get('style:diagonal-bl-tr')] as const,
  ].flatMap(([name, written]) => {
    const line = borderLine(written);
    return line ? [borderElement(`w:${name}`, line)] : [];
  });
  const margins = sides.flatMap((side) => {
    const width = twips(properties.side('fo:padding', side));
    // Missing padding writes no margin, whereas zero is written out. Negative widths are raised to
    // 0.
    return width === undefined ? [] : [xml(`w:${side}`, { 'w:w': Math.max(width, 0), 'w:type': 'dxa' })];
  });
  const ofRow = story.styles.properties('table-row', row.get('table:style-name'), 'table-row');
  // The colour of the row is written into its cells, where a cell has none itself.
  const color = hexColor(properties.get('fo:background-color')) ?? hexColor(ofRow.get('fo:background-color'));
  const anchor = anchors[properties.get('style:vertical-align') ?? ''];
  const direction = directions[properties.get('style:writing-mode') ?? ''];
  return [
    ...(borders.length > 0 ? [xml('w:tcBorders', {}, borders)] : []),
    ...(color ? [shade(color)] : []),
    ...(margins.length > 0 ? [xml('w:tcMar', {}, margins)] : []),
    ...(direction ? [xml('w:textDirection', { 'w:val': direction })] : []),
    ...(anchor ? [xml('w:vAlign', { 'w:val': anchor })] : []),
  ];
}

/** About how high a row is, in points. */
function rowHeight(row: OdfElement, columns: readonly number[], story: Story): number {
  const look = story.styles.properties('table-row', row.get('table:style-name'), 'table-row');
  // Uses the average column for all cells, in points: 2000 and 4000 twips give 6000 / 20 / 2 =
  // 150. Spans are not regarded, and `columns` must not be empty, or this divides by zero.
  const width = columns.reduce((sum, column) => sum + column, 0) / 20 / columns.length;
  const cells = row.all('table:table-cell').map((cell) => {
    const own = story.styles.properties('table-cell', cell.get('table:style-name'), 'table-cell');
    const room = ['top', 'bottom'].reduce((sum, side) => sum + (points(own.side('fo:padding', side)) ?? 0), 0);
    return heightOf(cell.children, width, story) + room;
  });
  // A fixed height wins over the contents; otherwise the highest cell counts, but no less than the
  // minimum height.
  return (
    points(look.get('style:row-height')) ??
    cells.reduce((most, one) => Math.max(most, one), points(look.get('style:min-row-height')) ?? 0)
  );
}

/** Puts a picture behind a cell, or behind all cells from that one on. */
function putBehind(
  blocks: readonly XmlElement[],
  properties: Properties,
  cell: Properties,
  size: { readonly width: number; readonly height: number },
  story: Story,
): void {
  // The picture is placed from where the text begins, so it moves back by the padding to reach the
  // edge of the cell: 5 points of padding on the left give x = -5.
  const [x, y] = ['left', 'top'].map((side) => -(points(cell.side('fo:padding', side)) ?? 0)) as [number, number];
  putFirst(blocks, groundRun(properties, { x, y, ...size, across: 'column', down: 'paragraph' }, story));
}

/** A cell that goes on in the rows below. */
interface Span {
  /**
   * How many rows below are still to be covered, without the one where the cell begins.
   */
  rows: number;
  columns: number;
  /**
   * Written again in the continuing cells, so that borders and shading go on to the end of the
   * span.
   */
  properties: readonly XmlElement[];
}

/** What a cell holds; the result of its formula is that of a field there. */
function calculated(cell: OdfElement, table: string, { styles }: Story): readonly OdfElement[] {
  const formula = cell.get('table:formula');
  const [line, ...others] = cell.children;
  // Just a lone paragraph can become a field; a cell with several blocks, or with something else
  // first, keeps its contents as they are.
  if (!formula || line?.name !== 'text:p' || others.length > 0) return cell.children;
  const format = styles.attribute('table-cell', cell.get('table:style-name'), 'style:data-style-name') ?? '';
  const about = ['text:formula', formula, 'table:name', table, 'style:data-style-name', format];
  // Builds a new paragraph around the expression and leaves the element of the table unchanged, as
  // repeated cells and rows read it again.
  return [new OdfElement(line.name, line.attributes, [new OdfElement('text:expression', about, line.content)])];
}

/** Takes away the space above or below a paragraph. */
function tighten(block: XmlElement | undefined, side: 'before' | 'after'): void {
  // The first or last block may be missing or a nested table, which has no paragraph spacing.
  if (block?.name !== 'w:p') return;
  const spacing = block.child('w:pPr')?.child('w:spacing') ?? xml('w:spacing');
  spacing.set(`w:${side}`, 0);
  addToParagraph(block, spacing);
}

/**
 * Builds one row and brings `open` up to date for the next. The cells written always fill the
 * whole grid, whatever number of them the file gives.
 */
function rowElement(
  row: OdfElement,
  table: string,
  isHeader: boolean,
  columns: readonly number[],
  open: (Span | undefined)[],
  story: Story,
): XmlElement {
  const properties = story.styles.properties('table-row', row.get('table:style-name'), 'table-row');
  const exact = twips(properties.get('style:row-height'));
  // A height of zero, like a missing one, writes no w:trHeight.
  const height = Math.max(exact ?? twips(properties.get('style:min-row-height')) ?? 0, 0);
  const settings = [
    properties.get('fo:keep-together') === 'always' ? xml('w:cantSplit') : undefined,
    height ? xml('w:trHeight', { 'w:val': height, 'w:hRule': exact ? 'exact' : 'atLeast' }) : undefined,
    isHeader ? xml('w:tblHeader') : undefined,
  ].filter((setting) => setting !== undefined);
  const element = xml('w:tr', {}, settings.length > 0 ? xml('w:trPr', {}, settings) : undefined);
  const addCell = (
    at: number,
    count: number,
    own: readonly XmlElement[],
    merge: string | undefined,
    blocks: XmlElement[],
  ): void => {
    const width = columns.slice(at, at + count).reduce((sum, column) => sum + column, 0);
    // A cell must end with a paragraph, or Word takes the file for damaged. This also fills empty
    // cells, and follows a nested table at the end.
    if (blocks[blocks.length - 1]?.name !== 'w:p') blocks.push(xml('w:p'));
    // In w:vMerge, `restart` begins a merged cell, and the element without a value continues the
    // one above.
    const properties = xml(
      'w:tcPr',
      {},
      xml('w:tcW', { 'w:w': width, 'w:type': 'dxa' }),
      count > 1 ? xml('w:gridSpan', { 'w:val': count }) : undefined,
      merge ? xml('w:vMerge', merge === 'restart' ? { 'w:val': merge } : {}) : undefined,
      own,
    );
    element.add(xml('w:tc', {}, properties, blocks));
  };
  // The grid column to be filled next; it moves on by the columns that a cell takes, not by one
  // for each cell.
  let at = 0;
  // Writes the continuation of a span that reaches into this column and tells whether there was
  // one. A cell over 3 rows is kept with 2 to go: the next row leaves 1, the one after leaves 0
  // and frees the column.
  const goOn = (): boolean => {
    const span = open[at];
    if (!span) return false;
    addCell(at, span.columns, span.properties, 'continue', []);
    if (--span.rows < 1) open[at] = undefined;
    at += span.columns;
    return true;
  };
  const cells = row.children.filter(({ name }) => name === 'table:table-cell' || name === 'table:covered-table-cell');
  // Covered cells say where they stand, but what covers them is known already.
  let hidden = 0;
  // Reckoned at most once for the row, and just when a picture needs it.
  let drawnHeight: number | undefined;
  for (const cell of cells) {
    const copies = cell.count('table:number-columns-repeated', 1, mostColumns);
    // Cells beyond the last column are dropped.
    for (let copy = 0; copy < copies && at < columns.length; copy++) {
      if (cell.name === 'table:covered-table-cell') {
        // These lie to the right within a cell already written, whose w:gridSpan takes in their
        // columns.
        if (hidden > 0) hidden--;
        else if (open[at]) {
          // Must be read before `goOn`, which may clear the entry and moves `at`. For a span of 3
          // columns the first covered cell writes it whole, and the next 2 are skipped.
          hidden = open[at]!.columns - 1;
          goOn();
        } else addCell(at++, 1, [], undefined, []);
        continue;
      }
      // A span can't reach past the grid: in the last column, a cell over 3 columns gets 1.
      const count = Math.min(cell.count('table:number-columns-spanned', 1, mostColumns), columns.length - at);
      const rows = cell.count('table:number-rows-spanned', 1, 10_000);
      const own = cellProperties(cell, story, row);
      const width = columns.slice(at, at + count).reduce((sum, column) => sum + column, 0);
      // When the document has no room for more copies, the further ones are still written but
      // empty, so that later cells keep their columns.
      const content = copy === 0 || story.document.hasRoomForCopy(cell) ? calculated(cell, table, story) : [];
      const inside = story.beside(story.links);
      inside.isInCell = true;
      const blocks = inside.blocks(content, width);
      for (const side of story.document.habits.tightSides) tighten(blocks.at(side === 'before' ? 0 : -1), side);
      const name = cell.get('table:style-name') ?? row.get('table:default-cell-style-name');
      const look = story.styles.properties('table-cell', name, 'table-cell');
      // The picture of a row hangs in the cell of its first column but is as wide as the whole
      // table.
      const isRowDrawn = at === 0 && hasGround(properties);
      if (isRowDrawn || hasGround(look)) {
        drawnHeight ??= rowHeight(row, columns, story);
        const whole = columns.reduce((sum, column) => sum + column, 0);
        // The height of a cell over several rows is estimated as if they were all as high as this
        // one.
        putBehind(blocks, look, look, { width: width / 20, height: drawnHeight * rows }, story);
        if (isRowDrawn) putBehind(blocks, properties, look, { width: whole / 20, height: drawnHeight }, story);
      }
      addCell(at, count, own, rows > 1 ? 'restart' : undefined, blocks);
      // A cell over one row clears the entry, so a span from above that the file has not marked by
      // a covered cell ends here.
      open[at] = rows > 1 ? { rows: rows - 1, columns: count, properties: own } : undefined;
      at += count;
      hidden = count - 1;
    }
  }
  // Rows with too few cells are filled up: spans from above go on, and other columns get blank
  // cells.
  while (at < columns.length) if (!goOn()) addCell(at++, 1, [], undefined, []);
  return element;
}

/** @param room the width that a table can take, in twips */
export function tableElement(table: OdfElement, story: Story, room: number): XmlElement {
  const properties = story.styles.properties('table', table.get('table:style-name'), 'table');
  // Where the room is zero, 9000 twips, or 6.25 inches, are taken.
  const { columns, isFixed } = columnWidths(table, story, room || 9000);
  if (columns.length === 0) columns.push(room || 9000);
  const width = columns.reduce((sum, column) => sum + column, 0);
  // The file tells sides of the page; a table that runs from right to left counts from its right one.
  const isRtl = isFromRight(properties, story.document.habits) === true;
  // For a table from right to left the sides change places, so alignment `right` counts as its
  // start and the right margin gives its indent.
  const [near, far] = isRtl ? ['right', 'left'] : ['left', 'right'];
  const align = properties.get('table:align');
  const isAtStart = align !== 'center' && align !== far;
  const indent = isAtStart ? twips(properties.side('fo:margin', near!)) : undefined;
  const background = hexColor(properties.get('fo:background-color'));
  // One list for all rows; with a new one for each, merged cells would end after their first row.
  const open: (Span | undefined)[] = [];
  const rows: XmlElement[] = [];
  for (const { node, isHeader } of members(table, 'table:table-row')) {
    const repeats = node.count('table:number-rows-repeated', 1, Number.MAX_SAFE_INTEGER);
    // The first copy is always written. Further ones depend on the room left in the document, as
    // sheets may end in a huge number of repeated empty rows.
    for (let copy = 0; copy < repeats && (copy === 0 || story.document.hasRoomForCopy(node, columns.length)); copy++)
      rows.push(rowElement(node, table.get('table:name') ?? '', isHeader, columns, open, story));
  }
  if (hasGround(properties)) {
    const lines = members(table, 'table:table-row').map(({ node }) => node);
    const height = lines.reduce((sum, line) => sum + rowHeight(line, columns, story), 0);
    const cells = rows[0]?.child('w:tc')?.children ?? [];
    // No cell properties are given here, so the padding of the first cell does not shift the
    // picture.
    putBehind(cells, properties, Properties.none, { width: width / 20, height }, story);
  }
  const about = (name: string, text: string | undefined): XmlElement | undefined =>
    text ? xml(name, { 'w:val': text }) : undefined;
  // The zero margins in w:tblCellMar replace the side margins that the format has by default, so
  // that just the padding in w:tcMar moves text inwards.
  return xml(
    'w:tbl',
    {},
    xml(
      'w:tblPr',
      {},
      isRtl ? xml('w:bidiVisual') : undefined,
      xml('w:tblW', { 'w:w': width, 'w:type': 'dxa' }),
      isAtStart ? undefined : xml('w:jc', { 'w:val': align === 'center' ? align : 'right' }),
      indent ? xml('w:tblInd', { 'w:w': indent, 'w:type': 'dxa' }) : undefined,
      background ? shade(background) : undefined,
      isFixed ? xml('w:tblLayout', { 'w:type': 'fixed' }) : undefined,
      xml(
        'w:tblCellMar',
        {},
        xml('w:left', { 'w:w': 0, 'w:type': 'dxa' }),
        xml('w:right', { 'w:w': 0, 'w:type': 'dxa' }),
      ),
      about('w:tblCaption', table.child('table:title')?.text),
      about('w:tblDescription', table.child('table:desc')?.text),
    ),
    xml(
      'w:tblGrid',
      {},
      columns.map((column) => xml('w:gridCol', { 'w:w': column })),
    ),
    rows,
  );
}
