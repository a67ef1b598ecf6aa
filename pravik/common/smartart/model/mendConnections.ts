import { PointType } from '../../base/codes/binary/diagramBinary.ts';
import { groupBy } from '../../base/groupBy.ts';
import { newGuid } from '../../base/ids/newGuid.ts';
import { ConnectionType, type Cxn, CxnLst, type DataModel, Point } from './DataModel.ts';
import { connectItem } from './items.ts';

const isItem = ({ kind }: Point): boolean => kind === PointType.node || kind === PointType.asst;

function mainPointOf(model: DataModel): Point {
  const known = model.getMainPoint();
  if (known) return known;
  const made = new Point();
  made.setModelId(newGuid());
  made.setType(PointType.doc);
  model.ptLst!.addToLst(0, made);
  return made;
}

/** The items as a tree that grows: each has its connections in their order, and the item that it was reached from. */
class ReachedItems {
  readonly parents = new Map<string, string>();
  readonly children = new Map<string, Cxn[]>();
  private readonly given: ReadonlyMap<string | null, readonly Cxn[]>;

  constructor(links: readonly Cxn[]) {
    this.given = groupBy(links, ({ srcId }) => srcId);
  }

  /** Adds an item with all that hangs from it. */
  reach(id: string, parent: string): void {
    this.parents.set(id, parent);
    const queue = [id];
    for (const from of queue) {
      const links = [...(this.given.get(from) ?? [])].sort((a, b) => (a.srcOrd ?? 0) - (b.srcOrd ?? 0));
      const own = links.filter(({ destId }) => {
        if (!destId || this.parents.has(destId)) return false;
        this.parents.set(destId, from);
        queue.push(destId);
        return true;
      });
      this.children.set(from, own);
    }
  }
}

/**
 * In damaged data, nothing leads to some items, though they are seen. They get their place again, behind the item that was
 * shown before them: a new layout would leave them out. What was never shown stays away.
 */
export function mendConnections(model: DataModel): void {
  const { ptLst } = model;
  if (!ptLst?.list.some(isItem)) return;
  const root = mainPointOf(model).getModelId();
  const links = (model.cxnLst?.list ?? []).filter(({ kind }) => kind === ConnectionType.parOf);
  const reached = new ReachedItems(links);
  reached.reach(root, '');
  const lost = new Set(ptLst.list.filter((point) => isItem(point) && !reached.parents.has(point.getModelId())));
  if (!lost.size) return;

  const points = ptLst.getPtMap();
  const shown = new Set(ptLst.list.flatMap(({ kind, prSet }) => (kind === PointType.pres && prSet?.presAssocID) || []));
  const order = [...(shown.size ? shown : points.keys())].filter((id) => points.has(id) && isItem(points.get(id)!));
  const led = new Set(links.flatMap(({ srcId, destId }) => (srcId !== destId && destId) || []));
  const changed = new Set<string>();
  if (!model.cxnLst) model.setCxnLst(new CxnLst());
  // Those that others lead to come with these, unless they lead to each other.
  for (const isLed of [false, true]) {
    let before = '';
    for (const id of order) {
      if (!reached.parents.has(id) && led.has(id) === isLed) {
        const parent = reached.parents.get(before) || root;
        const siblings = reached.children.get(parent)!;
        const link = connectItem(model, points.get(id)!);
        link.setSrcId(parent);
        siblings.splice(siblings.findIndex(({ destId }) => destId === before) + 1, 0, link);
        reached.reach(id, parent);
        changed.add(parent);
      }
      if (reached.parents.has(id)) before = id;
    }
  }
  for (const parent of changed)
    for (const [index, link] of reached.children.get(parent)!.entries()) link.setSrcOrd(index);
}
