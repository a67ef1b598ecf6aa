/*
 * Turns the nodes of a drawing into the shapes of a slide or sheet. shapes picks the form for a
 * node: groups and links lead back into it with their children, and the rest become a table,
 * shape, formula, chart, film or sound, picture or object, whichever fits first. What is written
 * takes its number from identity, which also notes the names of the node, so that others can refer
 * to it. The ends of connections wait in ShapeNumbers, and connect must run after the last shape.
 * Numbers and used placeholders carry over from shape to shape, so order matters.
 */
import { named } from '#pravik/common/base/named.ts';
import { artLetterSize, unseenFrame } from '../../drawingml/letterArt.ts';
import type { EmbeddedObject } from '../../package/embeddedPart.ts';
import { newObject } from '../../pptx/newObject.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, emu, inEmu, points } from '../base/measures.ts';
import { members } from '../base/members.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { Properties } from '../base/StyleSheet.ts';
import { chartData } from './chart.ts';
import { clickElement, linkElement } from './clicks.ts';
import { DrawingText, type TextBase } from './DrawingText.ts';
import { equationOf, equationSize } from './equations.ts';
import { geometryElement, isOpenLine, isShape } from './geometry.ts';
import { bendLetters, letterForm } from './letterArt.ts';
import { cropElement, pictureEffects } from './pictureLook.ts';
import { type Box, boxOf, groupTransform, pictureBox, textBoxOf, transformElement } from './placement.ts';
import { type DrawingPlace, effectsElement, fillElement, lineElement, solidFill, usualFill } from './surfaces.ts';

const placeholders = named<Readonly<Record<string, string | number>>>({
  title: { type: 'title' },
  outline: { type: 'body', idx: 1 },
  subtitle: { type: 'body', idx: 1 },
  notes: { type: 'body', idx: 1 },
  footer: { type: 'ftr', sz: 'quarter', idx: 11 },
  'date-time': { type: 'dt', sz: 'half', idx: 10 },
  'page-number': { type: 'sldNum', sz: 'quarter', idx: 12 },
});

const embeddedMedia = '{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}';
/** More rows or columns than this fit on no slide. */
const mostCells = 200;
const tableUri = 'http://schemas.openxmlformats.org/drawingml/2006/table';

/** A shape, or a paragraph of it. */
export interface ShapePlace {
  readonly shape: number;
  readonly paragraph?: number;
  /**
   * Connections do not hold on to groups: connect takes such ends away.
   */
  readonly isGroup?: boolean;
}

/** The points in the middle of the sides, which come in another order there. */
const sidePoints = [0, 3, 2, 1] as const;

/** The numbers of the shapes of a drawing, and the names by which its file knows them. */
export class ShapeNumbers {
  /**
   * The number given last. It is raised before use, so the first shape gets 2 and 1 stays free.
   */
  last = 1;
  /**
   * By xml:id and draw:id. A name that is met again leads to the later shape, which the frames of
   * objects rely on.
   */
  readonly places = new Map<string, ShapePlace>();
  /** Ends of connections, with the names of the shapes that they hold on to. */
  private readonly ends: { readonly holder: XmlElement; readonly end: XmlElement; readonly name: string }[] = [];

  /** The end of a connection at a point of a shape, which may come later. */
  addEnd(holder: XmlElement, element: string, name: string | undefined, point: number): void {
    if (name === undefined) return;
    // Points 0 to 3 are those of the sides and become 0, 3, 2 and 1. Further points count on from
    // 4 there and from 0 here, so that 6 becomes 2. The id of 0 lasts until connect.
    const end = xml(element, { id: 0, idx: sidePoints[point] ?? point - sidePoints.length });
    holder.add(end);
    this.ends.push({ holder, end, name });
  }

  /** Joins connections and shapes once all of them have their numbers. */
  connect(): void {
    for (const { holder, end, name } of this.ends) {
      // An end whose shape is unknown or a group is taken out, and the connection stays as a line
      // that holds on to nothing there.
      const place = this.places.get(name);
      if (place && !place.isGroup) end.set('id', place.shape);
      else holder.children = holder.children.filter((child) => child !== end);
    }
  }
}

