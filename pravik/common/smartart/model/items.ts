import { DiagramDirection, PointType } from '../../base/codes/binary/diagramBinary.ts';
import { groupBy } from '../../base/groupBy.ts';
import { newGuid } from '../../base/ids/newGuid.ts';
import { ConnectionType, Cxn, CxnLst, type DataModel, Point, PrSet } from './DataModel.ts';
import { VarLst } from './layoutParts.ts';

/** What people do with the items of a diagram. */
export type ItemCommand = 'addAfter' | 'addBelow' | 'remove' | 'turn' | MovingCommand;
type MovingCommand = 'promote' | 'demote' | 'earlier' | 'later';

const isMoving = (command: ItemCommand): command is MovingCommand =>
  ['promote', 'demote', 'earlier', 'later'].includes(command);

/** The text that stands in the place of one. */
const prompt = '[Text]';

const byOrder = (a: Cxn, b: Cxn): number => (a.srcOrd ?? 0) - (b.srcOrd ?? 0);

function addPoint({ ptLst }: DataModel, type: number): Point {
  const made = new Point();
  made.setModelId(newGuid());
  made.setType(type);
  ptLst!.addToLst(ptLst!.list.length, made);
  return made;
}

/** A new connection to an item, which comes from nowhere yet. */
export function connectItem(model: DataModel, item: Point): Cxn {
  const link = new Cxn();
  link.setModelId(newGuid());
  link.setDestId(item.modelId);
  link.setDestOrd(0);
  for (const [setter, type] of [
    ['setParTransId', PointType.parTrans],
    ['setSibTransId', PointType.sibTrans],
  ] as const) {
    const transition = addPoint(model, type);
    transition.setCxnId(link.modelId);
    link[setter](transition.modelId);
  }
  model.cxnLst!.addToLst(model.cxnLst!.list.length, link);
  return link;
}

/** The items of a diagram as people see them: each stands below another one, at a place among its siblings. */
export class DiagramItems {
  constructor(
    private readonly model: DataModel,
    /** Whether an item stays when the one above it is removed. */
    private readonly isLasting: (id: string, parentId: string) => boolean = () => false,
  ) {}

  /** The connections of the items as a tree: what leads back to an item that was met before is no part of it. */
  private get links(): Cxn[] {
    const all = (this.model.cxnLst?.list ?? []).filter(({ kind }) => kind === ConnectionType.parOf);
    const below = groupBy(all, ({ srcId }) => srcId);
    const seen = new Set<string | null>([this.rootId]);
    const links: Cxn[] = [];
    for (const id of seen) {
      const own = (below.get(id) ?? []).filter(({ destId }) => !seen.has(destId)).sort(byOrder);
      for (const link of own) {
        if (seen.has(link.destId)) continue;
        seen.add(link.destId);
        links.push(link);
      }
    }
    return links;
  }
  private linkTo(id: string): Cxn | undefined {
    return this.links.find(({ destId }) => destId === id);
  }
  private linksFrom(id: string): Cxn[] {
    return this.links.filter(({ srcId }) => srcId === id).sort(byOrder);
  }

  get rootId(): string {
    return this.model.getMainPoint()?.getModelId() ?? '';
  }
  childrenOf(id: string): string[] {
    return this.linksFrom(id).map(({ destId }) => destId ?? '');
  }

  /** Puts a connection to a place among those of an item. */
  private place(link: Cxn, parentId: string, index: number): void {
    const siblings = this.linksFrom(parentId).filter((one) => one !== link);
    siblings.splice(index, 0, link);
    link.setSrcId(parentId);
    for (const [order, one] of siblings.entries()) one.setSrcOrd(order);
  }

  /** Adds an item without a text; gives its id. */
  add(parentId: string, index: number): string {
    if (!this.model.cxnLst) this.model.setCxnLst(new CxnLst());
    const item = addPoint(this.model, PointType.node);
    const prSet = new PrSet();
    prSet.setPhldr(true);
    prSet.setPhldrT(prompt);
    item.setPrSet(prSet);
    this.place(connectItem(this.model, item), parentId, index);
    return item.getModelId();
  }

  private remove(id: string): void {
    for (const child of this.childrenOf(id)) this.remove(child);
    const link = this.linkTo(id);
    if (!link) return;
    const gone = new Set([id, link.parTransId, link.sibTransId]);
    const { ptLst, cxnLst } = this.model;
    for (let i = ptLst!.list.length - 1; i >= 0; i--) if (gone.has(ptLst!.list[i]!.modelId)) ptLst!.removeFromLst(i);
    for (let i = cxnLst!.list.length - 1; i >= 0; i--) {
      const { srcId, destId } = cxnLst!.list[i]!;
      if (srcId === id || destId === id) cxnLst!.removeFromLst(i);
    }
  }

