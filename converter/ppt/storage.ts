import { unzlibSync } from 'fflate';
import { canUnpackTo } from '#pravik/common/base/zip/unpackEntry.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { describeModules } from '../compound/vbaModules.ts';
import { Rec } from './codes.ts';
import type { PresentationFile } from './PresentationFile.ts';

/** A file within a presentation, which may be packed; nothing where it is lost or damaged. */
export function storedFile(file: PresentationFile, persistId: number): Uint8Array | undefined {
  const record = file.get(persistId);
  if (record?.type !== Rec.objectData) return undefined;
  let bytes = record.data;
  try {
    if (record.instance === 1) {
      const size = record.reader().u32();
      const packed = bytes.subarray(4);
      if (!canUnpackTo(size, packed)) return undefined;
      bytes = unzlibSync(packed, { out: new Uint8Array(size) });
    }
    return CompoundFile.isCompound(bytes) ? bytes : undefined;
  } catch {
    // A damaged object leaves its picture behind.
    return undefined;
  }
}

/** The macros of a presentation as newer ones have them; nothing where no module says anything. */
export function macrosOfPresentation(file: PresentationFile): Uint8Array | undefined {
  const about = file.document.child(Rec.list)?.child(Rec.macros)?.child(Rec.macrosAtom)?.reader();
  const project = about && storedFile(file, about.u32());
  return project && describeModules(project) ? project : undefined;
}