const ownNames = (node: OdfElement): string[] =>
  [node.get('xml:id'), node.get('draw:id')].filter((name) => name !== undefined);

/** The picture of a frame that people have written on. */
const writtenImage = (frame: OdfElement): OdfElement | undefined =>
  frame
    .all('draw:image')
    .find((image) => image.children.some(({ name, text }) => name.startsWith('text:') && text.trim()));

/**
 * Whether a frame has the height of its text. There it only grows, and keeps the room that somebody gave it; here it would
 * lose that, which is seen where it has a colour or a line.
 */
function isTight(properties: Properties, { height }: Box): boolean {
  if (properties.get('draw:auto-grow-height') !== 'true') return false;
  const isSeen = [properties.get('draw:fill') ?? 'none', properties.get('draw:stroke') ?? 'none'].some(
    (kind) => kind !== 'none',
  );
  // A seen frame with a height of 80 and a least height of 50 is tight, for 50 is under 79; with
  // 79.5 it is not. One that names no least height is not tight either.
  return !isSeen || (points(properties.get('fo:min-height')) ?? height) < height - 1;
}

/** Writes shapes for slides ("p") and for sheets ("xdr"). */
export class ShapeWriter {
  private readonly prefix: string;
  private readonly place: DrawingPlace;
  private readonly text: DrawingText;
  /** Where the shapes lead that are being written. */
  private address: string | undefined;
  /**
   * Classes that have their placeholder. The set lasts as long as the writer, so the second title
   * written by it is an ordinary shape.
   */
  private readonly used = new Set<string>();

  /** @param placeObject what a sheet does with objects, which do not belong to its drawing */
  constructor(
    prefix: 'p' | 'xdr',
    place: DrawingPlace,
    private readonly placeObject?: (object: EmbeddedObject, picture: string) => void,
    private readonly numbers = new ShapeNumbers(),
  ) {
    this.prefix = prefix;
    this.place = place;
    this.text = new DrawingText(place);
  }

  private family(node: OdfElement): readonly [family: string, name: string | undefined] {
    // The style of a presentation wins where a node names both.
    const own = node.get('presentation:style-name');
    return own === undefined ? ['graphic', node.get('draw:style-name')] : ['presentation', own];
  }

  private identity(node: OdfElement, kind: string): XmlElement {
    const link = this.address === undefined ? undefined : linkElement(this.place, this.address);
    const id = ++this.numbers.last;
    for (const own of ownNames(node)) this.numbers.places.set(own, { shape: id, isGroup: kind === 'GrpSp' });
    const descr = node.child('svg:desc')?.text ?? node.child('svg:title')?.text;
    const name = node.get('draw:name') || `Shape ${id}`;
    const hidden = (node.get('draw:display') ?? node.get('drawooo:display')) === 'none' ? 1 : undefined;
    const { prefix } = this;
    const type = node.get('presentation:class') ?? '';
    const slot = prefix === 'p' && !this.used.has(type) ? placeholders[type] : undefined;
    if (slot) this.used.add(type);
    const own = xml(`${prefix}:cNv${kind}Pr`, kind === 'Sp' && node.name === 'draw:frame' && !slot ? { txBox: 1 } : {});
    // A link on the node itself goes before the one around it.
    return xml(
      `${prefix}:nv${kind}Pr`,
      {},
      xml(`${prefix}:cNvPr`, { id, name, descr, hidden }, clickElement(this.place, node) ?? link),
      own,
      prefix === 'p' ? xml('p:nvPr', {}, slot ? xml('p:ph', slot) : undefined) : undefined,
    );
  }