  /** Lets the diagram run from right to left, or as usual again. */
  private turn(): boolean {
    const { ptLst, cxnLst } = this.model;
    const { destId } =
      cxnLst?.list.find(({ kind, srcId }) => kind === ConnectionType.presOf && srcId === this.rootId) ?? {};
    const settings = ptLst?.getPtMap().get(destId ?? '')?.prSet;
    if (!settings) return false;
    const variables = settings.presLayoutVars?.createDuplicate() ?? new VarLst();
    const isReversed = variables.dir === DiagramDirection.rev;
    variables.setDir(isReversed ? DiagramDirection.norm : DiagramDirection.rev);
    settings.setPresLayoutVars(variables);
    return true;
  }

  /** Where a command moves an item to: below which other one, at which place. Null where it can't. */
  private goalOf(command: MovingCommand, id: string): { parentId: string; index: number } | null {
    const parentId = this.linkTo(id)?.srcId;
    if (!parentId) return null;
    const siblings = this.childrenOf(parentId);
    const index = siblings.indexOf(id);
    switch (command) {
      case 'promote': {
        const above = this.linkTo(parentId)?.srcId;
        return above ? { parentId: above, index: this.childrenOf(above).indexOf(parentId) + 1 } : null;
      }
      case 'demote': {
        const before = siblings[index - 1];
        return before ? { parentId: before, index: this.childrenOf(before).length } : null;
      }
      default: {
        const next = command === 'earlier' ? index - 1 : index + 1;
        return next < 0 || next >= siblings.length ? null : { parentId, index: next };
      }
    }
  }
  private lastingBelow(id: string): string[] {
    return this.childrenOf(id).filter((child) => this.isLasting(child, id));
  }
  /** The last item stays, so that there is something to go on with. */
  private canRemove(id: string): boolean {
    const parentId = this.linkTo(id)?.srcId;
    if (!parentId) return false;
    return parentId !== this.rootId || this.childrenOf(parentId).length > 1 || this.lastingBelow(id).length > 0;
  }
  /** The first item that stays below another one takes its place, and has the rest below it: who leaves takes nobody along. */
  private succeed(id: string, parentId: string, index: number): string | null {
    const points = this.model.ptLst!.getPtMap();
    const lasting = this.lastingBelow(id);
    const heir = lasting.find((child) => points.get(child)?.type !== PointType.asst) ?? lasting[0];
    if (!heir) return null;
    if (points.get(heir)?.type === PointType.asst) points.get(heir)!.setType(PointType.node);
    this.place(this.linkTo(heir)!, parentId, index);
    for (const other of lasting)
      if (other !== heir) this.place(this.linkTo(other)!, heir, this.childrenOf(heir).length);
    return heir;
  }

  /** Whether a command finds something to do. Only the layout tells whether there is room for one more item. */
  canChange(command: ItemCommand, id: string): boolean {
    if (command === 'remove') return this.canRemove(id);
    return isMoving(command) ? this.goalOf(command, id) !== null : true;
  }

  /** Carries a command out; gives the item to go on with, or null where there is nothing to do. */
  change(command: ItemCommand, id: string): string | null {
    if (command === 'turn') return this.turn() ? id : null;
    const link = this.linkTo(id);
    const parentId = link?.srcId;
    if (!link || !parentId) return command === 'addBelow' || command === 'addAfter' ? this.addLast() : null;
    if (isMoving(command)) {
      const goal = this.goalOf(command, id);
      if (goal) this.place(link, goal.parentId, goal.index);
      return goal && id;
    }
    const siblings = this.childrenOf(parentId);
    const index = siblings.indexOf(id);
    if (command === 'addAfter') return this.add(parentId, index + 1);
    if (command === 'addBelow') return this.add(id, this.childrenOf(id).length);
    if (!this.canRemove(id)) return null;
    const heir = this.succeed(id, parentId, index);
    this.remove(id);
    return heir ?? siblings[index + 1] ?? siblings[index - 1] ?? parentId;
  }

  private addLast(): string | null {
    return this.rootId ? this.add(this.rootId, this.childrenOf(this.rootId).length) : null;
  }
}
