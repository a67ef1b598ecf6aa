import { AlgorithmType, DiagramDirection, PointType } from '../../base/codes/binary/diagramBinary.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { groupBy } from '../../base/groupBy.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { ConnectionType, Cxn, type CxnLst, type DataModel, Point, PrSet } from '../model/DataModel.ts';
import { GUIDGenerator } from '../model/GUIDGenerator.ts';
import type { LayoutNode } from '../model/LayoutDef.ts';
import { VarLst } from '../model/layoutParts.ts';
import type { PresNode } from './PresNode.ts';

/**
 * Another layout begins anew, whatever its nodes are called: what belongs to the shapes of the last one isn't found any more.
 * But it runs the same way.
 */
export function leavePresentation(model: DataModel, next: LayoutNode): void {
  const { ptLst, cxnLst } = model;
  if (!ptLst || !cxnLst) return;
  const main = model.getMainPoint()?.getModelId();
  const link = cxnLst.list.find(({ kind, srcId }) => kind === ConnectionType.presOf && srcId === main);
  const root = ptLst.getPtMap().get(link?.destId ?? '')?.prSet;
  const isReversed = root?.presLayoutVars?.dir === DiagramDirection.rev;
  for (let i = cxnLst.list.length - 1; i >= 0; i--) {
    const one = cxnLst.list[i]!;
    if (one.kind !== ConnectionType.parOf && !(isReversed && one === link)) cxnLst.removeFromLst(i);
  }
  if (!isReversed) return;
  const variables = next.varLst?.createDuplicate() ?? new VarLst();
  variables.setDir(DiagramDirection.rev);
  root!.setPresLayoutVars(variables);
  root!.setPresName(next.name ?? null);
  root!.setPresStyleLbl(next.styleLbl ?? null);
}

/** What people have given to a shape: it goes with the item where another shape comes for that. */
function lookOf({ spPr }: Point): CSpPr | null {
  const fill = spPr?.Fill?.fill;
  const isGiven = fill ? fill.type !== c_oKweFill.FILL_TYPE_BLIP : spPr?.ln || spPr?.effectProps;
  if (!isGiven) return null;
  const look = new CSpPr();
  look.setFill(spPr!.Fill?.createDuplicate() ?? null);
  look.setLn(spPr!.ln?.createDuplicate() ?? null);
  look.setEffectProps(spPr!.effectProps?.createDuplicate() ?? null);
  return look;
}

const keyOf = (type: number, from: string | null, to: string | null): string => `${type} ${from} ${to}`;

/** Connects the points of nodes with each other, and with what they show. Connections that are there already stay. */
function connectNodes(cxnLst: CxnLst, nodes: readonly PresNode[], ids: GUIDGenerator): void {
  const known = new Map(cxnLst.list.map((one) => [keyOf(one.kind, one.srcId, one.destId), one]));
  const used = new Set<Cxn>();
  const connect = (type: number, from: string, to: string, srcOrd: number, destOrd: number): void => {
    let link = known.get(keyOf(type, from, to));
    if (!link) {
      link = new Cxn();
      link.setModelId(ids.next());
      link.setType(type);
      link.setSrcId(from);
      link.setDestId(to);
      cxnLst.addToLst(cxnLst.list.length, link);
    }
    if (link.srcOrd !== srcOrd) link.setSrcOrd(srcOrd);
    if (link.destOrd !== destOrd) link.setDestOrd(destOrd);
    used.add(link);
  };
  /** In how many places items are shown. */
  const shownCounts = new Map<string, number>();
  for (const node of nodes) {
    const id = node.point!.getModelId();
    for (const [index, child] of node.children.entries())
      connect(ConnectionType.presParOf, id, child.point!.getModelId(), index, 0);
    // The uppermost node stands for the diagram as a whole: by that, the others are found again.
    const shown = node.parent || node.contentNodes.length ? node.contentNodes : [node.context];
    for (const [index, { point }] of shown.entries()) {
      if (!point) continue;
      const item = point.getModelId();
      const count = shownCounts.get(item) ?? 0;
      shownCounts.set(item, count + 1);
      connect(ConnectionType.presOf, item, id, count, index);
    }
  }
  for (let i = cxnLst.list.length - 1; i >= 0; i--) {
    const link = cxnLst.list[i]!;
    if (link.kind !== ConnectionType.parOf && !used.has(link)) cxnLst.removeFromLst(i);
  }
}

/**
 * Writes the nodes of a layout into the data: a point for each, with what it shows and what it stands in. Points that
 * the layout has no use for go, but pictures and colours that somebody has given stay with the items.
 */
export function writePresentation(model: DataModel, root: PresNode): void {
  const { ptLst, cxnLst } = model;
  if (!ptLst || !cxnLst) return;
  const nodes = [...root.descendants(true)];
  const kept = new Set(nodes.map(({ point }) => point));
  const pictures = new Map(model.pictures);
  const looks = new Map<string, CSpPr>();
  const ids = new GUIDGenerator([...ptLst.list, ...cxnLst.list].map(({ modelId }) => modelId).join());
  for (const point of ptLst.list) {
    const item = point.kind === PointType.pres && !kept.has(point) && point.prSet?.presAssocID;
    const fill = point.spPr?.Fill;
    if (!item) continue;
    if (fill?.fill?.type === c_oKweFill.FILL_TYPE_BLIP) pictures.set(item, fill);
    const look = lookOf(point);
    if (look && !looks.has(item)) looks.set(item, look);
  }
  for (const node of nodes) {
    if (node.point) continue;
    node.point = pointOf(node, ids.next());
    const item = node.context.point?.getModelId() ?? '';
    const given = node.shape?.isDrawn && node.algorithm?.type === AlgorithmType.tx ? looks.get(item) : undefined;
    if (given) {
      node.point.setSpPr(given);
      looks.delete(item);
    }
    const picture = node.shape?.blipPhldr ? pictures.get(item) : undefined;
    if (!picture) continue;
    const look = new CSpPr();
    look.setFill(picture.createDuplicate());
    node.point.setSpPr(look);
    pictures.delete(item);
  }
  for (const alike of groupBy(nodes, ({ styleLbl }) => styleLbl).values()) {
    for (const [index, { point, styleLbl }] of alike.entries()) {
      const prSet = point!.prSet!;
      if (!styleLbl) prSet.setPresStyleCnt(0);
      else {
        prSet.setPresStyleIdx(index);
        prSet.setPresStyleCnt(alike.length);
      }
    }
  }
  const used = new Set(nodes.map(({ point }) => point));
  const unused = ptLst.list.filter((point) => point.kind === PointType.pres && !used.has(point));
  ptLst.removeChildrenFromMap(new Map(unused.map((point) => [point.getModelId(), point])));
  for (const { point } of nodes) if (!ptLst.list.includes(point!)) ptLst.addToLst(ptLst.list.length, point!);

  connectNodes(cxnLst, nodes, ids);
  const points = ptLst.getPtMap();
  for (const item of pictures.keys()) if (!points.has(item)) pictures.delete(item);
  model.pictures = pictures;
}

function pointOf(node: PresNode, id: string): Point {
  const point = new Point();
  const prSet = new PrSet();
  point.setModelId(id);
  point.setType(PointType.pres);
  prSet.setPresName(node.name);
  prSet.setPresAssocID(node.context.point?.getModelId() ?? null);
  if (node.styleLbl) prSet.setPresStyleLbl(node.styleLbl);
  if (node.variables) prSet.setPresLayoutVars(node.variables.createDuplicate());
  point.setPrSet(prSet);
  return point;
}
