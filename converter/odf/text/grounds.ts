import { placedDrawing } from '../../docx/tables/drawings.ts';
import { naturalSize } from '../../pictures/naturalSize.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { inEmu, points, share } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { Properties } from '../base/StyleSheet.ts';
import { fillElement, pictureBehind } from '../drawing/surfaces.ts';
import type { Story } from './Story.ts';

// Pages, paragraphs and cells have one colour here. What else lies behind them is a shape behind the text.

/** A rectangle in points, and what its corner counts from. */
export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
  readonly across: 'page' | 'column';
  readonly down: 'page' | 'paragraph';
}

/** Whether more than a colour lies behind something. */
export const hasGround = (properties: Properties): boolean =>
  /^(bitmap|gradient|hatch)$/.test(properties.get('draw:fill') ?? '') ||
  properties.child('style:background-image')?.get('xlink:href') !== undefined;

/** Puts a run before the text of the first paragraph among some blocks. */
export function putFirst(blocks: readonly XmlElement[], run: XmlElement | undefined): void {
  const paragraph = run && blocks.find(({ name }) => name === 'w:p');
  if (paragraph) paragraph.children.splice(paragraph.children[0]?.name === 'w:pPr' ? 1 : 0, 0, run);
}

const drawn = new Set(['a:blipFill', 'a:gradFill', 'a:pattFill']);
const shapeUri = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';

/** Where a picture in its own size lies in an area: "top left", "bottom", "center", … */
function placeAlone(area: Area, own: { width: number; height: number }, position: string): Area {
  const [width, height] = [Math.min(own.width, area.width), Math.min(own.height, area.height)];
  const part = (first: RegExp, last: RegExp): number => (first.test(position) ? 0 : last.test(position) ? 1 : 0.5);
  return {
    ...area,
    x: area.x + (area.width - width) * part(/left/, /right/),
    y: area.y + (area.height - height) * part(/top/, /bottom/),
    width,
    height,
  };
}

/** The run with what lies behind an area; nothing where that has a colour alone. */
export function groundRun(properties: Properties, whole: Area, story: Story): XmlElement | undefined {
  if (!hasGround(properties)) return undefined;
  const { document, styles, links } = story;
  const surface = { pack: document.pack, styles, links };
  const fill = fillElement(surface, properties);
  if (!fill || !drawn.has(fill.name) || whole.width <= 0 || whole.height <= 0) return undefined;
  const picture = pictureBehind(surface, properties);
  const bytes = picture?.repeat === 'no-repeat' ? document.pack.pictures.source(picture.name) : undefined;
  const own = bytes && naturalSize(bytes);
  const area = own ? placeAlone(whole, own, picture!.position) : whole;
  const size = { cx: inEmu(area.width), cy: inEmu(area.height) };
  const id = document.nextDrawing();
  const position = (name: string, relativeFrom: string, offset: number): XmlElement =>
    xml(name, { relativeFrom }, xml('wp:posOffset', {}, String(inEmu(offset))));
  const shape = xml(
    'wps:wsp',
    {},
    xml('wps:cNvSpPr'),
    xml(
      'wps:spPr',
      {},
      xml('a:xfrm', {}, xml('a:off', { x: 0, y: 0 }), xml('a:ext', size)),
      xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
      fill,
      xml('a:ln', {}, xml('a:noFill')),
    ),
    xml('wps:bodyPr'),
  );
  const anchor = xml(
    'wp:anchor',
    {
      ...{ distT: 0, distB: 0, distL: 0, distR: 0, simplePos: 0, relativeHeight: 0, behindDoc: 1 },
      ...{ locked: 0, layoutInCell: 1, allowOverlap: 1 },
    },
    xml('wp:simplePos', { x: 0, y: 0 }),
    position('wp:positionH', area.across, area.x),
    position('wp:positionV', area.down, area.y),
    xml('wp:extent', size),
    xml('wp:effectExtent', { l: 0, t: 0, r: 0, b: 0 }),
    xml('wp:wrapNone'),
    xml('wp:docPr', { id, name: `Background ${id}` }),
    xml('wp:cNvGraphicFramePr'),
    xml('a:graphic', {}, xml('a:graphicData', { uri: shapeUri }, shape)),
  );
  return xml('w:r', {}, placedDrawing(anchor));
}

/** Parts of the size of letters, as most fonts have them. */
const letterWidth = 0.45;
const lineHeight = 1.2;

/** About how wide some blocks are, in points, where none of their lines is broken. */
export function widthOf(nodes: readonly OdfElement[], story: Story): number {
  return nodes.reduce((most, node) => {
    if (node.name !== 'text:p' && node.name !== 'text:h') return Math.max(most, widthOf(node.children, story));
    const size = story.styles.properties('paragraph', node.get('text:style-name'), 'text').fontSize() ?? 12;
    const drawn = node.children.reduce((widest, one) => Math.max(widest, points(one.get('svg:width')) ?? 0), 0);
    return Math.max(most, node.text.length * size * letterWidth, drawn);
  }, 0);
}

/** About how high some blocks are, in points: nobody has laid them out yet. */
export function heightOf(nodes: readonly OdfElement[], width: number, story: Story): number {
  const { styles } = story;
  return nodes.reduce((sum, node) => {
    if (node.name !== 'text:p' && node.name !== 'text:h') return sum + heightOf(node.children, width, story);
    const name = node.get('text:style-name');
    const look = styles.properties('paragraph', name, 'paragraph');
    const size = styles.properties('paragraph', name, 'text').fontSize() ?? 12;
    const given = look.get('fo:line-height');
    const line = points(given) ?? size * lineHeight * (share(given) ?? 1);
    const lines = Math.max(Math.ceil((node.text.length * size * letterWidth) / Math.max(width, size)), 1);
    const highest = node.children.reduce((most, one) => Math.max(most, points(one.get('svg:height')) ?? 0), 0);
    const room = ['top', 'bottom'].reduce((all, side) => all + (points(look.side('fo:margin', side)) ?? 0), 0);
    return sum + Math.max(lines * line, highest) + room;
  }, 0);
}
