/*
 * Turns frames, shapes and groups of an OpenDocument text into drawings for word-processing files.
 * A node is first unwrapped from its links, then becomes a chart, a picture, a shape with text or
 * a group of these, and last is placed in a line or anchored on the page. The box of a node is
 * shared along this way and changed in it: a frame without a size gets one before its content and
 * its place are made from it. The story lends the styles, the links and the numbers of drawings. A
 * separate function tells how far a drawing in a line hangs below the letters.
 */
import { named } from '#pravik/common/base/named.ts';
import { checkNormalRotate } from '#pravik/common/format/shape/rotation.ts';
import { newObject } from '../../docx/newObject.ts';
import { placedDrawing } from '../../docx/tables/drawings.ts';
import { outlineSize, outlineWrap } from '../../docx/wrapOutline.ts';
import { artLetterSize, unseenFrame } from '../../drawingml/letterArt.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { emu, hexColor, inEmu, inTwips, points, share } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { Properties } from '../base/StyleSheet.ts';
import { chartData } from '../drawing/chart.ts';
import { contourOf, geometryElement, isOpenLine, isShape } from '../drawing/geometry.ts';
import { letterForm } from '../drawing/letterArt.ts';
import { cropElement, pictureEffects } from '../drawing/pictureLook.ts';
import { type Box, boxOf, groupTransform, pictureBox, textBoxOf, transformElement } from '../drawing/placement.ts';
import {
  columnsOf,
  effectsElement,
  fillElement,
  frameLine,
  lineElement,
  solidFill,
  usualFill,
} from '../drawing/surfaces.ts';
import { heightOf, widthOf } from './grounds.ts';
import type { Story } from './Story.ts';

/** Nobody has laid the text out yet: it may be a little higher than it seems. */
const roomToSpare = 1.15;

/**
 * Ways to wrap that are missing here, such as parallel, let the text run on both sides.
 */
const wrapSides: Readonly<Record<string, string>> = named({
  left: 'left',
  right: 'right',
  dynamic: 'largest',
  biggest: 'largest',
});

/**
 * The names are easily mixed up: none means here that no text stands beside the drawing, while
 * `wrapNone` means that the text takes no notice of it. The latter belongs to run-through.
 */
function wrapElement(wrap: string, node: OdfElement, properties: Properties): XmlElement {
  if (wrap === 'run-through') return xml('wp:wrapNone');
  if (wrap === 'none') return xml('wp:wrapTopAndBottom');
  const wrapText = wrapSides[wrap] ?? 'bothSides';
  if (properties.get('style:wrap-contour') !== 'true') return xml('wp:wrapSquare', { wrapText });
  // Points of the contour are parts of the box. They are held between -1 and 2, so a point at 2.5
  // is written as 2 times the size of the outline.
  const part = (share: number): number => Math.round(Math.min(Math.max(share, -1), 2) * outlineSize);
  const outline = contourOf(node).map(({ x, y }) => ({ x: part(x), y: part(y) }));
  return outlineWrap(outline, wrapText, properties.get('style:wrap-contour-mode') === 'full');
}

const horizontalOrigins: Readonly<Record<string, string>> = named({
  page: 'page',
  'page-content': 'margin',
  'page-start-margin': 'leftMargin',
  'page-end-margin': 'rightMargin',
  char: 'character',
});
const verticalOrigins: Readonly<Record<string, string>> = named({
  page: 'page',
  'page-content': 'margin',
  line: 'line',
});
const alignments: Readonly<Record<string, string>> = named({
  ...{ left: 'left', center: 'center', right: 'right', inside: 'inside', outside: 'outside' },
  ...{ top: 'top', middle: 'center', bottom: 'bottom', below: 'bottom' },
});

/**
 * Gives either an alignment or an offset, as the format takes one of them. Origins without a
 * counterpart fall back to the paragraph for the height and to the column for the side.
 */