  /** The text of an outline has a style for each level, whose names end with its number. */
  private base(node: OdfElement, properties: Properties): TextBase {
    const { styles } = this.place;
    const [family, name] = this.family(node);
    const chain = styles.chain(family, name);
    // The style for the first level, from which the names of the others are made: level counts
    // from 0, so level 2 asks for the name with outline3.
    const outline = chain.find((style) => /outline1$/.test(style.name));
    const ofParagraph = styles.chain('paragraph', node.get('draw:text-style-name'));
    const gather = (kind: string, level: number): Properties => {
      const deeper = outline && level > 0 ? styles.chain(family, outline.name.replace(/1$/, String(level + 1))) : [];
      // The automatic styles of the shape stay in front, and only the common ones give way to
      // those of a deeper level. Where that level has no style, the whole chain is used.
      const own = level > 0 && deeper.length > 0 ? [...chain.filter((style) => style.isAutomatic), ...deeper] : chain;
      return styles.gather(ofParagraph, kind).over(styles.gather(own, kind, 'graphic'));
    };
    return {
      paragraph: (level) => gather('paragraph', level),
      letters: (level) => gather('text', level),
      list: properties.child('text:list-style'),
    };
  }

  /** @param picture what fills the shape where somebody has written on a picture */
  private shape(node: OdfElement, box: Box, properties: Properties, picture?: string): XmlElement {
    const { prefix, place } = this;
    const isFrame = node.name === 'draw:frame';
    const holder = isFrame ? (textBoxOf(node) ?? writtenImage(node)) : node;
    const geometry = geometryElement(node, box);
    const color = properties.get('draw:fill-color')?.slice(1) ?? usualFill;
    const fill = picture
      ? this.pictureFill('a:blipFill', picture, box, properties)
      : isOpenLine(node)
        ? xml('a:noFill')
        : (fillElement(place, properties) ?? (isFrame ? xml('a:noFill') : solidFill(color)));
    const paragraphs = this.text.paragraphs(holder?.children ?? [], this.base(node, properties));
    // A connection element has no place for text, so a connector with words on it goes on below as
    // an ordinary shape.
    const isConnection = node.name === 'draw:connector' && !node.all('text:p').some(({ text }) => text.trim());
    if (isConnection) return this.connection(node, box, geometry, properties);
    const identity = this.identity(node, 'Sp');
    const isBox = isFrame && !picture;
    const body = this.text.body('a:bodyPr', properties, isBox, isBox && isTight(properties, box));
    const turn = Number.parseFloat(node.child('draw:enhanced-geometry')?.get('draw:text-rotate-angle') ?? '') || 0;
    // Text that stands on its end has a word of its own; angles run the other way.
    const upright = { 90: 'vert270', 270: 'vert' }[((turn % 360) + 360) % 360];
    if (upright) body.set('vert', upright);
    else if (turn) body.set('rot', Math.round(-turn * 60_000));
    // Has to follow identity before another shape is numbered, since it reads the number given
    // last.
    this.nameParagraphs(holder);
    const art = letterForm(node);
    // The fill goes to the letters here, and the shape gets unseenFrame in place of its own
    // geometry, fill and line.
    if (art) {
      const size = artLetterSize(
        node.all('text:p').map(({ text }) => text),
        box.width,
        box.height,
      );
      bendLetters(art, body, paragraphs, fill, size);
    }
    const looks = art ? unseenFrame() : [geometry, fill, lineElement(place.styles, properties, !isFrame)];
    // A text body needs at least one paragraph, so a shape without text gets an empty one.
    return xml(
      `${prefix}:sp`,
      {},
      identity,
      xml(`${prefix}:spPr`, {}, transformElement('a:xfrm', box), looks, effectsElement(properties)),
      xml(`${prefix}:txBody`, {}, body, xml('a:lstStyle'), paragraphs.length > 0 ? paragraphs : [xml('a:p')]),
    );
  }

