import {
  c_oSer_RowColBreaks as Break,
  c_oSerWorksheetsTypes as SheetItem,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { flag, ItemList, long } from '../../word/binary/ItemList.ts';
import { eachOf } from '../binary/each.ts';
import { readRecord, writeRecord } from '../binary/recordBytes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** A page ends before this row (or column). Nothing of it is never set to a value that files don't have. */
export class CBreak {
  id: number | null = null;
  /** The columns (or rows) across which it counts; unset from the first one on. */
  min: number | null = null;
  max: number | null = null;
  /** Somebody has put it there. */
  man: boolean | null = null;
  pt: boolean | null = null;

  getId(): number {
    return this.id ?? 0;
  }

  /** Sets all that differs; null where nothing does. */
  set(id: number, min: number | null, max: number | null, man: boolean | null, pt: boolean | null): this | null {
    const next = { id, min, max, man, pt };
    const isSame = (Object.keys(next) as (keyof typeof next)[]).every((name) => this[name] === next[name]);
    return isSame ? null : Object.assign(this, next);
  }

  /** Whether it counts somewhere between two columns (or rows). */
  isAcross(min: number | null = null, max: number | null = null): boolean {
    return (this.min ?? 0) <= (max ?? Number.POSITIVE_INFINITY) && (min ?? 0) <= (this.max ?? Number.POSITIVE_INFINITY);
  }
}

/** The breaks between rows, or those between columns. */
export class CRowColBreaks {
  count: number | null = null;
  manualBreakCount: number | null = null;
  breaks: CBreak[] = [];

  getBreaks(): CBreak[] {
    return this.breaks;
  }

  /** Those that count between two columns (or rows). */
  placesAcross(min: number, max: number): number[] {
    return this.breaks.filter((one) => one.isAcross(min, max)).map((one) => one.getId());
  }

  getBreak(id: number, min: number | null = null, max: number | null = null): CBreak | null {
    return this.breaks.find((one) => one.getId() === id && one.isAcross(min, max)) ?? null;
  }

  isBreak(id: number, min: number | null = null, max: number | null = null): boolean {
    return this.getBreak(id, min, max) !== null;
  }

  addBreak(id: number, min: number | null, max: number | null, man: boolean | null, pt: boolean | null): boolean {
    if (this.isBreak(id, min, max)) return false;
    const added = new CBreak();
    added.set(id, min, max, man, pt);
    this.breaks.push(added);
    this.breaks.sort((one, other) => one.getId() - other.getId());
    this.countAnew();
    return true;
  }

  changeBreak(id: number, to: number, min: number | null, max: number | null, man: boolean | null): boolean {
    const known = this.getBreak(id, min, max);
    if (!known) return false;
    if (id !== to && this.isBreak(to, min, max)) return this.removeBreak(id, min, max);
    const isChanged = known.set(to, min, max, man, null) !== null;
    this.breaks.sort((one, other) => one.getId() - other.getId());
    return isChanged;
  }

  removeBreak(id: number, min: number | null = null, max: number | null = null): boolean {
    const known = this.getBreak(id, min, max);
    if (!known) return false;
    this.breaks.splice(this.breaks.indexOf(known), 1);
    this.countAnew();
    return true;
  }

  private countAnew(): void {
    this.count = this.breaks.length;
    this.manualBreakCount = this.breaks.filter(({ man }) => man).length;
  }
}

const breakItems = new ItemList<CBreak>(items, [
  long(Break.Id, 'id'),
  flag(Break.Man, 'man'),
  long(Break.Max, 'max'),
  long(Break.Min, 'min'),
  flag(Break.Pt, 'pt'),
]);
const listItems = new ItemList<CRowColBreaks>(items, [
  long(Break.Count, 'count'),
  long(Break.ManualBreakCount, 'manualBreakCount'),
  eachOf<CRowColBreaks, CBreak>(
    Break.Break,
    ({ breaks }) => breaks,
    breakItems,
    () => new CBreak(),
  ),
]);

const itemOf = (isByColumn: boolean): number => (isByColumn ? SheetItem.ColBreaks : SheetItem.RowBreaks);

/** The breaks of a sheet, which keeps them as files have them: they follow cells by themselves. */
export const breaksOf = (ws: Worksheet, isByColumn: boolean): CRowColBreaks => breaksIn(keptOf(ws), isByColumn);
function breaksIn(kept: KeptItems, isByColumn: boolean): CRowColBreaks {
  const bytes = kept.find(({ item }) => item === itemOf(isByColumn))?.bytes;
  const breaks = new CRowColBreaks();
  return bytes ? readRecord(listItems, bytes, breaks) : breaks;
}

/** What a sheet keeps with other breaks. */
export function withBreaks(kept: KeptItems, isByColumn: boolean, breaks: CRowColBreaks): KeptItems {
  const item = itemOf(isByColumn);
  const others = kept.filter((one) => one.item !== item);
  if (breaks.breaks.length === 0) return others;
  return [...others, { item, bytes: writeRecord(listItems, breaks) }];
}

/** What a sheet keeps, with the breaks that somebody has put and taken away while others did so, too. */
export function withChangedBreaks(now: KeptItems, from: KeptItems, to: KeptItems): KeptItems {
  return [false, true].reduce<KeptItems>((kept, isByColumn) => {
    const [before, after, breaks] = [from, to, kept].map((one) => breaksIn(one, isByColumn)) as [
      CRowColBreaks,
      CRowColBreaks,
      CRowColBreaks,
    ];
    const isIn = ({ breaks: list }: CRowColBreaks, { id, min, max }: CBreak): boolean =>
      list.some((one) => one.id === id && one.min === min && one.max === max);
    const gone = before.breaks.filter((one) => !isIn(after, one));
    const come = after.breaks.filter((one) => !isIn(before, one));
    if (!gone.length && !come.length) return kept;
    for (const one of gone) breaks.removeBreak(one.getId(), one.min, one.max);
    for (const one of come) breaks.addBreak(one.getId(), one.min, one.max, one.man, one.pt);
    return withBreaks(kept, isByColumn, breaks);
  }, now);
}
