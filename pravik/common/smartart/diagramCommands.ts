import { methodsOf } from '../base/methods.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { dataTree } from './layout/DataNode.ts';
import { SmartArtAlgorithm } from './layout/SmartArtAlgorithm.ts';
import { leavePresentation, writePresentation } from './layout/writeData.ts';
import type { DataModel } from './model/DataModel.ts';
import { DiagramItems, type ItemCommand } from './model/items.ts';
import type { LayoutDef } from './model/LayoutDef.ts';
import type { SmartArt } from './SmartArt.ts';

/** After these, the item has to have a place. */
const placing: readonly ItemCommand[] = ['addAfter', 'addBelow', 'promote', 'demote'];

/** What people do with a diagram as a whole: each command lays it out anew. */
export const diagramCommands = methodsOf<SmartArt>()({
  /** The last item of the first level, which stands for the diagram as a whole. */
  get lastItem(): string | null {
    const { dataModel } = this.getParts();
    const items = dataModel && new DiagramItems(dataModel);
    return items ? (items.childrenOf(items.rootId).at(-1) ?? items.rootId) : null;
  },
  get firstItem(): string | null {
    const { dataModel } = this.getParts();
    const items = dataModel && new DiagramItems(dataModel);
    return items?.childrenOf(items.rootId)[0] ?? null;
  },

  /** Whether its layout has a place for all that is written. */
  get showsAllTexts(): boolean {
    this.store();
    const { dataModel } = this.getParts();
    const items = [...((dataModel && dataTree(dataModel)?.descendants()) ?? [])];
    return items.every(({ point }) => (point?.t?.content.IsEmpty() ?? true) || this.placeOf(point!.getModelId()));
  },

  /** Lets a new diagram, which stands nowhere yet, run from right to left. */
  runFromRight(): void {
    const parts = this.getParts();
    const { dataModel, layoutDef } = parts;
    if (!dataModel || !layoutDef) return;
    const { extX, extY } = this.spPr!.xfrm!;
    const turn = (): void => {
      // Which way it runs is said beside what a layout has made.
      const driver = new SmartArtAlgorithm(dataModel, layoutDef);
      driver.startFromBegin(extX!, extY!);
      if (driver.presRoot) writePresentation(dataModel, driver.presRoot);
      new DiagramItems(dataModel).change('turn', '');
    };
    ExecuteNoHistory(turn, this, []);
    this.fill(parts);
  },

  /** What stands in a shape of its own is no part of the item above it. */
  itemsOf(dataModel: DataModel): DiagramItems {
    return new DiagramItems(dataModel, (id, parentId) => {
      const shape = this.placeOf(id)?.shape;
      return shape !== undefined && shape !== this.placeOf(parentId)?.shape;
    });
  },

  /** Whether a command would change something; what is damaged says so only when somebody tries. */
  canChangeItems(command: ItemCommand, item: string): boolean {
    const { dataModel } = this.getParts();
    return !dataModel || !this.hasLayout || this.itemsOf(dataModel).canChange(command, item);
  },

  /**
   * Changes the items and lays the diagram out anew; gives the item to go on with, or null where nothing changed: some layouts
   * have no place for one more item, or for one below another, and nobody wants items that aren't seen.
   */
  changeItems(command: ItemCommand, item: string): string | null {
    let next: string | null = null;
    const needsPlace = placing.includes(command) && this.placeOf(item) !== null;
    const isChanged = this.change(
      ({ dataModel }) => {
        next = dataModel && this.itemsOf(dataModel).change(command, item);
        return next !== null;
      },
      ({ texts, members }) => !needsPlace || texts.placeOf(members as CShape[], next!) !== null,
    );
    return isChanged ? next : null;
  },

  changeLayout(layoutDef: LayoutDef): boolean {
    return this.change((parts) => {
      parts.layoutDef = layoutDef;
      if (parts.dataModel && layoutDef.layoutNode) leavePresentation(parts.dataModel, layoutDef.layoutNode);
      parts.dataModel?.getMainPoint()?.prSet?.setLoTypeId(layoutDef.uniqueId ?? null);
      return true;
    });
  },
});
