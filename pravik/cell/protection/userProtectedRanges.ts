import {
  c_oSerUserProtectedRangeType as Access,
  c_oSerUserProtectedRange as P,
  c_oSerUserProtectedRangeDesc as Person,
  c_oSerWorksheetsTypes as SheetItem,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { byte, ItemList, text } from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { eachOf } from '../binary/each.ts';
import { sqRef } from '../binary/sqRef.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Somebody, as the program knows its people: by an id, or by a name alone. */
export interface KnownUser {
  readonly id: string;
  readonly name: string;
}

/** Somebody who may do something with a range, which others may not. */
export class CUserProtectedRangeUserInfo {
  id: string | null = null;
  name: string | null = null;
  type: number | null = null;

  is({ id, name }: KnownUser): boolean {
    if (this.id) return this.id === id;
    return this.name !== null && this.name.trim().toLowerCase() === name.trim().toLowerCase();
  }
}

/** Cells that only certain people change or see. */
export class CUserProtectedRange {
  name: string | null = null;
  sqref: Range[] = [];
  warningText: string | null = null;
  /** What everybody else may do: a member of `c_oSerUserProtectedRangeType`. */
  type: number | null = null;
  users: CUserProtectedRangeUserInfo[] = [];
  usersGroups: CUserProtectedRangeUserInfo[] = [];

  get ref(): Range | null {
    return this.sqref[0] ?? null;
  }
  contains(col: number, row: number): boolean {
    return this.sqref.some((range) => range.contains(col, row));
  }
  intersection(box: Range): boolean {
    return this.sqref.some((range) => range.isIntersect(box));
  }

  isUserCanDoByType(user: KnownUser, access: number): boolean {
    const known = this.users.find((one) => one.is(user));
    // Who is named without more is there to edit.
    return (known ? (known.type ?? Access.edit) : Math.min(this.type ?? Access.view, Access.view)) >= access;
  }
  isUserCanEdit(user: KnownUser): boolean {
    return this.isUserCanDoByType(user, Access.edit);
  }
  isUserCanView(user: KnownUser): boolean {
    return this.isUserCanDoByType(user, Access.view);
  }
}

const personItems = new ItemList<CUserProtectedRangeUserInfo>(properties, [
  text(Person.Id, 'id'),
  text(Person.Name, 'name'),
  byte(Person.Type, 'type'),
]);
const people = (item: number, name: 'users' | 'usersGroups') =>
  eachOf<CUserProtectedRange, CUserProtectedRangeUserInfo>(
    item,
    (range) => range[name],
    personItems,
    () => new CUserProtectedRangeUserInfo(),
  );
const rangeItems = new ItemList<CUserProtectedRange>(items, [
  text(P.Name, 'name'),
  sqRef(P.Sqref, 'sqref'),
  text(P.Text, 'warningText'),
  people(P.User, 'users'),
  people(P.UsersGroup, 'usersGroups'),
  byte(P.Type, 'type'),
]);

/** Sheets keep the record as files have it: it follows cells by itself. */
const known = new WeakMap<KeptItems, readonly CUserProtectedRange[]>();

const none: readonly CUserProtectedRange[] = [];

function readRanges(bytes: Uint8Array): CUserProtectedRange[] {
  const read: CUserProtectedRange[] = [];
  const stream = new FT_Stream2(bytes);
  const input = { stream, result: new DocReadResult() };
  items.read(stream, bytes.length, (item, length) => {
    if (item === P.UserProtectedRange) read.push(rangeItems.read(input, length, new CUserProtectedRange()));
  });
  return read;
}

export function userProtectedRangesOf(ws: Worksheet): readonly CUserProtectedRange[] {
  const kept = keptOf(ws);
  const list = known.get(kept);
  if (list) return list;
  const record = kept.find(({ item }) => item === SheetItem.UserProtectedRanges);
  const read = record ? readRanges(record.bytes) : none;
  known.set(kept, read);
  return read;
}

/** What a sheet keeps with other such ranges. */
export function withUserProtectedRanges(kept: KeptItems, list: readonly CUserProtectedRange[]): KeptItems {
  const others = kept.filter(({ item }) => item !== SheetItem.UserProtectedRanges);
  if (list.length === 0) return others;
  const memory = new CMemory(true);
  memory.Init(256);
  for (const range of list) {
    const place = items.open(memory, P.UserProtectedRange);
    rangeItems.write({ memory, params: new DocSaveParams() }, range);
    closeItem(memory, place);
  }
  return [...others, { item: SheetItem.UserProtectedRanges, bytes: memory.GetDataUint8().slice() }];
}