  /** On slides, a formula is text that has a shape to itself. */
  private equation(node: OdfElement, equation: XmlElement, box: Box, properties: Properties): XmlElement {
    const size = equationSize(node, this.place.pack, box.height);
    // In hundredths of a point, held between 1 and 400 points: 12 gives 1200 and 0.5 gives 100.
    // Without a known size, sz stays undefined.
    const sz = size && Math.round(Math.min(Math.max(size, 1), 400) * 100);
    // Changes the formula in place: runs bring w:rPr, which belongs to text documents, and
    // drawings take a:rPr there. The walk goes no deeper than a run.
    const setLook = (element: XmlElement): void => {
      if (element.name === 'm:r')
        element.children = element.children.map((child) =>
          child.name === 'w:rPr' ? xml('a:rPr', { sz }, xml('a:latin', { typeface: 'Cambria Math' })) : child,
        );
      else for (const child of element.children) setLook(child);
    };
    setLook(equation);
    const shape = this.shape(node, box, properties);
    const about = { lIns: 0, tIns: 0, rIns: 0, bIns: 0, wrap: 'none', anchor: 'ctr' };
    // Only frames on slides lead here, so shape has not returned a connection, and the names begin
    // with p.
    for (const [name, value] of Object.entries(about)) shape.find('p:txBody', 'a:bodyPr')!.set(name, value);
    shape.find('p:txBody', 'a:p')!.add(xml('a14:m', {}, xml('m:oMathPara', {}, equation)));
    return shape;
  }

  /** Effects can be those of single paragraphs. */
  private nameParagraphs(holder: OdfElement | undefined): void {
    const shape = this.numbers.last;
    let paragraph = 0;
    const walk = (around: OdfElement): void => {
      // Counts paragraphs and headings at any depth, in lists too, and those without a name as
      // well, so that the number is the place in the text. What lies inside a paragraph is not
      // visited.
      for (const node of around.children) {
        if (node.name !== 'text:p' && node.name !== 'text:h') walk(node);
        else {
          for (const own of ownNames(node)) this.numbers.places.set(own, { shape, paragraph });
          paragraph++;
        }
      }
    };
    if (holder) walk(holder);
  }

  private connection(node: OdfElement, box: Box, geometry: XmlElement, properties: Properties): XmlElement {
    const { prefix, numbers } = this;
    const identity = this.identity(node, 'CxnSp');
    // children[1] is the element that identity puts behind cNvPr, so the order there must stay.
    // The start is added before the end, as the schema wants them.
    for (const side of ['start', 'end'])
      numbers.addEnd(
        identity.children[1]!,
        side === 'start' ? 'a:stCxn' : 'a:endCxn',
        node.get(`draw:${side}-shape`),
        node.count(`draw:${side}-glue-point`, 0, 100),
      );
    const line = lineElement(this.place.styles, properties, true);
    return xml(
      `${prefix}:cxnSp`,
      {},
      identity,
      xml(`${prefix}:spPr`, {}, transformElement('a:xfrm', box), geometry, line, effectsElement(properties)),
    );
  }

  private group(node: OdfElement): XmlElement[] {
    const { prefix } = this;
    const identity = this.identity(node, 'GrpSp');
    const members = this.shapes(node.children);
    // A group that turns out empty is not written, though its number stays taken.
    if (members.length === 0) return [];
    const place = xml(`${prefix}:grpSpPr`, {}, groupTransform(boxOf(node)));
    return [xml(`${prefix}:grpSp`, {}, identity, place, members)];
  }

  /** Shapes around which the file has a link. */
  private linked(node: OdfElement): XmlElement[] {
    // An inner link goes before the outer one, and one without an address keeps it. The outer one
    // is put back for the shapes that follow.
    const outer = this.address;
    this.address = node.get('xlink:href') ?? outer;
    const shapes = this.shapes(node.children);
    this.address = outer;
    return shapes;
  }

