import { g_oTableId, History } from '../../base/globals.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { ObjectWithId } from '../../base/services.ts';
import { CChangesBase, type ChangeColor } from './CChangesBase.ts';

/** One item that a content change adds or removes. */
export interface SimpleAction<Item> {
  Item: Item;
  Pos: number;
  Add: boolean;
}

/**
 * The addition or removal of items in a container: from `Pos` on, or, with `UseArray`, each at its own position of
 * `PosArray`. Positions are those at the moment in which the item is added or removed, one after another.
 */
export abstract class CChangesContentBase<Owner extends object, Item extends object> extends CChangesBase<Owner> {
  Pos: number;
  Items: Item[];
  UseArray = false;
  PosArray: number[] = [];
  /** Whether this adds items. */
  Add: boolean;
  /** Whether co-authors see the added items marked in this user's colour. */
  Color = false;

  constructor(Class: Owner, Pos = 0, Items: Item[] = [], Add = true) {
    super(Class);
    this.Pos = Pos;
    this.Items = Items;
    this.Add = Add;
  }

  /** The list that changes; none when the object has lost it. */
  protected abstract private_GetChangedArray(): Item[] | null | undefined;

  /** The list in which its positions are. */
  get List(): Item[] | null {
    return this.private_GetChangedArray() ?? null;
  }

  /** Called for every item that was added or removed, for what the container keeps about its items. */
  protected private_OnChange(_item: Item, _position: number, _isAdded: boolean): void {}

  override IsContentChange(): boolean {
    return true;
  }

  override IsAdd(): boolean {
    return this.Add;
  }

  override GetItemsCount(): number {
    return this.Items.length;
  }

  /** The lowest position that the change touches. */
  GetMinPos(): number {
    return this.UseArray && this.PosArray.length > 0 ? Math.min(...this.PosArray) : this.Pos;
  }

  Redo(): void {
    if (this.Add) this.insert();
    else this.remove();
  }

  /**
   * Brings the change, whose positions others have moved, to what it will really do: an undo puts back what stands there
   * now. It takes away nothing that isn't `meant`. False where nothing is left to do.
   */
  adjust(isMeant: (item: Item, there: Item) => boolean = () => true): boolean {
    const list = this.private_GetChangedArray();
    const steps = this.ConvertToSimpleActions();
    this.UseArray = true;
    this.Items = [];
    this.PosArray = [];
    const left = this.Add ? null : [...(list ?? [])];
    let length = list?.length ?? 0;
    for (const { Item, Pos } of list ? steps : []) {
      // Others may have put it somewhere else. Letters have no names: the place says which is meant.
      const at = left && 'Get_Id' in Item && left[Pos] !== Item ? left.indexOf(Item) : Pos;
      const isOther = left?.[at] !== undefined && !isMeant(Item, left[at]);
      const item = left ? at >= 0 && !isOther && left.splice(at, 1)[0] : Item;
      if (!item) continue;
      this.Items.push(item);
      this.PosArray.push(Math.min(at, length));
      length += left ? -1 : 1;
    }
    this.Pos = this.PosArray[0] ?? 0;
    return this.Items.length > 0;
  }

  /** Makes a removal take its items from where they stand now. False where none is there any more. */
  findItems(): boolean {
    const left = [...(this.private_GetChangedArray() ?? [])];
    this.UseArray = true;
    this.PosArray = [];
    this.Items = this.Items.filter((item) => {
      const at = left.indexOf(item);
      if (at >= 0) this.PosArray.push(at);
      return at >= 0 && left.splice(at, 1);
    });
    this.Pos = this.PosArray[0] ?? 0;
    return this.Items.length > 0;
  }

  Undo(): void {
    if (this.Add) this.remove();
    else this.insert();
  }

  private insert(): void {
    const list = this.private_GetChangedArray();
    if (!list) return;
    // Where removals stood one after another at their own positions, the last one removed comes back first.
    const order = this.Add || !this.UseArray ? this.Items.keys() : [...this.Items.keys()].reverse();
    for (const i of order) {
      const position = Math.min(this.UseArray ? this.PosArray[i]! : this.Pos + i, list.length);
      list.splice(position, 0, this.Items[i]!);
      this.private_OnChange(this.Items[i]!, position, true);
      if (History.Positions?.isUsed) History.Positions.OnAdd(this.Class, position);
    }
  }