function position(properties: Properties, isVertical: boolean, offset: number, isOnPage: boolean): XmlElement {
  const axis = isVertical ? 'vertical' : 'horizontal';
  const from = properties.get(`style:${axis}-rel`) ?? (isOnPage ? 'page' : 'paragraph');
  const at = properties.get(`style:${axis}-pos`) ?? '';
  const relativeFrom = isVertical ? (verticalOrigins[from] ?? 'paragraph') : (horizontalOrigins[from] ?? 'column');
  // The distance to the text lies within the place there, and outside of it here.
  const side = at === 'top' || at === 'left' ? (points(properties.side('fo:margin', at)) ?? 0) : 0;
  // A margin at the top or left rules out the alignment and becomes the offset: aligned left with
  // a margin of 10 points gives 127000. A place without an alignment, such as from-top, uses the
  // offset of the box.
  const alignment = side > 0 ? undefined : alignments[at];
  const place = alignment ? xml('wp:align', {}, alignment) : xml('wp:posOffset', {}, String(inEmu(side || offset)));
  return xml(isVertical ? 'wp:positionV' : 'wp:positionH', { relativeFrom }, place);
}

/** How far a turned drawing reaches beyond its box, on each side and above and below. One that lies has a lying box. */
function reachOf({ width, height, turn }: Box): [beside: number, above: number] {
  const angle = (turn * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  // Half of what the turned drawing needs beyond its own length lies on each side. A square of 100
  // points turned by 45 degrees is 141.4 wide, so it reaches 20.7 points out. Less than nothing
  // counts as 0.
  const beyond = (whole: number, own: number): number => Math.max(inEmu((whole - own) / 2), 0);
  const [wide, high] = checkNormalRotate(angle) ? [width, height] : [height, width];
  return [beyond(width * cos + height * sin, wide), beyond(width * sin + height * cos, high)];
}

/** How many drawings with the same order can be told apart. */
const drawingsOfOrder = 2048;

interface Drawing {
  node: OdfElement;
  box: Box;
  properties: Properties;
  graphic: XmlElement;
  anchor: string;
  address: string | undefined;
}

/**
 * Wraps a finished graphic. Drawings that stand as a letter go inline and need neither position
 * nor wrap; others are anchored with both.
 */
function place({ node, box, properties, graphic, anchor, address }: Drawing, { document, links }: Story): XmlElement {
  // Distances cannot be negative in the format, so negative margins count as 0.
  const margin = (side: string): number => Math.max(emu(properties.side('fo:margin', side)) ?? 0, 0);
  // The number serves as id, as part of a missing name and in the order of drawings: z-index 3 and
  // number 5 give 3 * 2048 + 5 = 6149. Without a z-index, the number takes its place.
  const id = document.nextDrawing();
  const link = address ? xml('a:hlinkClick', { 'r:id': links.link(address) }) : undefined;
  const extent = xml('wp:extent', { cx: inEmu(box.width), cy: inEmu(box.height) });
  const [beside, above] = reachOf(box);
  const edge = xml('wp:effectExtent', { l: beside, t: above, r: beside, b: above });
  const name = node.get('draw:name') ?? `Drawing ${id}`;
  const descr = node.child('svg:desc')?.text ?? node.child('svg:title')?.text;
  const properties2 = xml('wp:docPr', { id, name, descr }, link);
  const [distT, distB, distL, distR] = [margin('top'), margin('bottom'), margin('left'), margin('right')];
  const data = xml('a:graphic', {}, graphic);
  if (anchor === 'as-char') {
    return placedDrawing(
      xml('wp:inline', { distT, distB, distL, distR }, extent, edge, properties2, xml('wp:cNvGraphicFramePr'), data),
    );
  }
  const isFrame = node.name === 'draw:frame';
  // Without a setting, text flows around frames but runs through shapes. Only a drawing that text
  // runs through can lie behind it.
  const wrap = properties.get('style:wrap') ?? (isFrame ? 'parallel' : 'run-through');
  const isBehind = wrap === 'run-through' && properties.get('style:run-through') === 'background';
  const isOnPage = anchor === 'page';
  // Of drawings with the same order, later ones lie on top here. Other programs need different numbers for that.
  const order = node.count('draw:z-index', 0, 1_000_000, id) * drawingsOfOrder + (id % drawingsOfOrder);
  // The order of these children is fixed by the format, with the wrap between the extents and the
  // properties.
  return placedDrawing(
    xml(
      'wp:anchor',
      {
        ...{ distT, distB, distL, distR, simplePos: 0, relativeHeight: order, behindDoc: isBehind ? 1 : 0 },
        ...{ locked: 0, layoutInCell: 1, allowOverlap: properties.get('loext:allow-overlap') === 'false' ? 0 : 1 },
      },
      xml('wp:simplePos', { x: 0, y: 0 }),
      position(properties, false, box.x, isOnPage),
      position(properties, true, box.y, isOnPage),
      extent,
      edge,
      wrapElement(wrap, node, properties),
      properties2,
      xml('wp:cNvGraphicFramePr'),
      data,
    ),
  );
}

function picture(
  name: string,
  node: OdfElement,
  box: Box,
  properties: Properties,
  { links, document }: Story,
): XmlElement {
  // The links decide both the id and the attribute that carries it.
  const [attribute, id] = links.picture(name);
  const title = node.get('draw:name') ?? 'Picture';
  return xml(
    'a:graphicData',
    { uri: 'http://schemas.openxmlformats.org/drawingml/2006/picture' },
    xml(
      'pic:pic',
      {},
      xml('pic:nvPicPr', {}, xml('pic:cNvPr', { id: 0, name: title }), xml('pic:cNvPicPr')),
      xml(
        'pic:blipFill',
        {},
        xml('a:blip', { [attribute]: id }, pictureEffects(properties)),
        cropElement(properties, box, name, document.pack),
        xml('a:stretch', {}, xml('a:fillRect')),
      ),
      xml(
        'pic:spPr',
        {},
        transformElement('a:xfrm', box, true),
        xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
        frameLine(properties),
        effectsElement(properties),
      ),
    ),
  );
}

const directions: Readonly<Record<string, string>> = named({ 'tb-rl': 'eaVert', 'bt-lr': 'vert270', 'tb-lr': 'vert' });

const anchors: Readonly<Record<string, string>> = named({ top: 't', middle: 'ctr', bottom: 'b' });

/** What counts for the ground of a frame: a colour hides the fill of the styles behind it. */
function groundOf(properties: Properties): Properties {
  const { nodes } = properties;
  // The first style that says anything of the ground decides. If it has a fill, everything stays
  // as it is; if it has just a colour, the list ends with it, so that a fill in a later style is
  // not found. With the colour in the second of three styles, the first two are kept.
  const at = nodes.findIndex((node) => node.get('draw:fill') ?? node.get('fo:background-color'));
  return at < 0 || nodes[at]!.get('draw:fill') ? properties : new Properties(nodes.slice(0, at + 1));
}

/** The width of a page's text, in points, where nobody knows it. */
const textWidth = 468;
/** The number of a page is one digit in the file, and may have several on its page. */
const shortest = 36;

/** Gives a frame without a width one. Without a wrap, it is as wide as its text. */
function widen(frame: OdfElement, box: Box, story: Story): 'none' | 'square' {
  const text = textBoxOf(frame);
  const least = points(text?.get('fo:min-width')) ?? 0;
  const own = text ? widthOf(text.children, story) : 0;
  // A relative width is taken of the assumed text width: 50% gives 234 points.
  box.width = (share(frame.get('style:rel-width')) ?? 0) * textWidth;
  if (box.width > 0) return 'square';
  box.width = least || 72;
  // A frame without text, or with text that fits the least width, keeps that width and needs no
  // more reckoning.
  if (!text || (least > 0 && own <= least)) return 'square';
  const isShort = own <= textWidth;
  // Some programs never fit a box to its text.
  box.width = isShort ? Math.max(least, shortest, own * roomToSpare) : textWidth;
  return isShort ? 'none' : 'square';
}

/** Letters that are a shape have its colour, and fill it. */
function fillLetters(paragraphs: readonly XmlElement[], size: number, color: string): void {
  for (const run of paragraphs.flatMap(({ children }) => children.filter(({ name }) => name === 'w:r'))) {
    // The old colour and sizes must go first, or they would stand there twice. The remaining looks
    // are kept, and a run without looks gets new ones.
    const others = run.child('w:rPr')?.children.filter(({ name }) => !/^w:(color|sz|szCs)$/.test(name)) ?? [];
    const look = xml('w:rPr', {}, others, xml('w:color', { 'w:val': color }), xml('w:sz', { 'w:val': size }));
    run.children = [look, ...run.children.filter(({ name }) => name !== 'w:rPr')];
  }
}

/** @param isInGroup a box in a group is drawn like a shape: its line is no border */
function shape(
  node: OdfElement,
  box: Box,
  properties: Properties,
  story: Story,
  wrap = 'square',
  isInGroup = false,
): XmlElement {
  // Puts the look, the text and the settings of a text body together. For letters as art, the text
  // itself is the shape: its frame is unseen, and its runs get the size and the colour.
  const { styles, links, document } = story;
  const isFrame = node.name === 'draw:frame';
  // A frame keeps its text in a box within it, while a shape holds its paragraphs itself. A frame
  // without a box has none.
  const text = isFrame ? textBoxOf(node) : node;
  const art = letterForm(node);
  const geometry = isFrame ? xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')) : geometryElement(node, box);
  const surface = { pack: document.pack, styles, links };
  const background = hexColor(properties.get('fo:background-color'));
  const usual = isFrame ? xml('a:noFill') : solidFill(hexColor(properties.get('draw:fill-color')) ?? usualFill);
  // An open line is not filled whatever its style says. Otherwise the fill goes before the
  // background colour, and that before the usual: nothing for frames, a colour for shapes.
  const fill = isOpenLine(node)
    ? xml('a:noFill')
    : (fillElement(surface, isFrame ? groundOf(properties) : properties) ??
      (background ? solidFill(background) : usual));
  // In a group, a frame whose style names a stroke gets that line instead of its border.
  const isBordered = isFrame && !(isInGroup && properties.get('draw:stroke'));
  const line = isBordered ? frameLine(properties) : lineElement(styles, properties, true);
  const looks = art ? unseenFrame() : [geometry, fill, line];
  const inset = (side: string): number => emu(properties.side('fo:padding', side)) ?? 0;
  // The room for text in twips, of 635 units each: a box of 200 points has 4000, and two insets of
  // 91440 units take 288, which leaves 3712. It is held to at least 200, so that wide insets leave
  // some room.
  const room = Math.max(inTwips(box.width) - Math.round((inset('left') + inset('right')) / 635), 200);
  const blocks = text
    ? story.beside(links).blocks(
        // What is said of the form of a shape stands beside its text.
        text.children.filter(({ name }) => (isFrame ? !name.startsWith('svg:') : name.startsWith('text:'))),
        room,
      )
    : [];
  const grows =
    wrap === 'none' || text?.get('fo:min-height') !== undefined || properties.get('draw:auto-grow-height') === 'true';
  // Text that is empty or ends with a table gets an empty paragraph, so that a paragraph stands
  // last.
  if (blocks[blocks.length - 1]?.name !== 'w:p') blocks.push(xml('w:p'));
  if (art) {
    const lines = node.all('text:p').map((line) => line.text);
    const size = artLetterSize(lines, box.width, box.height);
    fillLetters(blocks, size, hexColor(properties.get('draw:fill-color')) ?? '000000');
  }
  // Other programs know no least height: a frame whose text leaves room keeps its size until somebody writes more.
  const least = isFrame && wrap !== 'none' ? (points(text?.get('fo:min-height')) ?? 0) : 0;
  const padding = (inset('top') + inset('bottom')) / inEmu(1);
  // Sizes are compared in points, so the twips are divided by 20. Text 70 points high with 14.4 of
  // padding counts as 70 * 1.15 + 14.4 = 94.9, which leaves room in a least height of 100; a
  // height of 75 gives 100.65 and does not.
  const hasRoom = least > 0 && heightOf(text!.children, room / 20, story) * roomToSpare + padding < least;
  // Asks the source and not the blocks, as these now hold a paragraph in any case.
  const hasText = text?.children.some(({ name }) => /^(text|table):/.test(name));
  const content = hasText ? xml('w:txbxContent', {}, blocks) : undefined;
  // Fitting to the text is left to frames that may grow and have no room to spare. Names and
  // chains of boxes go to the linked texts, which return what stands for the content.
  return xml(
    'a:graphicData',
    { uri: 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape' },
    xml(
      'wps:wsp',
      {},
      xml('wps:cNvSpPr', isFrame ? { txBox: 1 } : {}),
      xml('wps:spPr', {}, transformElement('a:xfrm', box, true), looks, effectsElement(properties)),
      document.linkedTexts.textOf(node.get('draw:name'), text?.get('draw:chain-next-name'), content),
      xml(
        'wps:bodyPr',
        {
          ...{
            rot: 0,
            wrap: art ? 'none' : wrap,
            lIns: inset('left'),
            tIns: inset('top'),
            rIns: inset('right'),
            bIns: inset('bottom'),
          },
          vert: directions[properties.get('style:writing-mode') ?? ''],
          ...columnsOf(properties),
          anchor: anchors[properties.get('draw:textarea-vertical-align') ?? ''] ?? 't',
        },
        art ? xml('a:prstTxWarp', { prst: art }, xml('a:avLst')) : undefined,
        isFrame && grows && !hasRoom ? xml('a:spAutoFit') : xml('a:noAutofit'),
      ),
      least > 0 ? xml('pf:drawnSize', { 'pf:cx': inEmu(box.width), 'pf:cy': inEmu(least) }) : undefined,
    ),
  );
}

/** How far a drawing that stands in a line reaches below the letters, in points. */
export function hangOf(node: OdfElement, { styles }: Story): number {
  if (node.get('text:anchor-type') !== 'as-char') return 0;
  const properties = styles.properties('graphic', node.get('draw:style-name'), 'graphic');
  if ((properties.get('style:vertical-rel') ?? 'baseline') !== 'baseline') return 0;
  const { y, height } = boxOf(node);
  // With y at -10 and a height of 30, the drawing ends 20 points below the line. Places that are
  // missing here, such as top, count as 0.
  const hangs: Readonly<Record<string, number>> = { 'from-top': y + height, middle: height / 2, bottom: height };
  // Without a place of its own, it stands on the line.
  const at = properties.get('style:vertical-pos') ?? 'top';
  return at === 'from-top' && node.get('svg:y') === undefined ? 0 : (hangs[at] ?? 0);
}

const groupUri = 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup';

/** The shapes of a group, which keep their places in it. */
function members(group: OdfElement, story: Story): XmlElement[] {
  const { styles, document } = story;
  // A link is replaced by what it holds, and an inner group calls this again. Groups that turn out
  // empty, pictures without an image and nodes that are no shapes are left out.
  return group.children.flatMap((node) => {
    if (node.name === 'draw:a') return members(node, story);
    const isFrame = node.name === 'draw:frame';
    if (node.name === 'draw:g') {
      const inner = members(node, story);
      const place = xml('wpg:grpSpPr', {}, groupTransform(boxOf(node)));
      const about = xml('wpg:cNvPr', { id: document.nextDrawing(), name: node.get('draw:name') ?? 'Group' });
      return inner.length > 0 ? [xml('wpg:grpSp', {}, about, xml('wpg:cNvGrpSpPr'), place, inner)] : [];
    }
    if (!isFrame && !isShape(node.name)) return [];
    const properties = styles.properties('graphic', node.get('draw:style-name'), 'graphic');
    const box = boxOf(node);
    const isPicture = isFrame && !textBoxOf(node);
    const image = isPicture ? document.pack.pictureOf(node, undefined, box) : undefined;
    if (isPicture && !image) return [];
    const seen = image ? pictureBox(box, properties) : box;
    const data = image
      ? picture(image, node, seen, properties, story)
      : shape(node, box, properties, story, 'square', true);
    // The makers return data for a drawing of its own; a group takes just the element within it.
    const member = data.children[0]!;
    const look = member.child('wps:spPr') ?? member.child('pic:spPr');
    if (look)
      look.children = look.children.map((one) => (one.name === 'a:xfrm' ? transformElement('a:xfrm', seen) : one));
    // The transform has been made anew by now, without the flag for drawings that stand alone, so
    // that the member keeps its place in the group.
    return [member];
  });
}

/** The drawings of a frame, a shape or a group, each for a run of its own. */
export function drawings(node: OdfElement, story: Story, outer?: string, address?: string): XmlElement[] {
  // An anchor handed in by the caller goes before that of the node; without either, the paragraph
  // holds the drawing.
  const anchor = outer ?? node.get('text:anchor-type') ?? 'paragraph';
  if (node.name === 'draw:a') {
    // What a link holds is drawn by its own anchors, and gets the address of the link.
    return node.children.flatMap((child) => drawings(child, story, undefined, node.get('xlink:href')));
  }
  if (node.name === 'draw:g') {
    const inner = members(node, story);
    const box = boxOf(node);
    // A group of which nothing can be drawn leaves no empty drawing.
    if (inner.length === 0) return [];
    const properties = story.styles.properties('graphic', node.get('draw:style-name'), 'graphic');
    const groupPlace = xml('wpg:grpSpPr', {}, groupTransform(box, true));
    const graphic = xml(
      'a:graphicData',
      { uri: groupUri },
      xml('wpg:wgp', {}, xml('wpg:cNvGrpSpPr'), groupPlace, inner),
    );
    return [place({ node, box, properties, graphic, anchor, address }, story)];
  }
  const isFrame = node.name === 'draw:frame';
  if (node.name === 'dr3d:scene') story.document.pack.loseScene();
  if (!isFrame && !isShape(node.name)) return [];
  const { styles, document } = story;
  const properties = styles.properties('graphic', node.get('draw:style-name'), 'graphic');
  const box = boxOf(node);
  const textBox = textBoxOf(node);
  // This has to come before the graphic and the place, which both read the box. A missing height
  // becomes 20 points.
  const wrap = box.width === 0 && isFrame ? widen(node, box, story) : 'square';
  if (box.height === 0 && isFrame) box.height = 20;
  // The order counts: a frame with a text box is no chart, and one with a chart is no picture.
  // What remains needs an image, also if it holds an object, or nothing is drawn.
  const chart = isFrame && !textBox ? chartData(node, document.pack, story.links) : undefined;
  const isPicture = isFrame && !textBox && !chart;
  const object = isPicture ? document.pack.objectOf(node) : undefined;
  const image = isPicture ? document.pack.pictureOf(node, object, box) : undefined;
  if (isPicture && !image) return [];
  const graphic =
    chart ??
    (image
      ? picture(image, node, pictureBox(box, properties), properties, story)
      : shape(node, box, properties, story, wrap));
  const drawing = place({ node, box, properties, graphic, anchor, address }, story);
  // An object is built around the drawing and takes a second number. Where none can be made, the
  // picture stays alone.
  return [(object && newObject(drawing, object, document.nextDrawing(), story.links)) ?? drawing];
}
