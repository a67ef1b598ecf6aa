import { ElementType } from '../../base/codes/binary/diagramBinary.ts';
import { LineEndType } from '../../base/codes/drawing.ts';
import { groupBy } from '../../base/groupBy.ts';
import { keepItem, keptOf, mergeKept } from '../../base/records/keptItems.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow } from '../../format/lines/lineParts.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import { CBinaryFileWriter } from '../../shapes/binary/CBinaryFileWriter.ts';
import { keptChild } from '../../shapes/binary/DrawingRecord.ts';
import type { Scene3d, Sp3d } from '../../shapes/binary/space3d.ts';
import { geometryOf, pathOf } from '../../shapes/create/contours.ts';
import { createOutline } from '../../shapes/create/createShape.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { coverFrame } from '../../shapes/objects/objectCrop.ts';
import type { ClrLst, ColorsDef } from '../model/ColorsDef.ts';
import type { Adj } from '../model/layoutParts.ts';
import type { StyleDef, StyleDefStyleLbl } from '../model/StyleDef.ts';
import { DiagramText, fitTexts } from './fillText.ts';
import type { PresNode } from './PresNode.ts';
import type { ShadowShape } from './ShadowShape.ts';
import { type ColorContext, spreadColors } from './spreadColors.ts';

/** What gives the shapes of a diagram their look. */
export interface DiagramLook {
  readonly colors: ColorsDef | null;
  readonly style: StyleDef | null;
  readonly context: ColorContext;
}

/** The label that colours what the definition has no label for. */
const usualLabel = 'node1';

/** Which adjustments of an outline are angles; the others are parts of its size. */
const angles: Readonly<Record<string, readonly number[]>> = {
  pie: [1, 2],
  arc: [1, 2],
  chord: [1, 2],
  blockArc: [1, 2],
  circularArrow: [2, 3, 4],
  leftCircularArrow: [2, 3, 4],
};

function adjustmentOf(preset: string, { idx = 1, val = 0 }: Adj): number {
  if (!angles[preset]?.includes(idx)) return val * 100_000;
  return ((normalizeRotate((val * Math.PI) / 180) * 180) / Math.PI) * 60_000;
}

/** What people have adjusted themselves stays. */
function applyAdjustments(geometry: Geometry, preset: string, adjustments: readonly Adj[]): void {
  const names = Object.keys(geometry.avLst);
  const usual = geometry.preset && adjustments.length ? CreateGeometry(geometry.preset).gdLst : geometry.gdLst;
  for (const adjustment of adjustments) {
    const name = names[(adjustment.idx ?? 1) - 1];
    if (name && geometry.gdLst[name] === usual[name])
      geometry.setAdjValue(name, String(Math.round(adjustmentOf(preset, adjustment))));
  }
}

/** Null where the label has a list without colours: then there is no fill or line. */
interface Colored {
  fill: CUniColor | null | undefined;
  line: CUniColor | null | undefined;
  text: CUniColor | null | undefined;
}

const isLine = (shape: ShadowShape): boolean => shape.connectorShape?.contour != null;
const isFilled = (shape: ShadowShape): boolean => shape.node.shape?.hideGeom !== true && !isLine(shape);
/** What leads from a parent to its children has a line of the label only where it is one. */
const isLined = (shape: ShadowShape): boolean =>
  isLine(shape) || (isFilled(shape) && shape.node.context.type !== ElementType.parTrans);

/** The colours of all shapes: those that have a label share its lists. What shows no fill or line takes none of theirs. */
function colorsOf(shapes: readonly ShadowShape[], { colors, context }: DiagramLook): Map<ShadowShape, Colored> {
  const found = new Map<ShadowShape, Colored>();
  const sorted = [...shapes].sort((a, b) => (b.node.shape?.zOrderOff ?? 0) - (a.node.shape?.zOrderOff ?? 0));
  for (const [name, group] of groupBy(sorted, ({ node }) => labelOf(node))) {
    const label = colors?.styleLbl.get(name) ?? colors?.styleLbl.get(usualLabel);
    const spread = (list: ClrLst | undefined, takers: readonly ShadowShape[]): Map<ShadowShape, CUniColor | null> => {
      const colors = list ? spreadColors(list, takers.length, context) : [];
      return new Map(list ? takers.map((shape, i) => [shape, colors[i] ?? null]) : []);
    };
    const fills = spread(label?.fillClrLst, group.filter(isFilled));
    const lines = spread(label?.linClrLst, group.filter(isLined));
    const texts = spread(label?.txFillClrLst, group);
    for (const shape of group)
      found.set(shape, { fill: fills.get(shape), line: lines.get(shape), text: texts.get(shape) });
  }
  return found;
}

