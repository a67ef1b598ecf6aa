import { c_oSerPackagePart, PartOwner } from '#pravik/common/base/codes/binary/documentBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { KeptLink } from '../binary/state.ts';
import type { KeptPart } from './SourcePackage.ts';
import type { TargetPackage } from './TargetPackage.ts';

// Parts that an editor keeps without reading them stand in a table of their own, and what refers to them names them. Who
// refers to a part is told by the record that belongs to it; for the document and the package that is this table too.

/** A relationship of the document or of the package: a number of `PartOwner` tells which. */
export interface OwnedLink extends KeptLink {
  readonly owner: number;
}

export function writeKeptParts(
  memory: CMemory,
  table: number,
  kept: readonly KeptPart[],
  owned: readonly OwnedLink[],
): void {
  if (kept.length === 0 && owned.length === 0) return;
  const mark = items.open(memory, table);
  for (const { name, contentType, relation, bytes } of kept) {
    const entry = items.open(memory, c_oSerPackagePart.Part);
    items.text(memory, c_oSerPackagePart.Name, name);
    items.text(memory, c_oSerPackagePart.ContentType, contentType);
    if (relation) items.text(memory, c_oSerPackagePart.Relation, relation);
    items.bytes(memory, c_oSerPackagePart.Data, bytes);
    closeItem(memory, entry);
  }
  for (const { name, relation, owner } of owned) {
    const entry = items.open(memory, c_oSerPackagePart.Part);
    items.text(memory, c_oSerPackagePart.Name, name);
    items.text(memory, c_oSerPackagePart.Relation, relation);
    items.byte(memory, c_oSerPackagePart.Owner, owner);
    closeItem(memory, entry);
  }
  closeItem(memory, mark);
}

/** Offers the parts of the table at the stream's place to a file: those that something refers to come into it. */
export function readKeptParts(stream: FT_Stream2, length: number, file: TargetPackage, mainPart: string): void {
  const owned: { name: string; owner: number }[] = [];
  items.read(stream, length, (_type, entryLength) => {
    const texts: string[] = [];
    let owner: number = PartOwner.element;
    let bytes: Uint8Array | undefined;
    items.read(stream, entryLength, (item, size) => {
      if (item === c_oSerPackagePart.Data) bytes = stream.GetBuffer(size);
      else if (item === c_oSerPackagePart.Owner) owner = stream.GetUChar();
      else texts[item] = stream.GetString2LE(size);
    });
    const name = texts[c_oSerPackagePart.Name];
    if (!name || name.includes('/../')) return;
    const relation = texts[c_oSerPackagePart.Relation] ?? '';
    const contentType = texts[c_oSerPackagePart.ContentType] ?? '';
    if (bytes && name.startsWith('/')) file.offer(name, { contentType, relation, bytes });
    if (owner !== PartOwner.element) owned.push({ name, owner });
  });
  for (const { name, owner } of owned) file.linksOf(owner === PartOwner.package ? '/' : mainPart).kept(name);
}
