import { CollaborativeEditing } from '../../../base/globals.ts';
import type { ObjectWithId } from '../../../base/services.ts';
import { type ChangeColor, registerChangeMaker } from '../CChangesBase.ts';
import { CChangesContentBase } from '../CChangesContentBase.ts';

type Item = ObjectWithId;
type Items = Item[] | null | undefined;

const arrays = new Map<number, (owner: object) => Items>();

/**
 * Items that are added to a list of a drawing or chart, or removed from it. The number of the change says which list:
 * `drawingContent(historyitem_PlotArea_AddChart, (area: CPlotArea) => area.charts)`.
 */
export class CChangesDrawingsContent extends CChangesContentBase<object, Item> {
  declare Type: number;

  constructor(Class: object, Type: number, Pos = 0, Items: Item[] = [], isAdd = true) {
    super(Class, Pos, Items, isAdd);
    this.Type = Type;
  }

  protected private_GetChangedArray(): Items {
    return arrays.get(this.Type)?.(this.Class);
  }

  protected override private_OnChange(item: Item, _position: number, isAdded: boolean): void {
    if (isAdded) (this.Class as { noteMember?(item: Item): void }).noteMember?.(item);
  }

  protected override like(Pos: number, Items: Item[], Add: boolean): this {
    type Like = new (Class: object, Type: number, Pos: number, Items: Item[], isAdd: boolean) => this;
    const change = new (this.constructor as Like)(this.Class, this.Type, Pos, Items, Add);
    change.Color = this.Color;
    return change;
  }
}

/** The marks that show what a co-author has changed. */
interface CollaborativeMarks {
  Update_OnAdd(position: number): void;
  Update_OnRemove(position: number, count: number): void;
  Add(start: number, end: number, color: ChangeColor): void;
}

/** The same in a presentation, which marks what co-authors add and finds an item again that has moved since. */
export class CChangesDrawingsContentPresentation extends CChangesDrawingsContent {
  private get marks(): CollaborativeMarks | undefined {
    return (this.Class as { CollaborativeMarks?: CollaborativeMarks }).CollaborativeMarks;
  }

  protected override private_InsertInArrayLoad(
    list: Item[],
    item: Item,
    arriving: number,
    color?: ChangeColor,
  ): number {
    const position = super.private_InsertInArrayLoad(list, item, arriving);
    if (this.marks && this.Color && color) {
      this.marks.Update_OnAdd(position);
      this.marks.Add(position, position + 1, color);
      CollaborativeEditing?.Add_ChangedClass(this.Class);
    }
    return position;
  }

  protected override private_FindRemoved(list: Item[], item: Item, position: number): number {
    return list[position] === item ? position : list.lastIndexOf(item);
  }

  protected override private_RemoveInArrayLoad(list: Item[], item: Item, arriving: number): number | false {
    const position = super.private_RemoveInArrayLoad(list, item, arriving);
    if (position !== false) this.marks?.Update_OnRemove(position, 1);
    return position;
  }
}

/** Says in which list the items of a number stand. */
export function drawingContent<Owner extends object>(
  type: number,
  getArray: (owner: Owner) => Items,
  Class: typeof CChangesDrawingsContent = CChangesDrawingsContent,
): void {
  registerChangeMaker(type, (owner) => new Class(owner, type));
  arrays.set(type, getArray as (owner: object) => Items);
}
