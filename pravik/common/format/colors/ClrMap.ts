/*
 * Keeps a table from colour slots to scheme colour indices and makes its edits recordable. An edit
 * goes through setClr, which hands History a change holding the old and the new entry and then
 * writes the table; the change class writes entries straight back into the same table. Copying a
 * map also runs through setClr. The name lookups read fixed name tables and don't depend on the
 * entries, while one lazily built default map is shared by those who ask for it.
 */
import { historyitem_ClrMap_SetClr } from '../../base/codes/historyItems.ts';
import { historyitem_type_ClrMap } from '../../base/codes/objectTypes.ts';
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_bg1,
  g_clr_bg2,
  g_clr_dk1,
  g_clr_dk2,
  g_clr_folHlink,
  g_clr_hlink,
  g_clr_lt1,
  g_clr_lt2,
  g_clr_tx1,
  g_clr_tx2,
  schemeColorNames,
  wordSchemeColorNames,
} from '../../base/codes/schemeColors.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { type CChangesBase, registerChange } from '../../history/changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../../history/changes/CChangesBaseProperty.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CBaseFormatObject } from '../base/CBaseObject.ts';

/** One entry of a map: the slot, and the colour of the scheme that it shows. */
interface MapEntry {
  slot: number;
  color: number | null;
}

/**
 * Stands for null in the single byte that holds a colour, so a scheme index of 255 could not be
 * told from an unset entry.
 */
const unsetColor = 0xff;

const mapEntry: FieldKind<MapEntry> = {
  copy: (entry) => ({ ...entry }),
  isEqual: (first, second) => first.slot === second.slot && first.color === second.color,
  write(writer, { slot, color }) {
    writer.WriteByte(slot);
    writer.WriteByte(color ?? unsetColor);
  },
  read(reader) {
    const slot = reader.GetByte();
    const color = reader.GetByte();
    return { slot, color: color === unsetColor ? null : color };
  },
};

class CChangesClrMapSetClr extends CChangesBaseProperty<ClrMap, MapEntry> {
  protected readonly kind = mapEntry;

  protected private_SetValue(entry: MapEntry | null | undefined): void {
    // Writes the table directly, because setClr could record a further change while this one is
    // being applied. Without an entry the table stays as it is.
    if (entry) this.Class.color_map[entry.slot] = entry.color;
  }

  /** Only a later change of the same slot makes this one obsolete. */
  override Merge(later: CChangesBase): boolean {
    // A change of slot 3 followed by one of slot 5 gives true, since the slots differ; for equal
    // slots the base class's answer stands.
    return super.Merge(later) || (later as CChangesClrMapSetClr).New?.slot !== this.New?.slot;
  }
}
registerChange(historyitem_ClrMap_SetClr, CChangesClrMapSetClr);

/** Says which colour of the theme's scheme each slot shows: on a dark slide, text can take the scheme's light colour. */
export class ClrMap extends CBaseFormatObject {
  /** For each slot the index of a scheme colour; an unset entry shows the scheme colour of the slot itself. */
  color_map: (number | null)[] = new Array<number | null>(schemeColorNames.length).fill(null);

  override getObjectType(): number {
    return historyitem_type_ClrMap;
  }

  setClr(slot: number, color: number | null): void {
    // Must be read before the assignment below, or the change would hold the new colour twice. A
    // slot outside the table counts as unset.
    const old = this.color_map[slot] ?? null;
    if (History.CanAddChanges()) {
      History.Add(new CChangesClrMapSetClr(this, { slot, color: old }, { slot, color }));
    }
    this.color_map[slot] = color;
  }

  override fillObject(copy: this): void {
    // Unset entries are copied too, so a null here clears whatever the copy held in that slot.
    this.color_map.forEach((color, slot) => {
      copy.setClr(slot, color);
    });
  }

  SchemeClr_GetBYTECode(name: string): number {
    // Index 0 is a valid result, which ?? keeps and || would replace with the accent.
    return this.getColorIdx(name) ?? g_clr_accent1;
  }

  SchemeClr_GetStringCode(index: number): string {
    return this.getColorName(index) ?? schemeColorNames[g_clr_accent1]!;
  }

  getColorIdx(name: string): number | null {
    const index = schemeColorNames.indexOf(name);
    return index < 0 ? null : index;
  }

  getColorName(index: number): string | null {
    return schemeColorNames[index] ?? null;
  }

  getColorIdxWord(name: string): number | null {
    // Object keys are strings, hence the conversion back to a number. If several indices share a
    // name, the first one found wins.
    const entry = Object.entries(wordSchemeColorNames).find(([, wordName]) => wordName === name);
    return entry ? Number(entry[0]) : null;
  }

  getColorNameWord(index: number): string {
    return wordSchemeColorNames[index] ?? '';
  }
}
registerObjectClass(historyitem_type_ClrMap, () => new ClrMap());

/**
 * Backgrounds show the light colours and texts the dark ones; accents and links show themselves.
 * The dark and light slots are not listed, so they stay null.
 */
const defaultEntries: readonly (readonly [slot: number, color: number])[] = [
  [g_clr_accent1, g_clr_accent1],
  [g_clr_accent2, g_clr_accent2],
  [g_clr_accent3, g_clr_accent3],
  [g_clr_accent4, g_clr_accent4],
  [g_clr_accent5, g_clr_accent5],
  [g_clr_accent6, g_clr_accent6],
  [g_clr_folHlink, g_clr_folHlink],
  [g_clr_hlink, g_clr_hlink],
  [g_clr_bg1, g_clr_lt1],
  [g_clr_bg2, g_clr_lt2],
  [g_clr_tx1, g_clr_dk1],
  [g_clr_tx2, g_clr_dk2],
];

export function GenerateDefaultColorMap(): ClrMap {
  return ExecuteNoHistory(
    () => {
      const map = new ClrMap();
      for (const [slot, color] of defaultEntries) map.setClr(slot, color);
      return map;
    },
    undefined,
    [],
  );
}

let defaultColorMap: ClrMap | undefined;

/** The map that holds where nothing brings its own. It is shared: callers only read it. */
export function GetDefaultColorMap(): ClrMap {
  // Built on the first call and then reused, so a setClr on the result would change the default
  // for all later callers.
  defaultColorMap ??= GenerateDefaultColorMap();
  return defaultColorMap;
}