  /**
   * The element is named by the caller, since a fill inside a shape is a:blipFill, but a picture
   * has it under its own prefix.
   */
  private pictureFill(element: string, name: string, box: Box, properties: Properties): XmlElement {
    const { links, pack } = this.place;
    const [attribute, id] = links.picture(name);
    return xml(
      element,
      {},
      xml('a:blip', { [attribute]: id }, pictureEffects(properties)),
      cropElement(properties, box, name, pack),
      xml('a:stretch', {}, xml('a:fillRect')),
    );
  }

  private picture(
    node: OdfElement,
    name: string,
    box: Box,
    properties: Properties,
    line = lineElement(this.place.styles, properties, false),
  ): XmlElement {
    const { prefix } = this;
    return xml(
      `${prefix}:pic`,
      {},
      this.identity(node, 'Pic'),
      this.pictureFill(`${prefix}:blipFill`, name, box, properties),
      xml(
        `${prefix}:spPr`,
        {},
        transformElement('a:xfrm', box),
        xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
        line,
        effectsElement(properties),
      ),
    );
  }

  /** A frame around something that is drawn by its own rules. */
  private frame(node: OdfElement, box: Box, data: XmlElement): XmlElement {
    const { prefix } = this;
    return xml(
      `${prefix}:graphicFrame`,
      {},
      this.identity(node, 'GraphicFrame'),
      transformElement(`${prefix}:xfrm`, box),
      xml('a:graphic', {}, data),
    );
  }

