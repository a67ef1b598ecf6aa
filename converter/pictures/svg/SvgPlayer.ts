/*
 * Recognises SVG files, reads their size and draws them through a Surface, with millimetres
 * outside and the picture's own pixels inside. readSvgHeader parses the bytes, and playSvg hands
 * the tree and size to a player. That walks down the tree: an element takes its style from the one
 * around it, sets transform, clip and opacity on the surface, and then its shape, text, image or
 * children are drawn. The current surface and view are shared state, swapped while a group, box or
 * pattern tile is drawn and put back afterwards.
 */
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf, product } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';
import { type GradientPaint, LineCap, LineJoin, type Paint, type Surface } from '../../drawing/Surface.ts';
import { readDataUrl } from '../dataUrl.ts';
import { PictureError } from '../Pixels.ts';
import { readPathData } from './pathData.ts';
import { allNodes, readSvg, type SvgNode } from './SvgNode.ts';
import { readColor, readLength, readNumbers, type Style, Styles } from './svgStyle.ts';
import { drawSvgText } from './svgText.ts';

/**
 * CSS counts 96 pixels to an inch of 25.4 mm, so a width of 300 pixels is 79.375 mm.
 */
const mmPerPixel = 25.4 / 96;

/** How often one picture may draw elements: those that use each other multiply without end. */
const mostElements = 200_000;
/**
 * Bounds nested uses and pattern tiles, which share one counter, and uses within a clip, which
 * count their own. An element that refers to itself stops here instead of exhausting the stack.
 */
const deepestUse = 30;

const caps: Readonly<Record<string, number>> = { round: LineCap.Round, square: LineCap.Square };
const joins: Readonly<Record<string, number>> = { round: LineJoin.Round, bevel: LineJoin.Bevel };

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A list of transforms, the last of which is done first. */
export function readTransform(text: string | undefined): CMatrix {
  let matrix = new CMatrix();
  for (const [, name, list] of (text ?? '').matchAll(/([a-zA-Z]+)\s*\(([^)]*)\)/g)) {
    // b and c stay undefined when left out, since that means different things: scale(2) doubles
    // both ways, while translate(5) moves by 5 and 0.
    const [a = 0, b, c, d = 0, e = 0, f = 0] = readNumbers(list);
    const radians = (a * Math.PI) / 180;
    let step = new CMatrix();
    if (name === 'matrix') step = matrixOf(a, b ?? 0, c ?? 0, d, e, f);
    else if (name === 'translate') step = matrixOf(1, 0, 0, 1, a, b ?? 0);
    else if (name === 'scale') step = matrixOf(a, 0, 0, b ?? a, 0, 0);
    else if (name === 'skewX') step = matrixOf(1, 0, Math.tan(radians), 1, 0, 0);
    else if (name === 'skewY') step = matrixOf(1, Math.tan(radians), 0, 1, 0, 0);
    else if (name === 'rotate') {
      const [cos, sin, x, y] = [Math.cos(radians), Math.sin(radians), b ?? 0, c ?? 0];
      // Turns about the point (x, y) rather than the origin. With rotate(90 10 0) the shift
      // becomes (10, -10), and the point (10, 0) lands on itself.
      step = matrixOf(cos, sin, -sin, cos, x - cos * x + sin * y, y - sin * x - cos * y);
    }
    // The new step goes in front, so it touches a point before the steps written to its left. An
    // unknown name adds the identity and changes nothing.
    matrix = product(step, matrix);
  }
  return matrix;
}

/** How a box of the picture's own units comes to lie in a place: stretched, or whole in it, or covering it. */
function fitBox(box: Box, place: Box, rule: string | undefined): CMatrix {
  // A box of 100 by 50 in a place of 200 by 200 gives 2 and 4: the smaller keeps it whole, the
  // larger covers the place, and with none both stay, which distorts it.
  let [scaleX, scaleY] = [place.w / box.w, place.h / box.h];
  if (!rule?.includes('none')) {
    const scale = rule?.includes('slice') ? Math.max(scaleX, scaleY) : Math.min(scaleX, scaleY);
    [scaleX, scaleY] = [scale, scale];
  }
  // The part of the spare room that goes before the box. In that example the whole box becomes 200
  // by 100, so 100 are spare in height and y starts at 50. When covering, the spare room is
  // negative and the box sticks out.
  const share = (axis: string): number => (rule?.includes(`${axis}Min`) ? 0 : rule?.includes(`${axis}Max`) ? 1 : 0.5);
  const x = place.x + (place.w - box.w * scaleX) * share('x') - box.x * scaleX;
  const y = place.y + (place.h - box.h * scaleY) * share('Y') - box.y * scaleY;
  return matrixOf(scaleX, 0, 0, scaleY, x, y);
}

