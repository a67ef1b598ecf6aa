import { c_oSerSdt } from '../../common/base/codes/binary/documentControls.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { ControlAround, type Surrounded } from '../controls/ControlAround.ts';
import { CSdtPr } from '../controls/CSdtPr.ts';
import { controlItems } from './controlItems.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

/** Writes what was kept of a thing whose other items are written by hand. */
export function writeKept(memory: CMemory, of: object): void {
  for (const { item, bytes } of keptOf(of)) items.bytes(memory, item, bytes);
}

/** The settings of a control around a cell, which answers as others do. */
export function settingsOf(control: ControlAround, input: ItemInput): CSdtPr {
  const { bytes } = control.kept.find(({ item }) => item === c_oSerSdt.Pr) ?? {};
  const settings = new CSdtPr();
  return bytes ? controlItems.read({ ...input, stream: new FT_Stream2(bytes) }, bytes.length, settings) : settings;
}

function writeAround(out: ItemOutput, control: ControlAround): void {
  const { changed } = control;
  if (!changed) {
    writeKept(out.memory, control);
    return;
  }
  const mark = items.open(out.memory, c_oSerSdt.Pr);
  controlItems.write(out, changed);
  closeItem(out.memory, mark);
  for (const { item, bytes } of control.kept) if (item !== c_oSerSdt.Pr) items.bytes(out.memory, item, bytes);
}

/** Reads what a control says of itself, and finds what it holds. */
export function readControlAround(
  stream: FT_Stream2,
  length: number,
): { control: ControlAround; content?: { start: number; length: number } } {
  const own = {};
  let content: { start: number; length: number } | undefined;
  const keep = (item: number, size: number): void =>
    keepItem(own, item, stream.data.slice(stream.cur, stream.cur + size));
  const take = (item: number, size: number): void => {
    if (item === c_oSerSdt.Content) content = { start: stream.cur, length: size };
    else keep(item, size);
  };
  items.read(stream, length, take, keep);
  const control = new ControlAround(keptOf(own));
  return content ? { control, content } : { control };
}

/** What can be written by itself: a block or a row, or all those within one control. */
export function* partsOf<T extends Surrounded>(members: readonly T[]): Generator<T[]> {
  for (let start = 0, end = 0; start < members.length; start = end) {
    const control = members[start]!.controls[0];
    for (end = start + 1; control && members[end]?.controls[0] === control; ) end++;
    yield members.slice(start, end);
  }
}

/** Writes blocks, rows or cells with the controls around them, which are items of the given number. */
export function writeSurrounded<T extends Surrounded>(
  out: ItemOutput,
  sdt: number,
  members: readonly T[],
  write: (member: T) => void,
  depth = 0,
): void {
  const { memory, params } = out;
  for (let start = 0, end = 0; start < members.length; start = end) {
    const control = members[start]!.controls[depth];
    for (end = start + 1; control && members[end]?.controls[depth] === control; ) end++;
    if (!control) {
      write(members[start]!);
      continue;
    }
    const inside = (): void => writeSurrounded(out, sdt, members.slice(start, end), write, depth + 1);
    if (params.writtenControls.has(control) || control.control?.isRemoved) {
      inside();
      continue;
    }
    params.writtenControls.add(control);
    const mark = items.open(memory, sdt);
    writeAround(out, control);
    const content = items.open(memory, c_oSerSdt.Content);
    inside();
    closeItem(memory, content);
    closeItem(memory, mark);
  }
}