  private remove(): void {
    const list = this.private_GetChangedArray();
    if (!list) return;
    const order = this.UseArray ? this.PosArray : Array.from(this.Items, (_, i) => this.Pos + i);
    for (const position of this.Add || !this.UseArray ? [...order].reverse() : order) {
      this.removeAt(list, position);
      if (History.Positions?.isUsed) History.Positions.OnRemove(this.Class, position);
    }
  }

  protected removeAt(list: Item[], position: number): void {
    const [item] = list.splice(position, 1);
    if (item) this.private_OnChange(item, position, false);
  }

  /** Makes a co-author's change, on the content for which it was made. */
  override Load(color?: ChangeColor): void {
    const list = this.private_GetChangedArray();
    if (!list) return;
    for (const { Item, Pos } of this.ConvertToSimpleActions()) {
      if (this.Add) this.private_InsertInArrayLoad(list, Item, Pos, color);
      else this.private_RemoveInArrayLoad(list, Item, Pos);
    }
    this.RefreshRecalcData();
  }

  protected private_InsertInArrayLoad(list: Item[], item: Item, arriving: number, _color?: ChangeColor): number {
    const position = Math.min(arriving, list.length);
    list.splice(position, 0, item);
    this.private_OnChange(item, position, true);
    History.Positions?.OnAdd(this.Class, position);
    return position;
  }

  protected private_RemoveInArrayLoad(list: Item[], item: Item, arriving: number): number | false {
    const position = this.private_FindRemoved(list, item, arriving);
    if (position < 0) return false;
    this.removeAt(list, position);
    History.Positions?.OnRemove(this.Class, position);
    return position;
  }

  /** Where the item stands that a co-author has removed; −1 where it is not in the list. */
  protected private_FindRemoved(_list: Item[], _item: Item, position: number): number {
    return position;
  }

  /** The change as single steps, each with the position that holds when its turn comes. */
  ConvertToSimpleActions(): SimpleAction<Item>[] {
    return this.Items.map((Item, i) => ({
      Item,
      // Items that are removed from one position on follow each other into it.
      Pos: this.UseArray ? this.PosArray[i]! : this.Add ? this.Pos + i : this.Pos,
      Add: this.Add,
    }));
  }

  override ConvertToSimpleChanges(): CChangesBase<Owner>[] {
    return this.ConvertToSimpleActions().map((action) => this.like(action.Pos, [action.Item], action.Add));
  }

  protected like(Pos: number, Items: Item[], Add: boolean): this {
    const change = new (this.constructor as new (Class: Owner, Pos: number, Items: Item[], Add: boolean) => this)(
      this.Class,
      Pos,
      Items,
      Add,
    );
    // A class that stands for one of the two directions sets it itself.
    change.Add = Add;
    change.Color = this.Color;
    return change;
  }

  CreateReverseChange(): CChangesBase<Owner> | null {
    const reverse = this.like(this.Pos, [...this.Items], !this.Add);
    if (this.UseArray) {
      reverse.UseArray = true;
      reverse.Items.reverse();
      reverse.PosArray = [...this.PosArray].reverse();
    }
    return reverse;
  }

  Copy(): this {
    const copy = this.like(this.Pos, [...this.Items], this.Add);
    copy.UseArray = this.UseArray;
    copy.PosArray = [...this.PosArray];
    return copy;
  }

  protected private_WriteItem(writer: CMemory, item: Item): void {
    writer.WriteString2((item as unknown as ObjectWithId).Get_Id());
  }

  protected private_ReadItem(reader: FT_Stream2): Item | null {
    return g_oTableId.Get_ById<Item>(reader.GetString2());
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteBool(this.Add);
    writer.WriteBool(this.Color);
    writer.WriteLong(this.Items.length);
    this.ConvertToSimpleActions().forEach((action) => {
      writer.WriteLong(action.Pos);
      this.private_WriteItem(writer, action.Item);
    });
  }

  /** Reads positions and items. An item that does not exist here any more is left out with its position. */
  ReadFromBinary(reader: FT_Stream2): void {
    this.Add = reader.GetBool();
    this.Color = reader.GetBool();
    this.UseArray = true;
    this.Items = [];
    this.PosArray = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const position = reader.GetLong();
      const item = this.private_ReadItem(reader);
      if (!item) continue;
      this.Items.push(item);
      this.PosArray.push(position);
    }
    this.Pos = this.PosArray[0] ?? 0;
  }
}
