import { g_oTableId } from '../../base/globals.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { ObjectWithId } from '../../base/services.ts';
import { CChangesBase } from './CChangesBase.ts';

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

  constructor(Class: Owner, Pos = 0, Items: Item[] = [], Add = true) {
    super(Class);
    this.Pos = Pos;
    this.Items = Items;
    this.Add = Add;
  }

  /** The list that changes; none when the object has lost it. */
  protected abstract private_GetChangedArray(): Item[] | null | undefined;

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
    }
  }

  private remove(): void {
    const list = this.private_GetChangedArray();
    if (!list) return;
    if (!this.UseArray) {
      for (let i = this.Items.length - 1; i >= 0; i--) this.removeAt(list, this.Pos + i);
      return;
    }
    const order = this.Add ? [...this.PosArray].reverse() : this.PosArray;
    for (const position of order) this.removeAt(list, position);
  }

  private removeAt(list: Item[], position: number): void {
    const [item] = list.splice(position, 1);
    if (item) this.private_OnChange(item, position, false);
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
    writer.WriteLong(this.Items.length);
    this.ConvertToSimpleActions().forEach((action) => {
      writer.WriteLong(action.Pos);
      this.private_WriteItem(writer, action.Item);
    });
  }

  /** Reads positions and items. An item that does not exist here any more is left out with its position. */
  ReadFromBinary(reader: FT_Stream2): void {
    this.Add = reader.GetBool();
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
