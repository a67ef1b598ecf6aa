import { c_oSerPackagePart, PartOwner } from '#pravik/common/base/codes/documentBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { KeptPart } from './SourcePackage.ts';
import type { TargetPackage } from './TargetPackage.ts';

// Parts that an editor keeps without reading them stand in a table of their own.

export function writeKeptParts(memory: CMemory, table: number, kept: ReadonlyMap<string, KeptPart>): void {
  if (kept.size === 0) return;
  const mark = items.open(memory, table);
  for (const { name, contentType, relation, owner, bytes } of kept.values()) {
    const entry = items.open(memory, c_oSerPackagePart.Part);
    items.text(memory, c_oSerPackagePart.Name, name);
    items.text(memory, c_oSerPackagePart.ContentType, contentType);
    if (relation) items.text(memory, c_oSerPackagePart.Relation, relation);
    items.byte(memory, c_oSerPackagePart.Owner, owner);
    const data = items.open(memory, c_oSerPackagePart.Data);
    memory.WriteBuffer(bytes);
    closeItem(memory, data);
    closeItem(memory, entry);
  }
  closeItem(memory, mark);
}

/** Adds the parts of the table at the stream's place to a file, with the relationships that the document has to them. */
export function readKeptParts(stream: FT_Stream2, length: number, file: TargetPackage, mainPart: string): void {
  items.read(stream, length, (_type, entryLength) => {
    const texts: string[] = [];
    let owner: number = PartOwner.element;
    let data: Uint8Array | undefined;
    items.read(stream, entryLength, (item, size) => {
      if (item === c_oSerPackagePart.Data) data = stream.GetBuffer(size);
      else if (item === c_oSerPackagePart.Owner) owner = stream.GetUChar();
      else texts[item] = stream.GetString2LE(size);
    });
    const name = texts[c_oSerPackagePart.Name];
    if (!name?.startsWith('/') || name.includes('/../') || !data) return;
    const relation = texts[c_oSerPackagePart.Relation] ?? '';
    const contentType = texts[c_oSerPackagePart.ContentType] ?? '';
    file.kept.set(name, { contentType, relation });
    file.add(name, data, contentType);
    if (relation && owner !== PartOwner.element) {
      file.linksOf(owner === PartOwner.package ? '/' : mainPart).relate(relation, name);
    }
  });
}
