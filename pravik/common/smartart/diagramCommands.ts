import { methodsOf } from '../base/methods.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { leavePresentation } from './layout/writeData.ts';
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

  /**
   * Changes the items and lays the diagram out anew; gives the item to go on with, or null where nothing changed: some layouts
   * have no place for one more item, or for one below another, and nobody wants items that aren't seen.
   */
  changeItems(command: ItemCommand, item: string): string | null {
    let next: string | null = null;
    const needsPlace = placing.includes(command) && this.placeOf(item) !== null;
    const isChanged = this.change(
      ({ dataModel }) => {
        next = dataModel && new DiagramItems(dataModel).change(command, item);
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
