import { AlgorithmType, DiagramDirection, PointType } from '../../base/codes/diagramBinary.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { groupBy } from '../../base/groupBy.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { ConnectionType, Cxn, type DataModel, newId, Point, PrSet } from '../model/DataModel.ts';
import type { LayoutNode } from '../model/LayoutDef.ts';
import { VarLst } from '../model/layoutParts.ts';
import type { PresNode } from './PresNode.ts';

function connect(type: number, from: string, to: string, order = 0): Cxn {
  const connection = new Cxn();
  connection.setModelId(newId());
  connection.setType(type);
  connection.setSrcId(from);
  connection.setDestId(to);
  connection.setSrcOrd(order);
  connection.setDestOrd(0);
  return connection;
}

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
  const isGiven = fill ? fill.type !== c_oKweFill.FILL_TYPE_BLIP : spPr?.ln;
  if (!isGiven) return null;
  const look = new CSpPr();
  look.setFill(spPr!.Fill?.createDuplicate() ?? null);
  look.setLn(spPr!.ln?.createDuplicate() ?? null);
  return look;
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
    node.point = pointOf(node);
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

  for (let i = cxnLst.list.length - 1; i >= 0; i--)
    if (cxnLst.list[i]!.kind !== ConnectionType.parOf) cxnLst.removeFromLst(i);
  const add = (connection: Cxn): void => cxnLst.addToLst(cxnLst.list.length, connection);
  for (const node of nodes) {
    const id = node.point!.getModelId();
    for (const [index, child] of node.children.entries())
      add(connect(ConnectionType.presParOf, id, child.point!.getModelId(), index));
    // The uppermost node stands for the diagram as a whole: by that, the others are found again.
    const shown = node === root && !node.contentNodes.length ? [node.context] : node.contentNodes;
    for (const { point } of shown) if (point) add(connect(ConnectionType.presOf, point.getModelId(), id));
  }
  const points = ptLst.getPtMap();
  for (const item of pictures.keys()) if (!points.has(item)) pictures.delete(item);
  model.pictures = pictures;
}

function pointOf(node: PresNode): Point {
  const point = new Point();
  const prSet = new PrSet();
  point.setModelId(newId());
  point.setType(PointType.pres);
  prSet.setPresName(node.name);
  prSet.setPresAssocID(node.context.point?.getModelId() ?? null);
  if (node.styleLbl) prSet.setPresStyleLbl(node.styleLbl);
  if (node.variables) prSet.setPresLayoutVars(node.variables.createDuplicate());
  point.setPrSet(prSet);
  return point;
}
