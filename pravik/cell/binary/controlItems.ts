import { c_oSerControlTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { type Keeping, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { byte, flag, ItemList, long, text } from '../../word/binary/ItemList.ts';
import { changeItems, readText } from '../belongings/itemBytes.ts';
import { readRecord, writeRecord } from './recordBytes.ts';

/** What a form control of a sheet is, and holds. What isn't asked for here passes through. */
export class CFormControlPr implements Keeping {
  name: string | null = null;
  /** One of `ControlKind`. */
  objectType: number | null = null;
  checked: number | null = null;
  /** An option button begins a set of which one is chosen. */
  firstButton: boolean | null = null;
  val: number | null = null;
  inc: number | null = null;
  min: number | null = null;
  max: number | null = null;
  page: number | null = null;
  horiz: boolean | null = null;
  dropLines: number | null = null;
  /** The chosen entry, counted from 1 on, or those of a list that takes several, with commas between them. */
  sel: number | null = null;
  selType: number | null = null;
  multiSel: string | null = null;
  fmlaLink: string | null = null;
  fmlaRange: string | null = null;
  textHAlign: number | null = null;
  textVAlign: number | null = null;
  disabled: boolean | null = null;
  print: boolean | null = null;
  /** What a press on it runs. */
  macro: string | null = null;
  /** How many drawings and controls lie beneath it; null above all. Objects of other programs don't count. */
  place: number | null = null;
  kept?: KeptItems | undefined;

  private own(item: number): Uint8Array | null {
    return keptOf(this).find((one) => one.item === item)?.bytes ?? null;
  }

  /** The record of a drawing that stands where the control does, and has its text. */
  get drawing(): Uint8Array {
    const [anchor, shape] = [this.own(T.ControlAnchor), this.own(T.Shape)];
    const record = new Uint8Array((anchor?.length ?? 0) + (shape?.length ?? 0));
    if (anchor) record.set(anchor);
    if (shape) record.set(shape, anchor?.length ?? 0);
    return record;
  }

  /** Entries that the control has itself, where they don't come from cells. */
  get itemLst(): string[] {
    const entries: string[] = [];
    changeItems(this.own(T.ItemLst) ?? new Uint8Array(), items, (item, value) => {
      if (item === T.Item) entries.push(readText(value));
      return value;
    });
    return entries;
  }
}

const controlItems = new ItemList<CFormControlPr>(items, [
  text(T.Name, 'name'),
  byte(T.ObjectType, 'objectType'),
  byte(T.Checked, 'checked'),
  flag(T.FirstButton, 'firstButton'),
  long(T.Val, 'val'),
  long(T.Inc, 'inc'),
  long(T.Min, 'min'),
  long(T.Max, 'max'),
  long(T.Page, 'page'),
  flag(T.Horiz, 'horiz'),
  long(T.DropLines, 'dropLines'),
  long(T.Sel, 'sel'),
  byte(T.SelType, 'selType'),
  text(T.MultiSel, 'multiSel'),
  text(T.FmlaLink, 'fmlaLink'),
  text(T.FmlaRange, 'fmlaRange'),
  byte(T.TextHAlign, 'textHAlign'),
  byte(T.TextVAlign, 'textVAlign'),
  flag(T.Disabled, 'disabled'),
  flag(T.Print, 'print'),
  text(T.Macro, 'macro'),
  long(T.Place, 'place'),
]);

export const readControl = (bytes: Uint8Array): CFormControlPr => readRecord(controlItems, bytes, new CFormControlPr());
export const writeControl = (control: CFormControlPr): Uint8Array => writeRecord(controlItems, control);