/**
 * Lets only boxes with a positive width and height through, because fitBox and readSvgHeader
 * divide by them. Anything else counts as no viewBox.
 */
function viewBoxOf(node: SvgNode): Box | undefined {
  const [x, y, w, h] = readNumbers(node.attributes['viewBox']);
  return w !== undefined && h !== undefined && w > 0 && h > 0 ? { x: x!, y: y!, w, h } : undefined;
}

export interface SvgHeader {
  root: SvgNode;
  /** Millimetres. */
  width: number;
  height: number;
}

/** Whether the bytes begin like a text with an SVG element near its start. */
export function isSvg(bytes: Uint8Array): boolean {
  // Latin-1 decodes any bytes without failing, and dropping the zeros makes the ASCII part of
  // UTF-16 readable too. A byte order mark shows up as two or three odd letters, for which the
  // eight allowed before the first bracket leave room.
  const start = new TextDecoder('latin1').decode(bytes.subarray(0, 8192)).replaceAll('\0', '');
  return /^[^<]{0,8}</.test(start) && /<([\w-]+:)?svg[\s>]/.test(start);
}

export function readSvgHeader(bytes: Uint8Array): SvgHeader {
  const isUtf16 = (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
  const encoding = isUtf16 ? (bytes[0] === 0xff ? 'utf-16le' : 'utf-16be') : 'utf-8';
  const root = readSvg(new TextDecoder(encoding).decode(bytes));
  if (!root) throw new PictureError('an SVG file without a picture');
  const box = viewBoxOf(root);
  const { width, height } = root.attributes;
  let w = width?.endsWith('%') ? undefined : readLength(width);
  let h = height?.endsWith('%') ? undefined : readLength(height);
  // One side alone follows the box; without any, the box is the size.
  if (box) {
    // With a viewBox of 200 by 100 and only a width of 50, the height becomes 25. The width has to
    // be settled first, as the next line uses it.
    w ??= h === undefined ? box.w : (h * box.w) / box.h;
    h ??= (w * box.h) / box.w;
  }
  w ??= 300;
  h ??= 150;
  if (!(w > 0 && h > 0)) throw new PictureError('a picture without a size');
  return { root, width: w * mmPerPixel, height: h * mmPerPixel };
}

/** Draws an SVG picture on a surface of its size in millimetres. */
export function playSvg({ root, width, height }: SvgHeader, surface: Surface): void {
  new SvgPlayer(root, surface, { x: 0, y: 0, w: width / mmPerPixel, h: height / mmPerPixel }).play();
}

/**
 * Drawing an element leaves surface.transform, surface.clips, surface and view as they were, so
 * that siblings do not affect each other; new drawing code has to keep to this. An instance plays
 * one picture, as its count of drawn elements is never reset.
 */
class SvgPlayer {
  private readonly styles: Styles;
  private readonly byId = new Map<string, SvgNode>();
  private drawn = 0;
  private useDepth = 0;

  constructor(
    private readonly root: SvgNode,
    private surface: Surface,
    private view: Box,
  ) {
    this.styles = new Styles(root);
    for (const node of allNodes(root)) {
      const { id } = node.attributes;
      // Of several elements with one id, the first in the file counts.
      if (id && !this.byId.has(id)) this.byId.set(id, node);
    }
  }

  play(): void {
    this.surface.transform = matrixOf(mmPerPixel, 0, 0, mmPerPixel, 0, 0);
    const style = this.styles.of(this.root, {});
    this.inBox(this.root, this.view, () => this.drawChildren(this.root, style));
  }

  /** Draws in the units of an element's own box, which lies in a place of the current ones. */
  private inBox(node: SvgNode, place: Box, draw: () => void): void {
    // Without a viewBox the place is ignored and the current units stay, so callers move the
    // origin themselves in that case.
    const box = viewBoxOf(node);
    if (!box) {
      draw();
      return;
    }
    const { surface, view } = this;
    const before = surface.transform;
    surface.transform = product(fitBox(box, place, node.attributes['preserveAspectRatio']), before);
    this.view = box;
    draw();
    this.view = view;
    surface.transform = before;
  }

  private referenced(text: string | undefined): SvgNode | undefined {
    const id = /#([^)"']+)/.exec(text ?? '')?.[1];
    return id === undefined ? undefined : this.byId.get(id);
  }

  private hrefOf({ attributes }: SvgNode): string | undefined {
    // readSvg strips prefixes from element names only, so the attribute may still carry one; the
    // plain form wins.
    return attributes['href'] ?? attributes['xlink:href'];
  }

  private drawChildren(node: SvgNode, style: Style): void {
    for (const child of node.children) if (typeof child !== 'string') this.draw(child, style);
  }

  private draw(node: SvgNode, outer: Style): void {
    if (++this.drawn > mostElements) return;
    const style = this.styles.of(node, outer);
    if (style['display'] === 'none') return;
    const { surface } = this;
    const { transform, clips } = surface;
    if (style['transform']) surface.transform = product(readTransform(style['transform']), transform);
    const clip = style['clip-path'] ? this.referenced(style['clip-path']) : undefined;
    // Comes after the transform, because the clip's shapes are given in the element's own units.
    if (clip) this.clipTo(clip, node, style);
    const opacity = Number.parseFloat(style['opacity'] ?? '1');
    // The group may hand over another surface to draw on, so this.surface has to point to it until
    // the callback ends. An opacity that is no number counts as 1.
    surface.group(Number.isNaN(opacity) ? 1 : opacity, (target) => {
      this.surface = target;
      this.drawNode(node, style);
      this.surface = surface;
    });
    surface.clips = clips;
    surface.transform = transform;
  }

  private drawNode(node: SvgNode, style: Style): void {
    switch (node.name) {
      case 'g':
      case 'a':
        this.drawChildren(node, style);
        break;
      case 'switch': {
        const first = node.children.find(
          (child): child is SvgNode => typeof child !== 'string' && child.name !== 'foreignObject',
        );
        if (first) this.draw(first, style);
        break;
      }
      case 'svg':
        this.drawInner(node, style);
        break;
      case 'use':
        this.drawUsed(node, style);
        break;
      case 'image':
        this.drawImage(node);
        break;
      case 'text':
        // Hidden is tested for text and shapes, not for groups: a child of a hidden group can be
        // visible again.
        if (style['visibility'] !== 'hidden') this.drawText(node, style);
        break;
      default: {
        // defs, symbol, clipPath and gradients end up here as well and have no shape, so their
        // content appears only where something refers to it.
        const path = style['visibility'] === 'hidden' ? undefined : this.shapeOf(node);
        if (path) this.paint(path, style);
      }
    }
  }

  private boxOf({ attributes }: SvgNode, whole: Box): Box {
    return {
      x: readLength(attributes['x'], this.view.w) ?? 0,
      y: readLength(attributes['y'], this.view.h) ?? 0,
      w: readLength(attributes['width'], this.view.w) ?? whole.w,
      h: readLength(attributes['height'], this.view.h) ?? whole.h,
    };
  }

  /** A picture in the picture, or a symbol, in its own place. */
  private drawInner(node: SvgNode, style: Style, place = this.boxOf(node, this.view)): void {
    const { surface } = this;
    const { transform, clips } = surface;
    if (node.attributes['overflow'] !== 'visible')
      surface.clip(new Path().rectangle(place.x, place.y, place.w, place.h));
    if (viewBoxOf(node)) this.inBox(node, place, () => this.drawChildren(node, style));
    else {
      surface.transform = product(matrixOf(1, 0, 0, 1, place.x, place.y), transform);
      this.drawChildren(node, style);
    }
    surface.transform = transform;
    surface.clips = clips;
  }

  private drawUsed(node: SvgNode, style: Style): void {
    const target = this.referenced(this.hrefOf(node));
    if (!target || this.useDepth >= deepestUse) return;
    const { surface } = this;
    const { transform } = surface;
    const place = this.boxOf(node, this.view);
    surface.transform = product(matrixOf(1, 0, 0, 1, place.x, place.y), transform);
    this.useDepth++;
    if (target.name === 'symbol' || target.name === 'svg') {
      // x and y are already in the transform, so the place starts at 0, 0; its width and height
      // come from the use. The style is worked out here because drawInner, unlike draw, expects it
      // ready.
      this.drawInner(target, this.styles.of(target, style), { ...place, x: 0, y: 0 });
    } else this.draw(target, style);
    this.useDepth--;
    surface.transform = transform;
  }

  private drawImage(node: SvgNode): void {
    const bytes = readDataUrl(this.hrefOf(node) ?? '');
    if (!bytes) return;
    const picture = this.surface.pictureOfFile(bytes);
    if (!picture) return;
    const size = { x: 0, y: 0, w: picture.width / mmPerPixel, h: picture.height / mmPerPixel };
    const place = this.boxOf(node, size);
    const { surface } = this;
    const { clips } = surface;
    const rule = node.attributes['preserveAspectRatio'];
    const { sx, sy, tx, ty } = fitBox(size, place, rule);
    if (rule?.includes('slice')) surface.clip(new Path().rectangle(place.x, place.y, place.w, place.h));
    surface.drawPicture(picture, tx, ty, size.w * sx, size.h * sy, 1);
    surface.clips = clips;
  }

  private drawText(node: SvgNode, style: Style): void {
    drawSvgText(node, style, {
      surface: this.surface,
      styleOf: (child, outer) => this.styles.of(child, outer),
      // There is no path to give, so text with a gradient or pattern gets the fallback colour
      // written after the reference, or no paint.
      paintOf: (own) => this.paintOf(own['fill'] ?? 'black', own, own['fill-opacity'], undefined),
      viewWidth: this.view.w,
      viewHeight: this.view.h,
    });
  }

  // Shapes

  private shapeOf({ name, attributes }: SvgNode): Path | undefined {
    const x = (attribute: string): number => readLength(attributes[attribute], this.view.w) ?? 0;
    const y = (attribute: string): number => readLength(attributes[attribute], this.view.h) ?? 0;
    const path = new Path();
    switch (name) {
      case 'path':
        return readPathData(attributes['d'] ?? '');
      case 'rect': {
        const [w, h] = [x('width'), y('height')];
        if (!(w > 0 && h > 0)) return undefined;
        const [rx, ry] = [attributes['rx'] ? x('rx') : y('ry'), attributes['ry'] ? y('ry') : x('rx')];
        return path.roundedRectangle(x('x'), y('y'), w, h, rx, ry);
      }
      case 'circle':
        return x('r') > 0 ? path.ellipse(x('cx'), y('cy'), x('r'), x('r')) : undefined;
      case 'ellipse':
        return x('rx') > 0 && y('ry') > 0 ? path.ellipse(x('cx'), y('cy'), x('rx'), y('ry')) : undefined;
      case 'line':
        return path.moveTo(x('x1'), y('y1')).lineTo(x('x2'), y('y2'));
      case 'polyline':
      case 'polygon': {
        const points = readNumbers(attributes['points']);
        // No moveTo comes first, so Path has to open a figure at the first lineTo. An odd number
        // left at the end is dropped.
        for (let i = 0; i + 1 < points.length; i += 2) path.lineTo(points[i]!, points[i + 1]!);
        return name === 'polygon' ? path.close() : path;
      }
      default:
        return undefined;
    }
  }

  private paint(path: Path, style: Style): void {
    if (path.isEmpty) return;
    const fill = this.paintOf(style['fill'] ?? 'black', style, style['fill-opacity'], path);
    if (fill) this.surface.fill(path, fill, style['fill-rule'] === 'evenodd');
    const stroke = this.paintOf(style['stroke'] ?? 'none', style, style['stroke-opacity'], path);
    const width = readLength(style['stroke-width'], this.view.w) ?? 1;
    if (!stroke || width <= 0) return;
    const dash = readNumbers(style['stroke-dasharray']);
    this.surface.stroke(path, {
      paint: stroke,
      width,
      // A list of an odd length counts twice.
      dash: dash.length % 2 === 1 ? [...dash, ...dash] : dash,
      dashStart: readLength(style['stroke-dashoffset']) ?? 0,
      cap: caps[style['stroke-linecap'] ?? ''] ?? LineCap.Flat,
      join: joins[style['stroke-linejoin'] ?? ''] ?? LineJoin.Miter,
      miterLimit: Number.parseFloat(style['stroke-miterlimit'] ?? '') || 4,
    });
  }

  // Paints

  private paintOf(value: string, style: Style, opacity: string | undefined, path: Path | undefined): Paint | undefined {
    const share = opacity === undefined ? 1 : (readLength(opacity, 1) ?? 1);
    if (/^\s*url\(/.test(value)) {
      const node = this.referenced(value);
      const paint = node && path ? this.serverPaint(node, path, share) : undefined;
      if (paint) return paint;
      // What follows the bracket is the paint to use when the reference gives none: url(#a) red
      // ends as red. The text gets shorter with each call, so this ends.
      const fallback = value.slice(value.indexOf(')') + 1).trim();
      return fallback ? this.paintOf(fallback, style, opacity, path) : undefined;
    }
    const color = readColor(/^currentcolor$/i.test(value) ? (style['color'] ?? 'black') : value);
    return color && { kind: 'solid', color: color.color, alpha: color.alpha * share };
  }

  private serverPaint(node: SvgNode, path: Path, share: number): Paint | undefined {
    const [left, top, right, bottom] = path.bounds();
    const box = { x: left, y: top, w: right - left, h: bottom - top };
    if (node.name === 'pattern') return this.patternPaint(node, box, share);
    if (node.name !== 'linearGradient' && node.name !== 'radialGradient') return undefined;
    return this.gradientPaint(node, box, share);
  }

  /** The element with those that it refers to: what it lacks, they give. */
  private chainOf(node: SvgNode): SvgNode[] {
    // Stops growing at an element already in it, so gradients that refer to each other in a circle
    // do not loop.
    const chain: SvgNode[] = [];
    for (
      let next: SvgNode | undefined = node;
      next && !chain.includes(next);
      next = this.referenced(this.hrefOf(next))
    ) {
      chain.push(next);
    }
    return chain;
  }

  private gradientPaint(node: SvgNode, box: Box, share: number): Paint | undefined {
    const chain = this.chainOf(node);
    const attribute = (name: string): string | undefined =>
      chain.find(({ attributes }) => attributes[name])?.attributes[name];
    const stopsOf = ({ children }: SvgNode): SvgNode[] =>
      children.filter((child): child is SvgNode => typeof child !== 'string' && child.name === 'stop');
    // Stops are not merged along the chain: the first element that has any gives them all.
    const stops = (chain.map(stopsOf).find((list) => list.length > 0) ?? []).map((stop) => {
      const style = this.styles.of(stop, {});
      const value = style['stop-color'] ?? 'black';
      // A colour that cannot be read becomes opaque black, except for transparent, which becomes
      // clear.
      const { color, alpha } = readColor(value) ?? { color: 0, alpha: value === 'transparent' ? 0 : 1 };
      const opacity = readLength(style['stop-opacity'], 1) ?? 1;
      return { position: readLength(stop.attributes['offset'], 1) ?? 0, color, alpha: alpha * opacity * share };
    });
    if (stops.length === 0) return undefined;
    const isInUserSpace = attribute('gradientUnits') === 'userSpaceOnUse';
    // Outside user space, lengths are shares of the shape's box, so the whole is 1 and the
    // transform below stretches it.
    const [w, h] = isInUserSpace ? [this.view.w, this.view.h] : [1, 1];
    const length = (name: string, whole: number, usual: number): number =>
      readLength(attribute(name), whole) ?? usual * whole;
    let transform = readTransform(attribute('gradientTransform'));
    if (!isInUserSpace) {
      if (!(box.w > 0 && box.h > 0)) {
        // A box without width or height, as of a level line, would flatten the gradient, so the
        // last stop's colour stands for it.
        const last = stops.at(-1)!;
        return { kind: 'solid', color: last.color, alpha: last.alpha };
      }
      // Puts the unit square on the box after the gradient's own transform. For a box of 100 by 50
      // at (10, 20), the point (0.5, 0.5) comes to (60, 45).
      transform = product(transform, matrixOf(box.w, 0, 0, box.h, box.x, box.y));
    }
    const spread = attribute('spreadMethod');
    const isLinear = node.name === 'linearGradient';
    const paint: GradientPaint = {
      kind: isLinear ? 'linear' : 'radial',
      stops,
      transform,
      from: { x: 0, y: 0, r: 0 },
      to: { x: 0, y: 0, r: 0 },
    };
    if (spread === 'reflect' || spread === 'repeat') paint.spread = spread;
    if (isLinear) {
      paint.from = { x: length('x1', w, 0), y: length('y1', h, 0), r: 0 };
      paint.to = { x: length('x2', w, 1), y: length('y2', h, 0), r: 0 };
    } else {
      paint.to = { x: length('cx', w, 0.5), y: length('cy', h, 0.5), r: length('r', w, 0.5) };
      const { x, y } = paint.to;
      paint.from = { x: readLength(attribute('fx'), w) ?? x, y: readLength(attribute('fy'), h) ?? y, r: 0 };
    }
    return paint;
  }

  private patternPaint(node: SvgNode, box: Box, alpha: number): Paint | undefined {
    const chain = this.chainOf(node);
    const attribute = (name: string): string | undefined =>
      chain.find(({ attributes }) => attributes[name])?.attributes[name];
    const content = chain.find(({ children }) => children.some((child) => typeof child !== 'string'));
    const isInUserSpace = attribute('patternUnits') === 'userSpaceOnUse';
    // A width of 0.25 on a box 200 wide makes tiles of 50; in user space the number itself is the
    // width.
    const [unitX, unitY] = isInUserSpace ? [1, 1] : [box.w, box.h];
    const length = (name: string, unit: number): number => (readLength(attribute(name), 1) ?? 0) * unit;
    const [x, y, w, h] = [length('x', unitX), length('y', unitY), length('width', unitX), length('height', unitY)];
    // The depth is shared with drawUsed, so a pattern whose content is filled with the pattern
    // itself comes to an end.
    if (!content || !(w > 0 && h > 0) || this.useDepth >= deepestUse) return undefined;
    const { surface, view } = this;
    this.useDepth++;
    // The callback has to run before this returns, as depth, surface and view are put back right
    // below.
    const picture = surface.pictureOfDrawing(w * mmPerPixel, h * mmPerPixel, (own) => {
      this.surface = own;
      const place = { x: 0, y: 0, w, h };
      own.transform = matrixOf(mmPerPixel, 0, 0, mmPerPixel, 0, 0);
      // In user space the content keeps the coordinates of the page, so for a tile at x 20 it is
      // moved back by 20 to begin at the tile's edge.
      if (!viewBoxOf(node))
        own.transform = product(matrixOf(1, 0, 0, 1, isInUserSpace ? -x : 0, isInUserSpace ? -y : 0), own.transform);
      this.inBox(node, place, () => this.drawChildren(content, {}));
    });
    this.useDepth--;
    this.surface = surface;
    this.view = view;
    const transform = readTransform(attribute('patternTransform'));
    return {
      kind: 'picture',
      picture,
      x: x + (isInUserSpace ? 0 : box.x),
      y: y + (isInUserSpace ? 0 : box.y),
      w,
      h,
      isTiled: true,
      mirrorX: false,
      mirrorY: false,
      alpha,
      transform,
    };
  }

  // Clips

  private clipTo(clip: SvgNode, node: SvgNode, style: Style): void {
    // All shapes are joined in one path, so that together they let drawing through; clips set one
    // after the other would leave only their overlap.
    const path = new Path();
    const add = (element: SvgNode, matrix: CMatrix, depth: number): void => {
      const own = product(readTransform(element.attributes['transform']), matrix);
      if (element.name === 'use' && depth < deepestUse) {
        const target = this.referenced(this.hrefOf(element));
        const { x, y } = this.boxOf(element, this.view);
        if (target) add(target, product(matrixOf(1, 0, 0, 1, x, y), own), depth + 1);
        return;
      }
      const shape = this.shapeOf(element);
      if (shape) path.append(shape.mapped(own));
    };
    let matrix = readTransform(clip.attributes['transform']);
    if (clip.attributes['clipPathUnits'] === 'objectBoundingBox') {
      const [left, top, right, bottom] = (this.shapeOf(node) ?? new Path().rectangle(0, 0, 1, 1)).bounds();
      // Shapes given from 0 to 1 are spread over the bounds of the clipped element: 0.5 on a box
      // from 20 to 60 is 40.
      matrix = product(matrix, matrixOf(right - left, 0, 0, bottom - top, left, top));
    }
    let isEvenOdd = false;
    for (const child of clip.children) {
      if (typeof child === 'string') continue;
      add(child, matrix, 0);
      isEvenOdd ||= this.styles.of(child, style)['clip-rule'] === 'evenodd';
    }
    this.surface.clip(path, isEvenOdd);
    const outer = this.referenced(clip.attributes['clip-path']);
    // A clip that is itself clipped narrows the result further. An outer clip with a clip-path of
    // its own is not followed, which keeps circles from recurring.
    if (outer && outer !== clip && !outer.attributes['clip-path']) this.clipTo(outer, node, style);
  }
}