const labelOf = (node: PresNode): string => node.point?.prSet?.presStyleLbl || node.styleLbl || usualLabel;

/** The style that somebody has chosen for a shape, or for the item that it shows. */
const styleOf = ({ point, contentNodes: [item] }: PresNode): CShapeStyle | null =>
  point?.prSet?.style ?? item?.point?.prSet?.style ?? null;

/** The numbers under which shape properties keep what only files know: the room in which a shape is seen, and its body. */
const sceneItem = keptChild(5);
const bodyItem = keptChild(6);
const emptyRecord = 2;

function bytesOf(part: Scene3d | Sp3d): Uint8Array {
  const writer = new CBinaryFileWriter();
  part.toPPTY(writer);
  return writer.GetData().slice(0, writer.pos);
}

/** A shape without a body is flat, wherever it is seen from. */
function keepSolid(spPr: CSpPr, { scene3d, sp3d }: StyleDefStyleLbl): void {
  const body = sp3d && bytesOf(sp3d);
  if (!body || body.length <= emptyRecord) return;
  if (scene3d) keepItem(spPr, sceneItem, bytesOf(scene3d));
  keepItem(spPr, bodyItem, body);
}

function applyLook(shape: CShape, node: PresNode, { fill, line }: Colored, { style }: DiagramLook): void {
  const look = style?.styleLbl.get(labelOf(node));
  const item = node.contentNodes[0]?.point;
  const given = styleOf(node);
  const own = given ?? look?.style;
  const spPr = shape.spPr!;
  const isDrawn = node.shape?.isDrawn === true;
  if (own) {
    const copy = own.createDuplicate();
    // A style that somebody has chosen brings its colours; that of the label has places for them.
    if (!given && copy.fillRef && fill) copy.fillRef.Color = fill;
    if (!given && copy.lnRef && line) copy.lnRef.Color = line;
    shape.setStyle(copy);
  } else {
    if (fill) spPr.setFill(CreateUniFillByUniColor(fill));
    if (line) {
      const ln = new CLn();
      ln.setFill(CreateUniFillByUniColor(line));
      spPr.setLn(ln);
    }
  }
  if (!isDrawn || (fill === null && !given)) spPr.setFill(CreateNoFillUniFill());
  if (!isDrawn || (line === null && !given)) {
    const none = new CLn();
    none.setFill(CreateNoFillUniFill());
    spPr.setLn(none);
  }
  if (isDrawn && look) keepSolid(spPr, look);
  // What somebody has changed stands with the item, or with the point of the shape.
  for (const given of isDrawn ? [item?.spPr, node.point?.spPr] : []) {
    if (given?.Fill?.fill) {
      const fill = given.Fill.createDuplicate();
      const { extX, extY } = spPr.xfrm!;
      if (node.shape?.blipPhldr && fill.fill instanceof CBlipFill) coverFrame(fill.fill, extX!, extY!);
      spPr.setFill(fill);
    }
    if (given?.ln) spPr.setLn(given.ln.createDuplicate());
    if (given?.effectProps) spPr.setEffectProps(given.effectProps.createDuplicate());
    if (given) Object.assign(spPr, { kept: mergeKept(keptOf(spPr), keptOf(given)) });
  }
}

function makeShape(shadow: ShadowShape): CShape | null {
  const { node, customAdj, contour } = shadow;
  const preset = shadow.preset ?? node.shape?.type ?? 'rect';
  const given = node.point?.spPr?.geometry?.createDuplicate();
  const geometry = contour ? geometryOf([pathOf([contour], shadow)]) : (given ?? CreateGeometry(preset));
  if (!geometry) return null;
  applyAdjustments(geometry, preset, customAdj ?? node.shape?.adjLst?.list ?? []);
  const shape = createOutline(geometry, '', shadow.ownFrame);
  const { custAng, custFlipHor, custFlipVert } = node.point?.prSet ?? {};
  const xfrm = shape.spPr!.xfrm!;
  const rot = normalizeRotate(shadow.rot + (custAng ?? 0));
  if (rot) xfrm.setRot(rot);
  if ((custFlipHor === true) !== shadow.isFlipped) xfrm.setFlipH(true);
  if (custFlipVert) xfrm.setFlipV(true);
  shape.setModelId(node.point?.getModelId() ?? null);
  return shape;
}