  private table(node: OdfElement, table: OdfElement, box: Box): XmlElement {
    const { styles } = this.place;
    // A repeated row is in the list several times as the same node, so rowNumber below is the row
    // as it is shown.
    const rows = members(table, 'table:table-row').flatMap(({ node: row }) =>
      Array<OdfElement>(row.count('table:number-rows-repeated', 1, mostCells)).fill(row),
    );
    const declared = members(table, 'table:table-column').flatMap(({ node: column }) => {
      const look = styles.properties('table-column', column.get('table:style-name'), 'table-column');
      const width = points(look.get('style:column-width')) ?? 0;
      return Array<number>(column.count('table:number-columns-repeated', 1, mostCells)).fill(width);
    });
    // Scripts leave out how wide columns are, or the columns: then they share the room that is left.
    const inFirstRow = (rows[0]?.children ?? []).flatMap((cell) =>
      Array<number>(cell.count('table:number-columns-repeated', 1, mostCells)).fill(0),
    );
    const widths = declared.length ? declared : inFirstRow.slice(0, mostCells);
    // In a box of 300, widths of 100, 0 and 0 leave 200, so each unknown column gets 100. With
    // every width known, share is a division by 0, but then no column takes it.
    const rest = box.width - widths.reduce((sum, width) => sum + width, 0);
    const share = Math.max(rest, 0) / widths.filter((width) => !width).length;
    const columns = widths.map((width) => width || share);
    const template = styles.find('table:table-template', table.get('table:template-name'));
    const isUsed = (part: string): boolean => table.get(`table:use-${part}-styles`) === 'true';
    // Parts listed earlier win over later ones: first and last row, then the columns, the bands,
    // and body under all of them.
    const templateStyle = (row: number, column: number): Properties[] => {
      const parts: string[] = [];
      if (isUsed('first-row') && row === 0) parts.push('first-row');
      if (isUsed('last-row') && row === rows.length - 1) parts.push('last-row');
      if (isUsed('first-column') && column === 0) parts.push('first-column');
      if (isUsed('last-column') && column === columns.length - 1) parts.push('last-column');
      // A first row with its own style is not counted, so the row below it begins the bands as
      // odd: row 1 gives 0.
      const band = isUsed('first-row') ? row - 1 : row;
      if (isUsed('banding-rows')) parts.push(band % 2 === 0 ? 'odd-rows' : 'even-rows');
      parts.push('body');
      const names = parts.flatMap((part) => template?.child(`table:${part}`)?.get('table:style-name') ?? []);
      // The order of the kinds is the one in which the cells below take them apart.
      return ['graphic', 'paragraph', 'text', 'table-cell'].map((kind) =>
        names.reduce((all, name) => all.over(styles.gather(styles.chain('table-cell', name), kind)), Properties.none),
      );
    };
    const parts = {
      firstRow: isUsed('first-row') ? 1 : undefined,
      firstCol: isUsed('first-column') ? 1 : undefined,
      lastRow: isUsed('last-row') ? 1 : undefined,
      lastCol: isUsed('last-column') ? 1 : undefined,
      bandRow: isUsed('banding-rows') ? 1 : undefined,
      bandCol: isUsed('banding-columns') ? 1 : undefined,
    };
    // For each column, how many rows a cell above still reaches down. A cell three rows high and
    // one column wide sets 2, and each covered cell beneath takes one off and gets vMerge.
    const open: number[] = [];
    const lines = rows.map((row, rowNumber) => {
      const height = styles.properties('table-row', row.get('table:style-name'), 'table-row');
      const cells = row.children.filter(({ name }) => /^table:(covered-)?table-cell$/.test(name));
      let at = 0;
      // How many covered cells to the right still belong to the cell before them. A span of 3 sets
      // 2, and the next two covered cells get hMerge.
      let wide = 0;
      // A repeated cell is written once for each column, and what goes past the last column is
      // dropped: with 5 columns and at being 3, a repeat of 10 gives 2 cells.
      const written = cells.flatMap((cell) =>
        Array.from(
          { length: Math.min(cell.count('table:number-columns-repeated', 1, mostCells), columns.length - at) },
          () => {
            const column = at++;
            const name = cell.get('table:style-name') ?? row.get('table:default-cell-style-name');
            const chain = styles.chain('table-cell', name);
            const kinds = ['graphic', 'paragraph', 'text', 'table-cell'];
            const [graphic, paragraph, letters, border] = templateStyle(rowNumber, column).map((base, index) =>
              styles.gather(chain, kinds[index]!).over(base),
            ) as [Properties, Properties, Properties, Properties];
            const isCovered = cell.name === 'table:covered-table-cell';
            const isBelow = isCovered && (open[column] ?? 0) > 0;
            const span = cell.count('table:number-columns-spanned', 1, columns.length - column);
            const rowSpan = cell.count('table:number-rows-spanned', 1, rows.length - rowNumber);
            if (isBelow) open[column]!--;
            else if (!isCovered) for (let i = 0; i < span; i++) open[column + i] = rowSpan - 1;
            const isBeside = isCovered && wide > 0;
            wide = isCovered ? wide - 1 : span - 1;
            const text = this.text.paragraphs(cell.children, {
              paragraph: () => paragraph,
              letters: () => letters.over(styles.properties('graphic', undefined, 'text')),
            });
            // The border of the cell goes before that of its paragraph. None named means no
            // element; a width of 0 is written as a line without fill, which says that there is
            // none.
            const line = (tag: string, side: string): XmlElement | undefined => {
              const found = borderLine(border.side('fo:border', side) ?? paragraph.side('fo:border', side));
              if (!found) return undefined;
              return found.width > 0
                ? xml(tag, { w: inEmu(found.width) }, solidFill(found.color))
                : xml(tag, {}, xml('a:noFill'));
            };
            const padding = (side: string): number | undefined => emu(graphic.side('fo:padding', side));
            return xml(
              'a:tc',
              {
                rowSpan: rowSpan > 1 ? rowSpan : undefined,
                gridSpan: span > 1 ? span : undefined,
                hMerge: isBeside ? 1 : undefined,
                vMerge: isBelow ? 1 : undefined,
              },
              xml('a:txBody', {}, xml('a:bodyPr'), xml('a:lstStyle'), text.length > 0 ? text : [xml('a:p')]),
              xml(
                'a:tcPr',
                {
                  marL: padding('left'),
                  marR: padding('right'),
                  marT: padding('top'),
                  marB: padding('bottom'),
                  anchor: named({ middle: 'ctr', bottom: 'b' })[graphic.get('draw:textarea-vertical-align') ?? ''],
                },
                line('a:lnL', 'left'),
                line('a:lnR', 'right'),
                line('a:lnT', 'top'),
                line('a:lnB', 'bottom'),
                fillElement(this.place, graphic),
              ),
            );
          },
        ),
      );
      // A fixed height goes before a least one, and without both the rows share the box: 90 over 3
      // rows gives 30 each.
      const least = points(height.get('style:row-height') ?? height.get('style:min-row-height'));
      return xml('a:tr', { h: inEmu(least ?? box.height / rows.length) }, written);
    });
    const grid = xml(
      'a:tblGrid',
      {},
      columns.map((width) => xml('a:gridCol', { w: inEmu(width) })),
    );
    const data = xml('a:graphicData', { uri: tableUri }, xml('a:tbl', {}, xml('a:tblPr', parts), grid, lines));
    return this.frame(node, box, data);
  }

  /** The shapes of a page. */
  shapes(nodes: readonly OdfElement[]): XmlElement[] {
    return nodes.flatMap((node) => {
      if (node.name === 'draw:g') return this.group(node);
      if (node.name === 'draw:a') return this.linked(node);
      if (node.name === 'dr3d:scene') this.place.pack.loseScene();
      const isFrame = node.name === 'draw:frame';
      if (!isFrame && !isShape(node.name)) return [];
      const { styles, pack } = this.place;
      const properties = styles
        .properties(...this.family(node), 'graphic')
        .over(styles.properties('graphic', undefined, 'graphic'));
      const box = boxOf(node);
      const table = node.child('table:table');
      // On a sheet, a frame with a table goes on to the steps below instead, and is shown if one
      // of them fits.
      if (table && this.prefix === 'p') return [this.table(node, table, box)];
      if (!isFrame || textBoxOf(node)) return [this.shape(node, box, properties)];
      // The order matters from here on: the first form that fits ends the search, and formula,
      // chart and film come before the general object.
      const equation = this.prefix === 'p' ? equationOf(node, pack) : undefined;
      if (equation) return [this.equation(node, equation, box, properties)];
      const chart = chartData(node, pack, this.place.links);
      if (chart) return [this.frame(node, box, chart)];
      const media = this.prefix === 'p' ? pack.mediaOf(node, box) : undefined;
      if (media) {
        // Films and sounds have no outline, though the usual style of drawings has one.
        const shown = this.picture(node, media.picture, box, properties, xml('a:ln', {}, xml('a:noFill')));
        const { link, embedded } = this.place.links.media(media.name, media.isVideo);
        // There is a p:nvPr to find, because films and sounds are looked for on slides only.
        const about = shown.find('p:nvPicPr', 'p:nvPr')!;
        about.add(xml(media.isVideo ? 'a:videoFile' : 'a:audioFile', { 'r:link': link }));
        const inside = embedded && xml('p14:media', { 'r:embed': embedded });
        if (inside) about.add(xml('p:extLst', {}, xml('p:ext', { uri: embeddedMedia }, inside)));
        return [shown];
      }
      const object = pack.objectOf(node);
      const image = pack.pictureOf(node, object, box);
      // Without a picture nothing is written, not even for an object, since both ways to place one
      // need its picture.
      if (!image) return [];
      // The object is handed over with its picture and gets no number in this drawing.
      if (object && this.placeObject) {
        this.placeObject(object, image);
        return [];
      }
      // Words on a picture need a shape, as a picture element has no text body; the picture then
      // becomes its fill.
      if (!object && writtenImage(node)) return [this.shape(node, pictureBox(box, properties), properties, image)];
      const picture = this.picture(node, image, pictureBox(box, properties), properties);
      if (!object) return [picture];
      // Both the picture and the frame pass through identity, the frame last, so the names of the
      // node lead to the frame. Its size is that of the whole box, not of the picture box.
      const size = { cx: inEmu(box.width), cy: inEmu(box.height) };
      return [this.frame(node, box, newObject(picture, object, size, this.place.links))];
    });
  }
}