function addArrows(shape: CShape, { hasHeadArrow, hasTailArrow }: ShadowShape): void {
  const line = shape.spPr!.ln?.createDuplicate() ?? new CLn();
  const arrow = (): EndArrow => Object.assign(new EndArrow(), { type: LineEndType.Arrow });
  if (hasHeadArrow) line.headEnd = arrow();
  if (hasTailArrow) line.tailEnd = arrow();
  shape.spPr!.setLn(line);
}

const quarter = Math.PI / 2;

/** By how much a text is turned back against its shape, so that people can read it. */
function turnOfText(how: string, shapeTurn: number): number {
  const turn = normalizeRotate(shapeTurn);
  if (how === 'none') return 0;
  if (how === 'grav') return turn > quarter && turn < 3 * quarter ? Math.PI : 0;
  const quarters = [0.5, 1.5, 2.5, 3.5].filter((limit, i) =>
    i % 2 ? turn >= limit * quarter : turn > limit * quarter,
  );
  return normalizeRotate(-quarters.length * quarter);
}

/** Puts the text where that of its node stands, and the right way up. */
function placeText(shape: CShape, text: PresNode, shadow: ShadowShape): void {
  const { frame } = text;
  const turn = turnOfText(text.algorithm?.param('autoTxRot', 'upr') ?? 'upr', frame.rot);
  const isOwn = text === shadow.node;
  if (isOwn && !turn) return;
  const own = frame.ownFrame;
  const preset = text.shape?.type ?? 'rect';
  const geometry = CreateGeometry(preset);
  applyAdjustments(geometry, preset, frame.customAdj ?? text.shape?.adjLst?.list ?? []);
  geometry.Recalculate(own.width, own.height);
  const { l, t, r, b } = geometry.rect;
  const [dx, dy] = [(l + r - own.width) / 2, (t + b - own.height) / 2];
  const [sin, cos] = [Math.sin(frame.rot), Math.cos(frame.rot)];
  const { x, y } = frame.centre;
  const isAcross = Math.abs(Math.sin(turn)) > 0.5;
  const [w, h] = isAcross ? [b - t, r - l] : [r - l, b - t];
  const place = new CXfrm();
  place.setOffX(x + dx * cos - dy * sin - w / 2);
  place.setOffY(y + dx * sin + dy * cos - h / 2);
  place.setExtX(w);
  place.setExtY(h);
  place.setRot(normalizeRotate(frame.rot + turn - shadow.rot));
  shape.setTxXfrm(place);
}

export interface MadeShapes {
  readonly shapes: CShape[];
  readonly texts: DiagramText[];
}

/** Makes the drawings of a diagram from the frames that its layout has found, the lowest first. */
export function makeShapes(
  shadows: readonly ShadowShape[],
  look: DiagramLook,
  adopt: (shape: CShape) => void,
  fontSize: number,
): MadeShapes {
  const colors = colorsOf(shadows, look);
  const texts: DiagramText[] = [];
  const shapes: CShape[] = [];
  for (const shadow of shadows) {
    const { node } = shadow;
    const drawn = shadow.connectorShape ?? shadow;
    if (node.shape?.isConnector && drawn === shadow) continue;
    const shape = makeShape(drawn);
    if (!shape) continue;
    const colored = colors.get(shadow)!;
    applyLook(shape, node, colored, look);
    adopt(shape);
    if (drawn.hasHeadArrow || drawn.hasTailArrow) addArrows(shape, drawn);
    shadow.editorShape = shape;
    shapes.push(shape);
    const text = node.textNode;
    if (!text?.contentNodes.length) continue;
    placeText(shape, text, drawn);
    text.frame.look = look.style?.styleLbl.get(labelOf(node)) ?? null;
    const ofLabel = styleOf(node)?.fontRef?.Color ? undefined : colored.text;
    const color: CUniFill | null = ofLabel ? CreateUniFillByUniColor(ofLabel) : null;
    texts.push(new DiagramText(shape, text, text.contentNodes, color));
  }
  fitTexts(texts, fontSize);
  return { shapes, texts };
}
